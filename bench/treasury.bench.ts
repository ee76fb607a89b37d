import { sql } from "kysely"
import type { Page } from "puppeteer-core"
import { businessToday, startOfDay } from "../common/business-day.ts"
import { getDataSource } from "../main/database/data-source.ts"
import { median, report } from "./report.ts"
import { withRunningShop } from "./running-shop.ts"
import { readSizeOptions } from "./shop/size-options.ts"
import { withinAMinute } from "./within-a-minute.ts"

// From the click on a page of money to its first drawn rows: very many rows beside few. The request is left
// out by handing the page its answer, already read; subtracting its time would hide what is drawn meanwhile.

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

const LEDGER = { fill: fillLedger, request: "movements?", row: ".movements li" }

interface Opening {
  route: string
  /** What is clicked on that page; without it, the opening is that of the page. */
  button?: string
  fill: (rows: number) => Promise<void>
  request: string
  row: string
}

const OPENINGS: Opening[] = [
  { ...LEDGER, route: "/dashboard/banks" },
  { ...LEDGER, route: "/dashboard/treasury/summary" },
  { ...LEDGER, route: "/dashboard/expenses", fill: fillExpenses, request: "expenses?" },
  {
    route: "/dashboard/expenses?tab=fixed",
    button: ".fixed-expense .notice",
    fill: fillPeriods,
    request: "/periods",
    row: ".allocation li",
  },
  {
    route: "/dashboard/deliveries?tab=history",
    fill: fillDeliveries,
    request: "/deliveries?",
    row: ".deliveries td .btn",
  },
]

/** In a page just loaded, with the answer that is given; without one the server is asked, and its answer told. */
async function open(page: Page, { fill, ...opening }: Opening, given?: string) {
  await page.evaluate(
    (from) => window.location.assign(`#${from}`),
    opening.button ? opening.route : "/dashboard/wallets",
  )
  // What the page still reads would be ready for one click and not for the next: half the time, or twice.
  await page.reload({ waitUntil: "networkidle0" })
  await page.waitForSelector(opening.button ?? ".treasury-page :is(.empty, .money-rows)")
  const opened = page.evaluate(
    async ({ route, button, request, row }, given) => {
      const frame = () => new Promise(requestAnimationFrame)
      const [fetch, parse] = [window.fetch, JSON.parse]
      let read = given && parse(given)
      let answer = ""
      let isAnswered = false
      window.fetch = async (address, init) => {
        if (!String(address).includes(request)) return fetch(address, init)
        if (!given) {
          answer = await (await fetch(address, init)).text()
          read = parse(answer)
        }
        return new Response(request)
      }
      JSON.parse = (text, reviver) => {
        if (text !== request) return parse(text, reviver)
        isAnswered = true
        return read
      }
      await frame()
      const start = performance.now()
      if (button) document.querySelector<HTMLElement>(button)!.click()
      else window.location.assign(`#${route}`)
      while (!isAnswered || !document.querySelector(row)) await frame()
      await frame()
      return { time: performance.now() - start, answer }
    },
    opening,
    given,
  )
  return withinAMinute(`"${opening.row}" on ${opening.route}`, opened)
}

await withRunningShop(50, async ({ dashboard }) => {
  // What an earlier run has stored names rows that are gone.
  await dashboard.evaluateOnNewDocument(() => localStorage.removeItem("query-snapshot"))
  for (const opening of OPENINGS) {
    const answerWith = async (rows: number) => {
      await opening.fill(rows)
      return (await open(dashboard, opening)).answer
    }
    const [many, few] = [await answerWith(MANY), await answerWith(FEW)]
    const times = { road: [] as number[], floor: [] as number[] }
    for (let run = 0; run < runs; run++) {
      times.road.push((await open(dashboard, opening, many)).time)
      times.floor.push((await open(dashboard, opening, few)).time)
    }
    const comparison = { road: median(times.road), floor: median(times.floor), unit: "ms", atMost: 1.5 }
    report(`${opening.route}, ${MANY} rows`, comparison)
  }
})
