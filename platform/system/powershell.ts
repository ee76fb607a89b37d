import { type CommandOptions, type CommandOutput, runCommand } from "./child-process.ts"

/**
 * Runs a PowerShell script on Windows. Its values reach it as `$values`, never as part of the script, so that no text
 * of a user can become a command.
 */
export function runPowerShell(
  script: string,
  values: Record<string, unknown> = {},
  options: CommandOptions = {},
): Promise<CommandOutput> {
  const prelude = `$ErrorActionPreference = 'Stop'
[Console]::OutputEncoding = [Text.Encoding]::UTF8
$values = $env:TENDALIX_VALUES | ConvertFrom-Json
`
  const encoded = Buffer.from(prelude + script, "utf16le").toString("base64")
  return runCommand(
    "powershell.exe",
    ["-NoProfile", "-NonInteractive", "-ExecutionPolicy", "Bypass", "-EncodedCommand", encoded],
    { ...options, env: { ...options.env, TENDALIX_VALUES: JSON.stringify(values) } },
  )
}
