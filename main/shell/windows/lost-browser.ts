import { setTimeout as wait } from "node:timers/promises"
import { isQuitting } from "../../../platform/lifecycle.ts"
import { onBrowserLost } from "../../../platform/windows/browser.ts"
import { getWindows } from "../../../platform/windows/window.ts"
import { isHttpServerRunning } from "../server/http-server.ts"
import { createMainWindow } from "./main-windows.ts"
import { runAuthWindowTransition } from "./window-swap.ts"

const PAUSE_MS = 60_000

/**
 * When the browser last ended by itself. If it ends again at once, something keeps it from running: then it gets a
 * pause.
 */
let lostAt = Number.NEGATIVE_INFINITY

/** When the browser ends by itself, its windows open again. Meanwhile this machine goes on serving the other tills. */
export const reopenAfterLostBrowser = (): void =>
  onBrowserLost((end) => void runAuthWindowTransition(() => reopen(end)))

async function reopen(end: Promise<string | number>): Promise<void> {
  const endedAgain = performance.now() - lostAt < PAUSE_MS
  lostAt = performance.now()
  const how = await end
  // On macOS a person may quit the browser on purpose, and the application goes on without windows.
  if (process.platform === "darwin" && how === 0) return
  console.error(`[ventanas] El navegador de las ventanas terminó de repente (${how})`)
  let mayOpen = !endedAgain
  while (!isQuitting() && !(await hasOpenWindow())) {
    if (mayOpen) createMainWindow()
    // A process without windows is of use only as the server of other tills.
    else if (!isHttpServerRunning()) return
    else await wait(PAUSE_MS)
    mayOpen = !mayOpen
  }
}

/** A window that was opening when the browser ended stays in the list until its time limit. */
const hasOpenWindow = () =>
  Promise.any(getWindows().map(({ opened }) => opened)).then(
    () => true,
    () => false,
  )
