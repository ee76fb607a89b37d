import { createHash } from "node:crypto"
import { once } from "node:events"
import { rmSync, statSync } from "node:fs"
import { connect, createServer, type Server, type Socket } from "node:net"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { createInterface } from "node:readline"
import { text } from "node:stream/consumers"
import { setTimeout as wait } from "node:timers/promises"
import { getDataFolder } from "./storage/data-folder.ts"

const LONGEST_SOCKET_PATH = 100
/** The holder may be killed while it is waited for, and leave its socket behind. */
const ATTEMPTS = 6
/** A copy that takes the lock at this moment has its socket there a little before it listens. */
const LISTENS_WITHIN_MS = 50

/** One lock for each data folder, inside it where that is possible: only its owner can reach it there. */
function lockAddress(): string {
  const folder = getDataFolder()
  const name = `tendalix-${createHash("sha256").update(folder).digest("hex").slice(0, 16)}`
  if (process.platform === "win32") return `\\\\.\\pipe\\${name}`
  const inside = join(folder, "instance.sock")
  return Buffer.byteLength(inside) <= LONGEST_SOCKET_PATH ? inside : join(tmpdir(), `${name}.sock`)
}

/** Tells one socket from the next of that name. The pipes of Windows have no file, and end with their process. */
const birthOf = (address: string) =>
  process.platform === "win32" ? undefined : statSync(address, { throwIfNoEntry: false })?.ctimeMs

let lock: Server | undefined
let isEnding = false
/** Copies that were started while this one is ending: closing their line tells them that it is gone. */
const waiting = new Set<Socket>()

/**
 * Makes this process the one copy that works on its data folder. When another one is that already, it hears the
 * given command line and the answer is false; one that is quitting is waited for.
 */
export async function requestInstanceLock(
  argv: string[],
  onSecondInstance: (argv: string[]) => void,
): Promise<boolean> {
  const address = lockAddress()
  const server = createServer((socket) => hear(socket, onSecondInstance))
  let silent: number | undefined
  for (let attempt = 1; ; attempt++) {
    try {
      await once(server.listen(address), "listening")
      lock = server
      return true
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== "EADDRINUSE" || attempt === ATTEMPTS) throw error
    }
    const found = birthOf(address)
    const holder = await tellHolder(address, argv)
    if (holder === "heard") return false
    if (holder === "ended") continue
    // Left behind by a copy that was killed. Another that starts now may have put its own in the place already.
    if (found && found === silent && found === birthOf(address)) rmSync(address, { force: true })
    else await wait(LISTENS_WITHIN_MS)
    silent = found
  }
}

async function hear(socket: Socket, onSecondInstance: (argv: string[]) => void): Promise<void> {
  socket.on("error", () => socket.destroy())
  try {
    const [line] = await once(createInterface(socket), "line")
    if (isEnding) return void waiting.add(socket)
    socket.end("heard")
    const sent = JSON.parse(line)
    if (Array.isArray(sent)) onSecondInstance(sent.map(String))
  } catch (error) {
    console.error("[boot] No se entendió a la segunda instancia:", (error as Error).message)
  }
}

async function tellHolder(address: string, argv: string[]): Promise<"heard" | "ended" | "absent"> {
  const socket = connect(address)
  try {
    await once(socket, "connect")
  } catch {
    return "absent"
  }
  socket.write(`${JSON.stringify(argv)}\n`)
  return (await text(socket).catch(() => "")) === "heard" ? "heard" : "ended"
}

/** This copy opens no window any more: whoever starts the application now waits for the lock. */
export function announceEnd(): void {
  isEnding = true
}

export function releaseInstanceLock(): void {
  lock?.close()
  lock = undefined
  isEnding = false
  for (const socket of waiting) socket.destroy()
  waiting.clear()
}
