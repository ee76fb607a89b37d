import { spawn } from "node:child_process"
import { once } from "node:events"
import { readlink } from "node:fs/promises"
import { connect } from "node:net"
import { join } from "node:path"
import { text } from "node:stream/consumers"
import type { BrowserProcess } from "./browser.ts"

type Running = Pick<BrowserProcess, "executable" | "profile" | "sharedArguments"> & {
  browser: Pick<BrowserProcess["browser"], "connected">
}

/**
 * Has the running browser act on a command line, as a second start of it does. All that such a start does is hand
 * its command line over, after a tenth of a second of loading: where the browser's socket is in reach, we hand it
 * over ourselves.
 */
export async function startAgain(running: Running, value: string) {
  const { browser, executable, profile, sharedArguments } = running
  const values = [...sharedArguments, value]
  if (await handOver(profile, [executable, ...values])) return
  // With the running one gone, this would start a browser of its own, and keep the profile from the next.
  if (!browser.connected) throw new Error("The browser has ended")
  await once(spawn(executable, values, { stdio: "ignore" }), "spawn")
}

/** Windows has no such socket, and that of a snap lies in a folder of its own. */
async function handOver(profile: string, commandLine: string[]): Promise<boolean> {
  try {
    const socket = connect(await readlink(join(profile, "SingletonSocket")))
    return (await text(socket.end(["START", process.cwd(), ...commandLine].join("\0")))) === "ACK"
  } catch {
    return false
  }
}
