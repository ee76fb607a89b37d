import type { MessageBoxOptions } from "../../common/machine/message-box.ts"
import { blankPageAddress } from "./blank-page.ts"
import { isBrowserStarted, isDarkMode } from "./browser.ts"
import { boxStyle, type DrawnBox, drawBox } from "./message-box-page.ts"
import { type AppWindow, createWindow, getFocusedWindow } from "./window.ts"

let lastId = 0

/**
 * Asks on top of the given window, or in a small window of its own, and answers the index of the chosen button.
 * Nothing else waits meanwhile: several boxes may be open, in one window or in many.
 */
export async function showMessageBox(options: MessageBoxOptions, asking?: AppWindow): Promise<number> {
  const { type = "none", title = "", message, detail = "", buttons = [], defaultId = 0 } = options
  const labels = buttons.length ? buttons : ["OK"]
  const { cancelId = labels.length - 1 } = options
  const box = { id: ++lastId, type, title, message, detail, buttons: labels, defaultId, cancelId }
  if (asking && !asking.isDestroyed) return ask(asking, box)

  const window = createWindow({
    url: blankPageAddress("aviso"),
    width: 460,
    height: 260 + Math.min(200, 20 * Math.floor((message.length + detail.length) / 60)),
    listed: false,
  })
  const choice = await ask(window, { ...box, alone: { dark: isDarkMode() } })
  await window.close()
  return choice
}

function ask(window: AppWindow, box: DrawnBox): Promise<number> {
  return new Promise((resolve) => {
    const stopDrawing = window.runInShellWorld(
      `(${drawBox})(${JSON.stringify(box)}, ${JSON.stringify(boxStyle)})`,
    )
    const settle = (choice: number) => {
      stopDrawing()
      window.off("box-answered", onAnswer)
      window.off("closed", onClosed)
      resolve(choice)
    }
    const onAnswer = (id: number, choice: number) => {
      if (id === box.id) settle(choice)
    }
    const onClosed = () => settle(box.cancelId)
    window.on("box-answered", onAnswer)
    window.on("closed", onClosed)
  })
}

/** Tells of a failure and waits until it was read; the log carries it too, for when no window can show it. */
export async function showErrorBox(title: string, text: string): Promise<void> {
  console.error(`[ventanas] ${title}: ${text}`)
  if (isBrowserStarted()) await showMessageBox({ type: "error", title, message: text }, getFocusedWindow())
}
