import { setTimeout as wait } from "node:timers/promises"
import { BUSINESS_TZ } from "../../common/business-day.ts"
import { PATIENCE_MS } from "./patience.ts"

// Many tests sell and then read "today". A file that could see the day change under it starts on the new one.

const LONGEST_FILE_MS = 5 * PATIENCE_MS

for (const zone of [BUSINESS_TZ, Temporal.Now.timeZoneId()]) {
  const now = Temporal.Now.zonedDateTimeISO(zone)
  const left = now.add({ days: 1 }).startOfDay().epochMilliseconds - now.epochMilliseconds
  if (left < LONGEST_FILE_MS) await wait(left + 1000)
}
