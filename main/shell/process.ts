import { BusinessError } from "../../common/business-error.ts"
import { isDevelopment, quit } from "../../platform/lifecycle.ts"
import { requestInstanceLock } from "../../platform/single-instance.ts"
import { setDarkMode, startBrowser } from "../../platform/windows/browser.ts"
import { getColorMode } from "../service-access/machine/machine-settings.ts"
import { servePages } from "./page-server.ts"
import { loadSettingsFile } from "./settings-file.ts"

// Prepares the process, before anything heavy is loaded: a second copy ends here.

loadSettingsFile(".")
process.on("uncaughtException", (error) => console.error("[uncaughtException]", error))
process.on("unhandledRejection", (reason) => console.error("[unhandledRejection]", reason))
// A terminal that has gone would turn each line of the log into a new uncaught error.
for (const stream of [process.stdout, process.stderr]) stream.on("error", () => {})
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) process.on(signal, () => quit())

const loadBackEnd = () => import("./start.ts")
const onSecondInstance = async (argv: string[]) => (await loadBackEnd()).onSecondInstance(argv)

try {
  if (!isDevelopment() && !(await requestInstanceLock(process.argv, onSecondInstance))) {
    console.log("[boot] ya hay una instancia de Tendalix abierta — saliendo")
    await quit()
  }
  setDarkMode(getColorMode() === "dark")
  // The browser takes as long to start as the rest of the back end takes to load: both go on at once.
  const browser = startBrowser(await servePages())
  const [{ onAppReady }] = await Promise.all([loadBackEnd(), browser])
  await onAppReady()
} catch (error) {
  console.error("[boot] Tendalix no pudo iniciar:", error instanceof BusinessError ? error.message : error)
  await quit(1)
}
