import { getDataFolder } from "../../platform/data-folder.ts"
import { onQuit, quit } from "../../platform/lifecycle.ts"
import { getWindows, onWindowCreated } from "../../platform/window.ts"
import { closeDataSource } from "../database/data-source.ts"
import { startHttpServer, stopHttpServer } from "../service-access/http-server.ts"
import { registerAllControllers } from "./controllers.ts"
import { findDeepLinkInArgv, handleDeepLinkUrl } from "./deep-links.ts"
import { getAppMode } from "./machine-settings.ts"
import { createMainWindow } from "./main-windows.ts"
import { runServicesOf } from "./mode-services.ts"
import { bootServer } from "./server-boot.ts"
import { loadSettingsFile } from "./settings-file.ts"
import { quitWithLastWindow, replaceWindows, runAuthWindowTransition } from "./window-swap.ts"

/** Everything from the first moment at which a window can open to the start window. */
export async function onAppReady(): Promise<void> {
  onQuit(shutDown)
  takeDeepLink(process.argv)
  loadSettingsFile(getDataFolder())
  // A cashier's slip of the hand must not end the application, and with it the server of every till.
  onWindowCreated((window) => window.swallowKey({ key: "q", ctrl: true }))
  quitWithLastWindow()
  registerAllControllers()

  await runAuthWindowTransition(startMode)
}

async function startMode(): Promise<void> {
  const mode = getAppMode()
  console.log(`[boot] app_mode = ${mode}`)
  if (mode === "server") {
    if ((await bootServer()) === "aborted") {
      console.log("[boot] flujo cancelado por el usuario — saliendo")
      return quit()
    }
    startHttpServer()
  }
  await runServicesOf(mode)
  await replaceWindows(createMainWindow)
}

/** Somebody started the application again, perhaps by following one of its links. */
export function onSecondInstance(argv: string[]): void {
  const [first] = getWindows()
  if (first) {
    void first.show()
    takeDeepLink(argv)
  } else if (process.platform === "darwin") {
    // There the application outlives its windows, and this is what a click on its icon does.
    createMainWindow()
  }
}

function takeDeepLink(argv: string[]): void {
  const link = findDeepLinkInArgv(argv)
  if (link) handleDeepLinkUrl(link)
}

/** The database goes last: requests and timers that are still at work need it. */
async function shutDown(): Promise<void> {
  await runServicesOf(null)
  await stopHttpServer()
  await closeDataSource()
}
