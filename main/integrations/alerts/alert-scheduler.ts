import { BUSINESS_TZ } from "../../../common/business-day.ts"
import { isRestoreInProgress } from "../../database/restore-flag.ts"
import { evaluators, findAlertConfig, listEnabledAlertConfigs } from "./alert-configs.ts"

/** One timer for the whole wait would stand still while the machine sleeps, and know nothing of a clock put right. */
const LOOK_MS = 60_000

const timers = new Map<string, NodeJS.Timeout>()
/** Whoever comes back from a read after the stop must arm nothing. */
let isRunning = false

export function initAlertScheduler(): Promise<void> {
  isRunning = true
  return rearmAlerts()
}

export function stopAlertScheduler(): void {
  isRunning = false
  cancelAll()
}

/** Puts the timers of the stored configurations in the place of all that are pending. */
export async function rearmAlerts(): Promise<void> {
  if (!isRunning) return
  const enabled = await listEnabledAlertConfigs()
  cancelAll()
  for (const { alert_type: type, check_time, last_run_at } of enabled) {
    // A shop that opens later than that still gets its check of today.
    const lastRun = last_run_at?.getTime() ?? 0
    // A last run in the future was noted by a wrong clock: today's run is still to come.
    const since = Math.max(startOfToday(), lastRun <= Date.now() ? lastRun : 0)
    if (evaluators.has(type)) scheduleNext(type, check_time, since)
    else console.warn(`[Alerts] Tipo "${type}" habilitado pero sin evaluador — se omite`)
  }
  console.log(`[Alerts] Scheduler iniciado (${enabled.length} config(s) activa(s))`)
}

export async function rescheduleAlertConfig(type: string): Promise<void> {
  const config = await findAlertConfig(type)
  // Only now: of two calls that overlap, each would otherwise leave a timer.
  cancel(type)
  if (config?.is_enabled) scheduleNext(type, config.check_time)
  else console.log(`[Alerts] "${type}" deshabilitado o inexistente — no se agenda`)
}

const onShopClock = (now: number) =>
  Temporal.Instant.fromEpochMilliseconds(now).toZonedDateTimeISO(BUSINESS_TZ)

const startOfToday = () => onShopClock(Date.now()).startOfDay().epochMilliseconds

/** Until the shop's clock next shows that time, which is never now. */
export function computeNextDelayMs(checkTime: string, now = Date.now()): number {
  const today = onShopClock(now).withPlainTime(checkTime)
  return (today.epochMilliseconds > now ? today : today.add({ days: 1 })).epochMilliseconds - now
}

/** The check is due at the first such time after `since`, or as soon as that has been missed. */
function scheduleNext(type: string, checkTime: string, since = Date.now()): void {
  if (!isRunning) return
  const delay = Math.max(0, since + computeNextDelayMs(checkTime, since) - Date.now())
  console.log(`[Alerts] "${type}" agendado en ${Math.round(delay / 1000)}s (check_time=${checkTime})`)
  watchClock(type, checkTime, since)
}

function watchClock(type: string, checkTime: string, since: number): void {
  const look = async () => {
    const now = Date.now()
    const isDue = since + computeNextDelayMs(checkTime, since) <= now
    // During a restore the tables may be half there.
    if (!isDue || isRestoreInProgress()) return watchClock(type, checkTime, Math.min(since, now))
    timers.delete(type)
    await runScheduledCheck(type)
    if (isRunning) await rescheduleAlertConfig(type)
  }
  timers.set(type, setTimeout(look, LOOK_MS))
}

async function runScheduledCheck(type: string): Promise<void> {
  try {
    const config = await findAlertConfig(type)
    if (!config?.is_enabled) return
    const evaluate = evaluators.get(type)
    if (!evaluate) return console.warn(`[Alerts] No hay evaluador registrado para tipo "${type}"`)
    await evaluate(config.params, { persistRun: true })
    console.log(`[Alerts] Check ejecutado para "${type}"`)
  } catch (error) {
    console.error(`[Alerts] Error ejecutando "${type}":`, error)
  }
}

function cancel(type: string): void {
  clearTimeout(timers.get(type))
  timers.delete(type)
}

function cancelAll(): void {
  for (const type of timers.keys()) cancel(type)
}
