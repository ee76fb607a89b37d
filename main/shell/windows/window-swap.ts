import { isQuitting, quit } from "../../../platform/lifecycle.ts"
import { getWindows, onWindowCreated } from "../../../platform/windows/window.ts"

/** A count, since one swap can run inside another. */
let swaps = 0
let quitsWithLastWindow = false

const isAuthWindowTransitionInProgress = () => swaps > 0

/** While `swap` runs, having no window does not end the application. */
export async function runAuthWindowTransition<T>(swap: () => T | Promise<T>): Promise<T> {
  swaps++
  try {
    return await swap()
  } finally {
    swaps--
    // A swap that failed midway must not leave a process that nobody can see or end.
    checkForLastWindow()
  }
}

export async function closeAllWindows(): Promise<void> {
  await Promise.all(getWindows().map((window) => window.close()))
}

/**
 * Opens a window in the place of all that are open, in one step: of two calls at once, as a double click asks for, the
 * second closes the window of the first.
 */
export const replaceWindows = (createWindow: () => unknown): Promise<void> =>
  runAuthWindowTransition(async () => {
    const replaced = getWindows()
    createWindow()
    await Promise.all(replaced.map((window) => window.close()))
  })

/** From now on the application ends with its last window, except on macOS, where applications outlive them. */
export function quitWithLastWindow(): void {
  quitsWithLastWindow = process.platform !== "darwin"
  onWindowCreated((window) => window.once("closed", checkForLastWindow))
}

/** One turn later: whoever closed a window may be about to open the next. */
function checkForLastWindow(): void {
  setImmediate(() => {
    if (!quitsWithLastWindow || isQuitting() || isAuthWindowTransitionInProgress()) return
    if (getWindows().length === 0) void quit()
  })
}
