import { showMessageBox } from "../../platform/message-box.ts"
import { getFocusedWindow } from "../../platform/window.ts"
import { handle } from "../service-access/channels.ts"

const ALERT_TITLES = { error: "Error", warning: "Advertencia" }

/** Boxes over the window in use. Whoever sees a screen may be asked, signed in or not. */
export function registerDialogController() {
  handle("dialog:show", {
    access: "public",
    run: async ([options]) => {
      const response = await showMessageBox(options, getFocusedWindow())
      return { response, checkboxChecked: false }
    },
  })
  handle("dialog:confirm", {
    access: "public",
    run: async ([message, title = "Confirmar"]) => {
      const buttons = ["Sí", "No"]
      return (await showMessageBox({ type: "question", title, message, buttons }, getFocusedWindow())) === 0
    },
  })
  handle("dialog:alert", {
    access: "public",
    run: async ([message, type = "info", title]) => {
      const named = title || ALERT_TITLES[type as keyof typeof ALERT_TITLES] || "Información"
      await showMessageBox({ type, title: named, message }, getFocusedWindow())
    },
  })
}
