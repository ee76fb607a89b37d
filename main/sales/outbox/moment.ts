import { readFileSync } from "node:fs"
import { uptime } from "node:os"

/** When a cashier did something, by two clocks. Older versions noted none, or the first alone. */
export interface Moment {
  /** By the time of day, which may be set at any moment: a till with an empty battery starts in another year. */
  queuedAt: number
  /** By the seconds since the machine was started, asleep or not, in one of its runs. */
  uptime: number
  run: string
}

/** Where the system has no name for its run, that of this process is known at least. */
function nameRun(): string {
  try {
    return readFileSync("/proc/sys/kernel/random/boot_id", "utf8").trim()
  } catch {
    return String(performance.timeOrigin)
  }
}

const run = nameRun()

export const presentMoment = (): Moment => ({ queuedAt: Date.now(), uptime: uptime(), run })

/** How long ago that was, in milliseconds; unknown of what has no moment. */
export function ageOf(moment: Partial<Moment>): number | undefined {
  if (!moment.queuedAt) return undefined
  const age =
    moment.run === run && moment.uptime !== undefined
      ? Math.round((uptime() - moment.uptime) * 1000)
      : Date.now() - moment.queuedAt
  return Math.max(age, 0)
}
