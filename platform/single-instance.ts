import { createHash } from "node:crypto"
import { once } from "node:events"
import { rm } from "node:fs/promises"
import { connect, createServer, type Server } from "node:net"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { json } from "node:stream/consumers"
import { getDataFolder } from "./storage/data-folder.ts"

const LONGEST_SOCKET_PATH = 100

/** One lock for each data folder, inside it where that is possible: only its owner can reach it there. */
function lockAddress(): string {
  const folder = getDataFolder()
  const name = `tendalix-${createHash("sha256").update(folder).digest("hex").slice(0, 16)}`
  if (process.platform === "win32") return `\\\\.\\pipe\\${name}`
  const inside = join(folder, "instance.sock")
  return Buffer.byteLength(inside) <= LONGEST_SOCKET_PATH ? inside : join(tmpdir(), `${name}.sock`)
}

let lock: Server | undefined

/**
 * Makes this process the one copy that works on its data folder. When another one is that already, it hears the
 * given command line and the answer is false.
 */
export async function requestInstanceLock(
  argv: string[],
  onSecondInstance: (argv: string[]) => void,
): Promise<boolean> {
  const address = lockAddress()
  const server = createServer((socket) => {
    json(socket).then(
      (sent) => Array.isArray(sent) && onSecondInstance(sent.map(String)),
      (error) => console.error("[boot] No se entendió a la segunda instancia:", error.message),
    )
  })
  for (let attempt = 0; ; attempt++) {
    try {
      await once(server.listen(address), "listening")
      lock = server
      return true
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== "EADDRINUSE" || attempt > 0) throw error
    }
    if (await tellHolder(address, argv)) return false
    // Left behind by a copy that was killed.
    await rm(address, { force: true })
  }
}

async function tellHolder(address: string, argv: string[]): Promise<boolean> {
  const socket = connect(address)
  try {
    await once(socket, "connect")
    await once(socket.end(JSON.stringify(argv)), "finish")
    return true
  } catch {
    return false
  } finally {
    socket.destroy()
  }
}

export function releaseInstanceLock(): void {
  lock?.close()
  lock = undefined
}
