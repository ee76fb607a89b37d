/*
 * Checks that the reports on a single day stay quick however long the shop's history is. It fills
 * a small and a large shop on two servers with the same number of sales today, then measures both
 * in every round. Each report of the large shop is compared with itself in the small one, and with
 * a single handwritten aggregate over the same day.
 */
import { sql } from "kysely"
import { businessToday } from "../common/business-day.ts"
import { type DataSource, getDataSource, openDataSource } from "../main/database/data-source.ts"
import { buildTodayByCashier } from "../main/reports/closure/cashier-summary.ts"
import { buildDailyClosureResult } from "../main/reports/closure/daily-closure.ts"
import { inDaySnapshot } from "../main/reports/closure/day-snapshot.ts"
import { buildTodaySummary } from "../main/reports/closure/today-summary.ts"
import type { Bounds } from "../main/service-access/rest/date-range.ts"
import { withDatabase } from "./database.ts"
import { middleRound, report, timeOf } from "./report.ts"
import { fillShop } from "./shop/fill-shop.ts"
import { readSizeOptions } from "./shop/size-options.ts"

const size = readSizeOptions({ tickets: 300_000, today: 500, rounds: 21 })
const FEW_TICKETS = 3000
const day = businessToday()

/** The day's sales with their payments and notes, summed once. */
const sumByHand = (source: DataSource, { dateStart, dateEnd }: Bounds) =>
  sql`
    select sale.created_by_id, credit.id is null, count(*), sum(sale.total), sum(sale.cost),
      sum(paid.cash), sum(paid.transfer), sum(notes.total), sum(notes.cost)
    from sale_invoices sale left join sale_credits credit on credit.invoice_id = sale.id,
      lateral (
        select sum(amount_due) filter (where payment_method = 'CASH') as cash,
          sum(amount_due) filter (where payment_method = 'TRANSFER') as transfer
        from sale_payments where invoice_id = sale.id and not is_voided
      ) paid,
      lateral (
        select sum(sign * line.total) as total, sum(sign * cost * quantity) as cost
        from credit_notes note join credit_note_lines line on line.credit_note_id = note.id,
          lateral (select case note_type when 'CREDIT' then -1 else 1 end as sign) effect
        where original_invoice_id = sale.id
      ) notes
    where ticket_type = 'SALE' and not is_deleted
      and coalesce(sale.sold_at, sale.created_at) between ${dateStart} and ${dateEnd}
    group by 1, 2`.execute(source)

const REPORTS = {
  closure: buildDailyClosureResult,
  today: buildTodaySummary,
  cashiers: buildTodayByCashier,
}

/** By key and planned once, as the reports are: planning it anew each time would flatter them. */
const byHand = () => inDaySnapshot(day, sumByHand)

/**
 * Points the application at one of the two shops, so the address must be set before the data
 * source is opened. Each of the four readers is then timed as the median of 30 reads, which makes
 * 240 reads a round over both shops.
 */
async function measure(address: string): Promise<Record<string, number>> {
  process.env.DATABASE_URL = address
  await openDataSource()
  const turn: Record<string, number> = {}
  for (const [name, read] of Object.entries({ byHand, ...REPORTS }))
    turn[name] = await timeOf(() => read(day))
  return turn
}

/**
 * Works on the database that DATABASE_URL names at the time. The days grow with the tickets, at
 * about 400 a day: 3000 tickets spread over 8 days and 300000 over 750, so the shops differ in
 * length of history and not in how busy a day is.
 */
async function fill(tickets: number) {
  await openDataSource()
  await fillShop({ tickets, days: Math.ceil(tickets / 400), customers: 2000, cashiers: 5, today: size.today })
  await sql`vacuum analyze`.execute(getDataSource())
}

// The small shop is filled before the inner call, which changes DATABASE_URL to the large one.
// Nesting keeps both servers running until the last round is over.
await withDatabase(async (smallAddress) => {
  await fill(FEW_TICKETS)
  await withDatabase(async (address) => {
    console.log(`  filling ${size.tickets} tickets, and ${size.today} today…`)
    await fill(size.tickets)
    // In turns, so that whatever else the machine does meets both sides alike.
    const turns: Record<"small" | "large", Record<string, number>>[] = []
    for (let round = 0; round < size.rounds; round++) {
      turns.push({ small: await measure(smallAddress), large: await measure(address) })
    }
    for (const name of Object.keys(REPORTS)) {
      const times = turns.map(({ large }) => large[name]!)
      // Pairs times of the same round before choosing the middle ratio, so a slow spell of the
      // machine weighs on both figures. With 21 rounds, ten ratios lie on either side of the one
      // reported.
      const against = (what: string, shop: "small" | "large", floor: string, atMost: number) => {
        const floors = turns.map((turn) => turn[shop][floor]!)
        report(`${name}, against ${what}`, { ...middleRound(times, floors), unit: "ms", atMost })
      }
      // The bound of 1.5 allows a report that takes 8 ms in the small shop at most 12 ms in the
      // large one.
      against(`${FEW_TICKETS} tickets`, "small", name, 1.5)
      against("one aggregate", "large", "byHand", 3)
    }
  })
})
