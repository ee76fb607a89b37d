import { sql } from "kysely"
import type { Page } from "puppeteer-core"
import { businessToday, startOfDay } from "../common/business-day.ts"
import { getDataSource } from "../main/database/data-source.ts"
import { median, report } from "./report.ts"
import { withRunningShop } from "./running-shop.ts"
import { readSizeOptions } from "./shop/size-options.ts"

// From the click on a page of money to its first drawn rows, without the time of their request:
// very many rows beside few.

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

async function fillExpenses(rows: number) {
  await getDataSource().deleteFrom("expenses").execute()
  await sql`
    insert into expenses (amount, description, source_type, source_id, source_name, created_by, created_by_id, created_at)
    select 1000.25 + n, 'Aseo ' || n, 'wallet', 1, 'Caja Mayor', 'Ana', 1,
      ${startOfDay(businessToday())}::timestamptz + n * interval '1 second'
    from generate_series(1, ${rows}) as n`.execute(getDataSource())
}

/** One hourly expense, all of it owed. */
async function fillPeriods(rows: number) {
  await getDataSource().deleteFrom("fixed_expense_periods").execute()
  await getDataSource().deleteFrom("fixed_expenses").execute()
  await sql`
    with expense as (
      insert into fixed_expenses (name, amount, period_unit, period_quantity, start_date, created_by, created_by_id)
      values ('Parqueadero', 1000.25, 'hour', 1, now() - ${rows} * interval '1 hour', 'Ana', 1) returning *)
    insert into fixed_expense_periods (fixed_expense_id, period_number, due_at, amount, paid_amount, balance)
    select id, n, start_date + n * interval '1 hour', amount, 0, amount
    from expense, generate_series(1, ${rows}) as n`.execute(getDataSource())
}

/** With every tenth voided. */
async function fillDeliveries(rows: number) {
  await getDataSource().deleteFrom("deliveries").execute()
  await sql`
    with company as (
      insert into delivery_companies (name, created_by, created_by_id) values ('Motos del Norte', 'Ana', 1) returning *)
    insert into deliveries (delivery_company_id, delivery_company_name, amount, payment_method, destination_address,
      recipient_name, is_archived, created_by, created_by_id, created_at)
    select id, name, 5000, 'on_delivery', 'Calle ' || n, 'Cliente ' || n, n % 10 = 0, 'Ana', 1, now() - n * interval '1 hour'
    from company, generate_series(1, ${rows}) as n`.execute(getDataSource())
}

const LEDGER = { fill: fillLedger, request: "movements?", mark: "Pago de venta", row: ".movements li" }

interface Opening {
  route: string
  /** What is clicked on that page; without it, the opening is that of the page. */
  button?: string
  fill: (rows: number) => Promise<void>
  request: string
  /** A text that only the request's answer holds. */
  mark: string
  row: string
}

const OPENINGS: Opening[] = [
  { ...LEDGER, route: "/dashboard/banks" },
  { ...LEDGER, route: "/dashboard/treasury/summary" },
  { ...LEDGER, route: "/dashboard/expenses", fill: fillExpenses, request: "expenses?", mark: "Aseo 1" },
  {
    route: "/dashboard/expenses?tab=fixed",
    button: ".fixed-expense .notice",
    fill: fillPeriods,
    request: "/periods",
    mark: "paid_amount",
    row: ".allocation li",
  },
  {
    route: "/dashboard/deliveries?tab=history",
    fill: fillDeliveries,
    request: "/deliveries?",
    mark: "recipient_name",
    row: ".deliveries td .btn",
  },
]

async function openingTime(page: Page, { fill, ...opening }: Opening): Promise<number> {
  await page.evaluate(
    (from) => window.location.assign(`#${from}`),
    opening.button ? opening.route : "/dashboard/wallets",
  )
  await page.reload()
  await page.waitForSelector(opening.button ?? ".treasury-page :is(.empty, .money-rows)")
  return page.evaluate(async ({ route, button, request, mark, row }) => {
    const frame = () => new Promise(requestAnimationFrame)
    // The request lasts until its answer has been read as JSON.
    let answered = 0
    const parse = JSON.parse
    JSON.parse = (text, reviver) => {
      const value = parse(text, reviver)
      if (text.includes(mark)) answered = performance.now()
      return value
    }
    const start = performance.now()
    if (button) document.querySelector<HTMLElement>(button)!.click()
    else window.location.assign(`#${route}`)
    while (!answered || !document.querySelector(row)) await frame()
    await frame()
    const asked = performance.getEntriesByType("resource").findLast(({ name }) => name.includes(request))!
    return performance.now() - start - (answered - asked.startTime)
  }, opening)
}

await withRunningShop(50, async ({ dashboard }) => {
  // What an earlier run has stored names rows that are gone.
  await dashboard.evaluateOnNewDocument(() => localStorage.removeItem("query-snapshot"))
  for (const opening of OPENINGS) {
    const timeWith = async (rows: number) => {
      await opening.fill(rows)
      const times: number[] = []
      for (let run = 0; run < runs; run++) times.push(await openingTime(dashboard, opening))
      return median(times)
    }
    const comparison = { floor: await timeWith(FEW), road: await timeWith(MANY), unit: "ms", atMost: 1.5 }
    report(`${opening.route}, ${MANY} rows`, comparison)
  }
})
