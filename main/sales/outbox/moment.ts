import { readFileSync } from "node:fs"
import { uptime } from "node:os"

/** When a cashier did something, by two clocks. Older versions noted neither, or only the first. */
export interface Moment {
  /** The time of day. It may be wrong: a till with an empty battery starts in another year. */
  queuedAt: number
  /** The seconds since the machine was started, which no clock changes. They count only within the same `run`. */
  uptime: number
  run: string
}

/** The time since the machine was started has a name on Linux. Elsewhere the start of this process stands for it. */
function nameRun(): string {
  try {
    return readFileSync("/proc/sys/kernel/random/boot_id", "utf8").trim()
  } catch {
    return String(performance.timeOrigin)
  }
}

const run = nameRun()

export const presentMoment = (): Moment => ({ queuedAt: Date.now(), uptime: uptime(), run })

/** How long ago the moment was, in milliseconds; undefined if none was noted. */
export function ageOf(moment: Partial<Moment>): number | undefined {
  if (!moment.queuedAt) return undefined
  const age =
    moment.run === run && moment.uptime !== undefined
      ? Math.round((uptime() - moment.uptime) * 1000)
      : Date.now() - moment.queuedAt
  return Math.max(age, 0)
}
