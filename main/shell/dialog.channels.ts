import { showMessageBox } from "../../platform/windows/message-box.ts"
import type { AppWindow } from "../../platform/windows/window.ts"
import { handle } from "../service-access/bridge/channels.ts"

const ALERT_TITLES = { error: "Error", warning: "Advertencia" }

/** The question that stands over each window. */
const standing = new Map<AppWindow, string>()

/**
 * Boxes over the window that asks, whichever has the focus: over a till, the next scan would answer another
 * window's question. Whoever sees a screen may be asked, signed in or not.
 */
export function registerDialogController() {
  handle("dialog:show", {
    access: "public",
    run: async ([options], window) => {
      const response = await showMessageBox(options, window)
      return { response, checkboxChecked: false }
    },
  })
  handle("dialog:confirm", {
    access: "public",
    run: async ([message, title = "Confirmar"], window) => {
      // A double click asks again before the first question can be seen. Two answers would do the work twice.
      const question = `${title}: ${message}`
      if (standing.get(window) === question) return false
      standing.set(window, question)
      try {
        const buttons = ["Sí", "No"]
        return (await showMessageBox({ type: "question", title, message, buttons }, window)) === 0
      } finally {
        standing.delete(window)
      }
    },
  })
  handle("dialog:alert", {
    access: "public",
    run: async ([message, type = "info", title], window) => {
      const named = title || ALERT_TITLES[type as keyof typeof ALERT_TITLES] || "Información"
      await showMessageBox({ type, title: named, message }, window)
    },
  })
}
