/*
 * Shows an error box over a new window when the HTTP server found its port in use, and does
 * nothing otherwise.
 */
import { getDataFolder } from "../../platform/storage/data-folder.ts"
import { showMessageBox } from "../../platform/windows/message-box.ts"
import type { AppWindow } from "../../platform/windows/window.ts"
import { envFileIn } from "./boot/env-file.ts"
import { getTakenPort } from "./server/http-server.ts"

/** A server without its port can show nothing, and its owner reads no log. */
export function tellOfTakenPort(window: AppWindow): void {
  const port = getTakenPort()
  if (!port) return
  const title = `Puerto ${port} en uso`
  const message = "Otro programa ocupa el puerto del servidor. Ciérralo y abre Tendalix de nuevo."
  // Suggests the next number, so 3000 taken gives 3001. Nothing here tests whether that one is
  // free.
  const detail = `Para usar otro puerto, añade la línea HTTP_SERVER_PORT=${port + 1} a ${envFileIn(getDataFolder())}`
  void showMessageBox({ type: "error", title, message, detail }, window)
}
