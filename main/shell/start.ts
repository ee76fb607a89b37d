import { onQuit, quit } from "../../platform/lifecycle.ts"
import { getWindows, onWindowCreated } from "../../platform/windows/window.ts"
import { closeDataSource } from "../database/data-source.ts"
import { startWhatsappService, stopWhatsappService } from "../integrations/whatsapp/whatsapp-service.ts"
import { getAppMode } from "../service-access/machine/machine-settings.ts"
import { setupApplicationMenuWithoutQuitShortcut } from "./application-menu.ts"
import { stopBundledPostgres } from "./boot/bundled-postgres.ts"
import { registerAllControllers } from "./controllers.ts"
import { findDeepLinkInArgv, handleDeepLinkUrl, registerProtocolClient } from "./deep-links.ts"
import { tellOfImport } from "./import-notice.ts"
import { forgetEndedSession, openFirstWindow } from "./modes/entry-flow.ts"
import { runServicesOf } from "./modes/mode-services.ts"
import { bootServer } from "./modes/server-boot.ts"
import { isHttpServerRunning, startHttpServer, stopHttpServer } from "./server/http-server.ts"
import { tellOfTakenPort } from "./taken-port.ts"
import { createUpdateInstallSplash } from "./updates/update-splash.ts"
import {
  hasPendingLaunchInstall,
  registerUpdater,
  runPendingLaunchInstall,
  scheduleInitialCheck,
  scheduleRecurringCheck,
  stopUpdater,
} from "./updates/updater.ts"
import { reopenAfterLostBrowser } from "./windows/lost-browser.ts"
import { createMainWindow } from "./windows/main-windows.ts"
import { quitWithLastWindow, replaceWindows, runAuthWindowTransition } from "./windows/window-swap.ts"

/** Prepares what every window needs, and opens the first one. */
export async function onAppReady(): Promise<void> {
  onQuit(shutDown)
  registerProtocolClient()
  takeDeepLink(process.argv)
  setupApplicationMenuWithoutQuitShortcut()
  // A cashier's slip of the hand must not end the application, and with it the server of every till.
  onWindowCreated((window) => window.swallowKey({ key: "q", ctrl: true }))
  onWindowCreated(tellOfTakenPort)
  onWindowCreated(tellOfImport)
  quitWithLastWindow()
  reopenAfterLostBrowser()
  registerAllControllers()
  registerUpdater()

  await runAuthWindowTransition(async () => {
    if (await installPendingUpdate()) return
    await startMode()
    scheduleInitialCheck()
    scheduleRecurringCheck()
    void startWhatsappService()
  })
}

/** True when the installer is starting: the splash then stays until the application quits for it. */
async function installPendingUpdate(): Promise<boolean> {
  if (!hasPendingLaunchInstall()) return false
  const splash = createUpdateInstallSplash()
  if (await runPendingLaunchInstall()) return true
  await splash.close()
  return false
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
  // Only the database knows in which mode this installation worked. It may take long to answer, so a window opens first.
  if (!mode && process.env.DATABASE_URL) return void createMainWindow()
  // The start window asks again, and leads to the sign-in when that fails too.
  await forgetEndedSession()
    .then(openFirstWindow)
    .catch(() => replaceWindows(createMainWindow))
}

/** Somebody started the application again, perhaps by following one of its links. */
export function onSecondInstance(argv: string[]): void {
  const [first] = getWindows()
  if (first) void first.show()
  // On macOS the application outlives its windows, as a server does everywhere when its browser keeps failing.
  else if (process.platform === "darwin" || isHttpServerRunning()) createMainWindow()
  // While this copy is still starting, the link waits for its first window.
  takeDeepLink(argv)
}

function takeDeepLink(argv: string[]): void {
  const link = findDeepLinkInArgv(argv)
  if (link) handleDeepLinkUrl(link)
}

/** The database goes last: requests and timers that are still at work need it. */
async function shutDown(): Promise<void> {
  await runServicesOf(null)
  stopUpdater()
  await stopWhatsappService()
  await stopHttpServer()
  await closeDataSource()
  await stopBundledPostgres()
}
