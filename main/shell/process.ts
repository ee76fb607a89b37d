import { BUSINESS_TZ } from "../../common/business-day.ts"
import { BusinessError } from "../../common/business-error.ts"
import { isDevelopment, quit } from "../../platform/lifecycle.ts"
import { requestInstanceLock } from "../../platform/single-instance.ts"
import { getDataFolder } from "../../platform/storage/data-folder.ts"
import { setDarkMode, startBrowser } from "../../platform/windows/browser.ts"
import { getAppMode, getColorMode } from "../service-access/machine/machine-settings.ts"
import { servePages } from "./page-server.ts"
import { loadSettingsFile } from "./settings-file.ts"

// Prepares the process, before anything heavy is loaded: a second copy ends here.

loadSettingsFile(".")
process.on("uncaughtException", (error) => console.error("[uncaughtException]", error))
process.on("unhandledRejection", (reason) => console.error("[unhandledRejection]", reason))
// A terminal that has gone would turn each line of the log into a new uncaught error.
for (const stream of [process.stdout, process.stderr]) stream.on("error", () => {})
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) process.on(signal, () => quit())

/** The time zones of a machine for which nobody has chosen one, such as a fresh Linux. */
const NOWHERE = ["UTC", "Etc/Unknown"]

/**
 * Where nobody has chosen a time zone, the shop's holds, for the windows too. A zone in the environment is a choice.
 */
function chooseTimeZone(): void {
  if (!process.env.TZ && NOWHERE.includes(Temporal.Now.timeZoneId())) process.env.TZ = BUSINESS_TZ
}

const loadBackEnd = () => import("./start.ts")
const onSecondInstance = async (argv: string[]) => (await loadBackEnd()).onSecondInstance(argv)

/**
 * Begins to start a server's database before the back end is loaded, since this process does nothing else while it
 * loads code. The boot waits for the database, and tells if it failed.
 */
async function beginDatabase(): Promise<void> {
  if (getAppMode() !== "server" || process.env.TENDALIX_EXTERNAL_DATABASE === "1") return
  const { startBundledInUse } = await import("./boot/bundled-postgres.ts")
  await new Promise<void>((resolve) => {
    startBundledInUse(resolve).then(resolve, () => resolve())
  })
}

try {
  if (!isDevelopment() && !(await requestInstanceLock(process.argv, onSecondInstance))) {
    console.log("[boot] ya hay una instancia de Tendalix abierta — saliendo")
    await quit()
  }
  loadSettingsFile(getDataFolder())
  chooseTimeZone()
  setDarkMode(getColorMode() === "dark")
  // The browser and the database take as long to start as the rest of the back end takes to load: all go on at once.
  const port = await servePages()
  const [, { onAppReady }] = await Promise.all([startBrowser(port), beginDatabase().then(loadBackEnd)])
  await onAppReady()
} catch (error) {
  console.error("[boot] Tendalix no pudo iniciar:", error instanceof BusinessError ? error.message : error)
  await quit(1)
}
