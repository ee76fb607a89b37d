import { sql } from "kysely"
import type { Page } from "puppeteer-core"
import { businessToday, startOfDay } from "../common/business-day.ts"
import { getDataSource } from "../main/database/data-source.ts"
import { median, report } from "./report.ts"
import { withRunningShop } from "./running-shop.ts"
import { readSizeOptions } from "./shop/size-options.ts"

// From the click on a page of the treasury to its first drawn movements, without the time of their request:
// a day of very many movements beside a day of few.

const { runs } = readSizeOptions({ runs: 9 })
const FEW = 200
const MANY = 20_000

/** Today's ledger of the newest bank: payments, and every tenth row a half of a transfer. */
async function fillLedger(rows: number) {
  await getDataSource().deleteFrom("financial_movements").execute()
  await sql`
    insert into financial_movements (amount, movement_type, concept, description, source_type, source_id,
      destination_type, destination_id, created_by, created_by_id, created_at)
    select 1000.25 + n / 2, (case when n % 20 = 0 then 'EXPENSE' else 'INCOME' end)::movement_type,
      (case when n % 20 < 2 then 'TRANSFER' else 'SALE_PAYMENT' end)::movement_concept, 'Pago de venta ' || n,
      case when n % 20 < 2 then 'wallet' end, case when n % 20 < 2 then 1 end,
      'bank', (select max(id) from banks), 'Ana', 1, ${startOfDay(businessToday())}::timestamptz + n * interval '1 second'
    from generate_series(1, ${rows}) as n`.execute(getDataSource())
}

async function openingTime(page: Page, route: string): Promise<number> {
  await page.evaluate(() => window.location.assign("#/dashboard/wallets"))
  await page.reload()
  await page.waitForSelector(".treasury-page :is(.empty, .money-rows)")
  return page.evaluate(async (route) => {
    const frame = () => new Promise(requestAnimationFrame)
    // The request lasts until its answer has been read as JSON.
    let answered = 0
    const parse = JSON.parse
    JSON.parse = (text, reviver) => {
      const value = parse(text, reviver)
      if (text.includes("Pago de venta")) answered = performance.now()
      return value
    }
    const start = performance.now()
    window.location.assign(`#${route}`)
    while (!answered || !document.querySelector(".movements li")) await frame()
    await frame()
    const request = performance.getEntriesByType("resource").findLast(({ name }) => /movements\?/.test(name))!
    return performance.now() - start - (answered - request.startTime)
  }, route)
}

await withRunningShop(50, async ({ dashboard }) => {
  for (const route of ["/dashboard/banks", "/dashboard/treasury/summary"]) {
    const timeWith = async (rows: number) => {
      await fillLedger(rows)
      const times: number[] = []
      for (let run = 0; run < runs; run++) times.push(await openingTime(dashboard, route))
      return median(times)
    }
    const comparison = { floor: await timeWith(FEW), road: await timeWith(MANY), unit: "ms", atMost: 1.5 }
    report(`${route}, ${MANY} movements`, comparison)
  }
})
