import { showMessageBox } from "../../platform/windows/message-box.ts"
import { handle } from "../service-access/bridge/channels.ts"

const ALERT_TITLES = { error: "Error", warning: "Advertencia" }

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
      const buttons = ["Sí", "No"]
      return (await showMessageBox({ type: "question", title, message, buttons }, window)) === 0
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
