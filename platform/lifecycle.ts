import { spawn } from "node:child_process"
import { setTimeout as wait } from "node:timers/promises"
import { announceEnd, releaseInstanceLock } from "./single-instance.ts"
import { stopBrowser } from "./windows/browser.ts"

/** Started by `npm run dev`; everything else counts as an installed application. */
export const isDevelopment = () => process.env.TENDALIX_DEVELOPMENT === "1"

/** A service that does not stop by then is not waited for: who quits must not be left with a hidden process. */
const SHUTDOWN_LIMIT_MS = 5000

let shutdown: () => Promise<void> = async () => {}
let ending: Promise<never> | undefined

/** Names what runs, once, when the application quits. */
export function onQuit(sequence: () => Promise<void>): void {
  shutdown = sequence
}

export const isQuitting = () => ending !== undefined

function end(work: () => Promise<unknown>[], exitCode: number, last?: () => void): Promise<never> {
  ending ??= (async () => {
    announceEnd()
    // From the next turn on, so that whatever the work sets off finds the application quitting.
    await undefined
    await Promise.race([Promise.allSettled(work()), wait(SHUTDOWN_LIMIT_MS)])
    releaseInstanceLock()
    last?.()
    process.exit(exitCode)
  })()
  return ending
}

/** Closes every window, runs the shutdown sequence and ends the process. */
export const quit = (exitCode = 0) => end(() => [stopBrowser(), shutdown()], exitCode)

/**
 * Ends without the shutdown sequence and starts a new copy with the same arguments. That copy needs the instance lock
 * and the browser's profile, so both are given up first.
 */
export function relaunch(): Promise<never> {
  const startAgain = () => {
    const values = [...process.execArgv, ...process.argv.slice(1)]
    spawn(process.execPath, values, { env: environmentAtStart, detached: true, stdio: "inherit" }).unref()
  }
  return end(() => [stopBrowser()], 0, startAgain)
}

/** Time for an answer to reach the window that asked. */
const RELAUNCH_DELAY_MS = 200

export const scheduleRelaunch = (): void => void setTimeout(relaunch, RELAUNCH_DELAY_MS)

/** Without what the settings files added since: the new copy reads them itself, as they are by then. */
const environmentAtStart = { ...process.env }
