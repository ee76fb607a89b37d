/*
 * Connects the update service to the windows and to the start of the application. Events of the
 * service become one last status, which is kept and broadcast, and handlers let the windows ask
 * for it or start a check, a download or an installation. A finished download is stored as
 * pending, so that a later launch can install it before the shop opens, for a limited number of
 * attempts. Registration comes first, since it attaches the listeners that keep status and pending
 * version up to date.
 */
import type { UpdaterStatus } from "../../../common/machine/updater-status.ts"
import packageFile from "../../../package.json" with { type: "json" }
import { AutoUpdater } from "../../../platform/auto-updater.ts"
import { isDevelopment } from "../../../platform/lifecycle.ts"
import { broadcast, handle } from "../../service-access/bridge/channels.ts"
import {
  bumpPendingUpdateAttempts,
  clearPendingUpdateVersion,
  getPendingUpdateAttempts,
  getPendingUpdateVersion,
  setPendingUpdateVersion,
} from "./pending-update.ts"

const INITIAL_DELAY_MS = 8000
const RECURRING_INTERVAL_MS = 6 * 3_600_000
const LAUNCH_INSTALL_TIMEOUT = 30_000
const MAX_LAUNCH_INSTALL_ATTEMPTS = 2

const service = new AutoUpdater(packageFile.version)
/**
 * Kept so that a window that opens after a broadcast can still ask for the state.
 */
let lastStatus: UpdaterStatus = { status: "not-available" }
let initialCheck: NodeJS.Timeout | undefined
let recurringCheck: NodeJS.Timeout | undefined
let registered = false

const isEnabled = () =>
  process.platform === "win32" && (!isDevelopment() || process.env.TENDALIX_TEST_UPDATER === "1")

function tell(status: UpdaterStatus): void {
  lastStatus = status
  broadcast("updater:status", status)
}

/** Never fails: the log and the windows hear of it. */
async function attempt(name: string, work: Promise<void>): Promise<boolean> {
  // The work has already begun when it is passed in; this only waits for its end. Callers can
  // therefore drop the returned promise without an unhandled rejection.
  try {
    await work
    return true
  } catch (error) {
    console.error(`[updater] ${name} falló:`, error)
    tell({ status: "error", message: error instanceof Error ? error.message : String(error) })
    return false
  }
}

/** Somebody who asks by hand decides about the download too; a timed check fetches what it finds. */
const checkForUpdates = (manual = false) =>
  attempt("checkForUpdates", service.checkForUpdates({ download: !manual }))

export function registerUpdater(): void {
  if (registered) return
  registered = true
  // Starts the work without waiting for it: the caller gets no result, and the outcome arrives as
  // a status. Where updates are disabled, the call does nothing.
  const action = (start: () => unknown) => ({
    access: "public" as const,
    run: () => {
      if (isEnabled()) start()
    },
  })
  handle("app:get-version", { access: "public", run: () => packageFile.version })
  handle("updater:get-state", { access: "public", run: () => lastStatus })
  handle("updater:is-supported", { access: "public", run: isEnabled })
  handle(
    "updater:download",
    action(() => attempt("downloadUpdate", service.downloadUpdate())),
  )
  handle(
    "updater:quit-and-install",
    action(() => attempt("quitAndInstall", service.quitAndInstall())),
  )
  handle(
    "updater:check-now",
    action(() => checkForUpdates(true)),
  )
  // The handlers above exist even when updates are disabled, so windows can still ask for the
  // version and the support; only the listeners are left out.
  if (!isEnabled()) return

  const pending = getPendingUpdateVersion()
  // A new process starts without a status, so a download from an earlier run is announced again,
  // and its user can install it even after the automatic attempts are used up.
  if (pending && pending !== packageFile.version) tell({ status: "downloaded", version: pending })
  service
    .on("checking", () => tell({ status: "checking" }))
    .on("available", (version) => tell({ status: "available", version }))
    .on("not-available", () => tell({ status: "not-available" }))
    .on("progress", (progress) =>
      tell({ status: "downloading", ...progress, percent: Math.round(progress.percent) }),
    )
    .on("downloaded", (version) => {
      // Stored before it is told, so a window that hears of the download can rely on it being
      // remembered.
      setPendingUpdateVersion(version)
      tell({ status: "downloaded", version })
    })
}

export function scheduleInitialCheck(): void {
  // The timer passes no argument, so the check counts as not manual and downloads. The handle
  // stays set after firing, so a second call adds nothing until stopUpdater resets it.
  if (isEnabled()) initialCheck ??= setTimeout(checkForUpdates, INITIAL_DELAY_MS)
}

export function scheduleRecurringCheck(): void {
  if (isEnabled()) recurringCheck ??= setInterval(checkForUpdates, RECURRING_INTERVAL_MS)
}

export function stopUpdater(): void {
  // Clearing an undefined handle does nothing, so this may be called at any time. A check that is
  // already running goes on.
  clearTimeout(initialCheck)
  clearInterval(recurringCheck)
  initialCheck = recurringCheck = undefined
}

export function hasPendingLaunchInstall(): boolean {
  const version = isEnabled() && getPendingUpdateVersion()
  if (!version) return false
  // The pending version is the one now running, so its installation succeeded and the record has
  // done its work.
  if (version === packageFile.version) {
    clearPendingUpdateVersion()
    return false
  }
  const attempts = getPendingUpdateAttempts()
  // With a limit of 2, counts of 0 and 1 allow another try. At 2 the version stays stored, but
  // only its user can install it.
  if (attempts < MAX_LAUNCH_INSTALL_ATTEMPTS) return true
  console.warn(
    `[updater] instalación en arranque suspendida para ${version}: ${attempts} intento(s) sin éxito. Queda a decisión del usuario.`,
  )
  return false
}

/** True when the installer is starting and the application quits for it. A shop never waits for a download. */
export async function runPendingLaunchInstall(): Promise<boolean> {
  if (!hasPendingLaunchInstall()) return false
  const outcome = await checkAtLaunch()
  // Only a clear answer that nothing newer exists forgets the version; after a failure, silence or
  // a running download it stays for a later launch.
  if (outcome === "not-available") clearPendingUpdateVersion()
  if (outcome !== "downloaded") return false
  try {
    // Counted before the installer starts, because the application quits afterwards. A count that
    // cannot be written is logged and does not hold back the installation.
    bumpPendingUpdateAttempts()
  } catch (error) {
    console.error("[updater] no se pudo registrar el intento de instalación:", error)
  }
  return attempt("quitAndInstall en arranque", service.quitAndInstall())
}

/** The first thing that a check brings; the check itself goes on. */
async function checkAtLaunch(): Promise<string> {
  // The first call of resolve wins and later ones have no effect, so event, timeout and end of the
  // check can compete freely.
  const { promise, resolve } = Promise.withResolvers<string>()
  const timer = setTimeout(resolve, LAUNCH_INSTALL_TIMEOUT, "silence")
  // The listeners are attached before the check starts, so no early event is missed.
  const stops = (["downloaded", "progress", "not-available"] as const).map((event) => {
    const listener = () => resolve(event)
    service.on(event, listener)
    return () => service.off(event, listener)
  })
  // Also runs after a successful check, but then it matters only if none of the awaited events
  // came first.
  void checkForUpdates().then(() => resolve("failed"))
  // Removes timer and listeners whatever the outcome; the download itself continues and reports
  // through the listeners of registerUpdater.
  return promise.finally(() => {
    clearTimeout(timer)
    for (const stop of stops) stop()
  })
}
