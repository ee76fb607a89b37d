import { existsSync, mkdirSync, readFileSync } from "node:fs"
import { join } from "node:path"
import { parseEnv } from "node:util"
import { writePrivateFile } from "../../../platform/storage/atomic-file.ts"

const OWN_LINE = /^(# Generado por el flujo de boot |\s*(export\s+)?DATABASE_URL\s*=)/

export const envFileIn = (dataFolder: string) => join(dataFolder, ".env")

export function buildDatabaseUrl(
  user: string,
  password: string,
  host: string,
  port: number | string,
  database: string,
): string {
  // Quotes and brackets too: the line must also survive a shell that sources the file.
  const encode = (text: string) =>
    encodeURIComponent(text.toWellFormed()).replace(
      /[!'()*]/g,
      (sign) => `%${sign.charCodeAt(0).toString(16)}`,
    )
  return `postgresql://${encode(user)}:${encode(password)}@${host}:${port}/${encode(database)}`
}

/**
 * The file and its backup hold a password: neither is readable by others, not even for a moment. Settings that the
 * owner has added, such as the server's port, stay.
 */
export function writeEnvFile(dataFolder: string, databaseUrl: string): { path: string; backed: boolean } {
  mkdirSync(dataFolder, { recursive: true, mode: 0o700 })
  const path = envFileIn(dataFolder)
  const backed = existsSync(path)
  const before = backed ? readFileSync(path, "utf8") : ""
  if (backed) writePrivateFile(`${path}.bak`, before)
  const time = new Date().toISOString().slice(0, 19).replace("T", " ")
  const added = before.split("\n").filter((line) => line.trim() && !OWN_LINE.test(line))
  const lines = [`# Generado por el flujo de boot el ${time}`, `DATABASE_URL=${databaseUrl}`, ...added]
  writePrivateFile(path, `${lines.join("\n")}\n`)
  return { path, backed }
}

export function readEnvDatabaseUrl(dataFolder: string): string | null {
  try {
    return parseEnv(readFileSync(envFileIn(dataFolder), "utf8")).DATABASE_URL || null
  } catch {
    return null
  }
}
