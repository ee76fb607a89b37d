import { type SpawnOptions, spawn } from "node:child_process"

export interface CommandOptions {
  /** How long the command may take; null for one that waits for a person. */
  timeoutMs?: number | null
  /** Written to the command's standard input, which is then closed. */
  input?: string | Uint8Array
  /** Added to a copy of this process's environment. */
  env?: Record<string, string>
  maxOutputBytes?: number
}

export interface CommandOutput {
  stdout: string
  stderr: string
}

/** A command that could not start, failed, took too long or said too much. */
export class CommandError extends Error {
  /** What the command answered; null when it did not end by itself. */
  readonly exitCode: number | null
  /** The program is not installed. */
  readonly missing: boolean

  constructor(message: string, facts: { exitCode?: number | null; missing?: boolean } = {}) {
    super(message)
    this.name = "CommandError"
    this.exitCode = facts.exitCode ?? null
    this.missing = facts.missing ?? false
  }
}

const windows = process.platform === "win32"

/**
 * Elsewhere than on Windows a child leads a process group of its own: it can be ended with all that it started,
 * and without a terminal a `sudo` fails at once instead of asking where nobody looks.
 */
const childOptions: SpawnOptions = { shell: false, windowsHide: true, detached: !windows }

const running = new Set<number>()

function endTree(pid: number): void {
  try {
    process.kill(windows ? pid : -pid, "SIGKILL")
  } catch {
    // It ended meanwhile, or runs as another user, whom we may not end.
  }
}

process.on("exit", () => running.forEach(endTree))

/**
 * Runs a program with a list of arguments, never through a shell, and gives its output. The error's message is what
 * the program wrote to its error output, so that a person reads the program's own words.
 */
export function runCommand(
  command: string,
  args: readonly string[],
  { timeoutMs = 30_000, input, env, maxOutputBytes = 1024 * 1024 }: CommandOptions = {},
): Promise<CommandOutput> {
  return new Promise((resolve, reject) => {
    const child = spawn(command, args, {
      ...childOptions,
      stdio: "pipe",
      env: env ? { ...process.env, ...env } : process.env,
    })
    const { pid } = child
    if (pid) running.add(pid)
    const chunks = { stdout: [] as Buffer[], stderr: [] as Buffer[] }
    const text = (stream: keyof typeof chunks) => Buffer.concat(chunks[stream]).toString("utf8")
    let size = 0

    const settle = (finish: () => void) => {
      clearTimeout(timer)
      if (pid) running.delete(pid)
      finish()
    }
    // The answer does not wait for the end of what is being ended: that may hang, or belong to another user.
    const giveUp = (reason: string) =>
      settle(() => {
        if (pid) endTree(pid)
        child.stdout.destroy()
        child.stderr.destroy()
        child.unref()
        reject(new CommandError(text("stderr").trim() || reason))
      })
    const timer =
      timeoutMs === null
        ? undefined
        : setTimeout(() => giveUp(`${command} no respondió en ${timeoutMs / 1000} s`), timeoutMs)

    for (const stream of ["stdout", "stderr"] as const) {
      child[stream].on("data", (chunk: Buffer) => {
        size += chunk.length
        if (size > maxOutputBytes) giveUp(`${command} produjo demasiada salida`)
        else chunks[stream].push(chunk)
      })
    }
    child.on("error", (error: NodeJS.ErrnoException) =>
      settle(() => reject(new CommandError(error.message, { missing: error.code === "ENOENT" }))),
    )
    child.on("close", (exitCode, signal) =>
      settle(() => {
        const [stdout, stderr] = [text("stdout"), text("stderr")]
        if (exitCode === 0) return resolve({ stdout, stderr })
        const reason = `${command} terminó con ${signal ?? `el código ${exitCode}`}`
        reject(new CommandError(stderr.trim() || reason, { exitCode }))
      }),
    )
    // A program that ends without reading its input is judged by its exit code.
    child.stdin.on("error", () => {})
    child.stdin.end(input)
  })
}

/** Starts a program that goes on by itself; false when it is not installed. */
export function startProgram(command: string, args: readonly string[]): Promise<boolean> {
  return new Promise((resolve) => {
    const child = spawn(command, args, { ...childOptions, detached: true, stdio: "ignore" })
    child.once("spawn", () => resolve(true))
    child.once("error", () => resolve(false))
    child.unref()
  })
}
