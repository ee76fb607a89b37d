import { getDataFolder } from "../../platform/data-folder.ts"
import { showMessageBox } from "../../platform/message-box.ts"
import { startHttpServer } from "../service-access/http-server.ts"
import { envFileIn } from "./boot/env-file.ts"

/** Without its port no screen works, and the owner reads no log. The box stands alone: the windows are being swapped. */
export function startServing(): void {
  startHttpServer((port) =>
    showMessageBox({
      type: "error",
      title: `Puerto ${port} en uso`,
      message: "Otro programa ocupa el puerto del servidor. Ciérralo y abre Tendalix de nuevo.",
      detail: `Para usar otro puerto, añade la línea HTTP_SERVER_PORT=${port + 1} a ${envFileIn(getDataFolder())}`,
    }),
  )
}
