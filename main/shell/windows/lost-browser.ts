import { setTimeout as wait } from "node:timers/promises"
import { isQuitting } from "../../../platform/lifecycle.ts"
import { onBrowserLost } from "../../../platform/windows/browser.ts"
import { getWindows } from "../../../platform/windows/window.ts"
import { isHttpServerRunning } from "../server/http-server.ts"
import { createMainWindow } from "./main-windows.ts"
import { runAuthWindowTransition } from "./window-swap.ts"

const PAUSE_MS = 60_000

/** When the browser was last lost: what brings it down at once would do so again and again. */
let lostAt = Number.NEGATIVE_INFINITY

/** The browser's end costs a shop its windows on this machine, never the server that the other tills sell on. */
export const reopenAfterLostBrowser = (): void =>
  onBrowserLost((end) => void runAuthWindowTransition(() => reopen(end)))

async function reopen(end: Promise<string | number>): Promise<void> {
  const isRepeated = performance.now() - lostAt < PAUSE_MS
  lostAt = performance.now()
  const how = await end
  // There a user ends applications like that, and this one outlives its windows anyway.
  if (process.platform === "darwin" && how === 0) return
  console.error(`[ventanas] El navegador de las ventanas terminó de repente (${how})`)
  let mayOpen = !isRepeated
  while (!isQuitting() && !(await hasOpenWindow())) {
    if (mayOpen) createMainWindow()
    // Without tills that need it, a process that nobody can see is of no use.
    else if (!isHttpServerRunning()) return
    else await wait(PAUSE_MS)
    mayOpen = !mayOpen
  }
}

/** One that was opening when the browser died stays listed until its time is up. */
const hasOpenWindow = () =>
  Promise.any(getWindows().map(({ opened }) => opened)).then(
    () => true,
    () => false,
  )
