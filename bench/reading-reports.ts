import { businessToday, daysBefore } from "../common/business-day.ts"
import { runWithHttpUser } from "../main/identity/acting-user.ts"
import { buildTodaySummary } from "../main/reports/closure/today-summary.ts"
import { getSalesReport } from "../main/reports/sales-list/sales-report.ts"
import { getPerformance } from "../main/reports/trends/performance.ts"
import { envelopeInPieces } from "../main/service-access/rest/streamed-replies.ts"
import type { Seller } from "./shop/people.ts"

const to = businessToday()
const from = daysBefore(to, 29)

/** What the owner has open: the home page in one window, a month's sales in another. */
const PAGES: (() => Promise<object>)[][] = [
  [() => getPerformance({ from, to }), () => buildTodaySummary(to)],
  [() => getSalesReport({ dateFrom: from, dateTo: to })],
]

/** Does some work while both pages are read again and again, up to the text that is sent. */
export async function whileReportsAreRead<Result>(owner: Seller, work: () => Promise<Result>) {
  let isOver = false
  const readAgain = async (reads: (() => Promise<object>)[]) => {
    while (!isOver) for (const read of reads) await Array.fromAsync(envelopeInPieces(await read()))
  }
  const reading = PAGES.map((reads) => runWithHttpUser(owner, () => readAgain(reads)))
  try {
    return await work()
  } finally {
    isOver = true
    await Promise.all(reading)
  }
}
