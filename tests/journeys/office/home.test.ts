/*
 * Opens the owner's dashboard over a filled shop and compares its cards with what the report
 * routes answer, so that no expected figure depends on the contents of the filling. The tests
 * share one page: the first needs a company without a break-even goal, and the second sets one and
 * adds a sale from another till. The chart is then checked by its dates and series, and a
 * cashier's start is seen on the second application, which uses the first as its server.
 */
import type { Page } from "puppeteer-core"
import { beforeAll, expect, test } from "vitest"
import { fillShop } from "../../../bench/shop/fill-shop.ts"
import { addMoney } from "../../../common/amounts.ts"
import { formatCurrency, formatSum } from "../../../common/formats/numbers.ts"
import type { BreakEvenProgress } from "../../../common/reports/break-even-progress.ts"
import type { PerformanceReport } from "../../../common/reports/performance.ts"
import type { TodaySummary } from "../../../common/reports/today-summary.ts"
import { getDataSource } from "../../../main/database/data-source.ts"
import { formatBalance } from "../../../renderer/reports/signed-money.ts"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import { fillDay, waitForText } from "../../support/drivers/keyboard.ts"
import { addProduct, cart, item } from "../../support/fixtures/shop.ts"
import { addShopPeople } from "../../support/fixtures/shop-people.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"

// An owner's first screen of the morning, over a shop that has sold for two months.

useTestDatabase()
// Hooks run in the order they are registered, so the shop is filled before the dashboard is opened
// further down.
beforeAll(async () => {
  await addShopPeople()
  await fillShop()
})
const shop = useApplication()
const till = useApplication({ server: shop, as: "cajero" })
const owner = callerAt(shop, "owner")

let page: Page
beforeAll(async () => {
  page = await shop.window("/dashboard")
})

/**
 * The formatter's no-break space becomes a plain one, so that the expected amount equals the text
 * read from the card.
 */
const money = (amount: number) => formatBalance(amount, formatSum).replace("\u00a0", " ")
const figuresOf = (card: string) => cashierAt(page).read(`[aria-label="${card}"] .money`)
/**
 * The whole list is compared, so an extra, missing or misplaced figure on the card fails as well.
 */
const seesFigures = (card: string, amounts: number[]) =>
  expect.poll(() => figuresOf(card)).toEqual(amounts.map(money))

test("the owner starts on the home page, and its cards say what the routes answer", async () => {
  expect(shop.routes()).toEqual(["/dashboard"])
  await waitForText(page, "Configura tu punto de equilibrio")
  await waitForText(page, "Sin gastos fijos")
  await page.waitForSelector(".chart-area .recharts-area")
  expect(await findBarriers(page, "home")).toEqual([])

  const day = await owner<TodaySummary>("GET /dashboard/today")
  expect(day.salesCount).toBeGreaterThan(0)
  const { newCredits, purchases } = day
  const paid = [day.cashSales, day.transferSales, day.creditSales]
  // What cash, transfers and credit leave of the total was paid from advances: of 100 sold with
  // 60, 20 and 15, that is 5. It must be above zero, or the card's line for it would go unproved.
  const paidFromAdvances = addMoney(day.totalSales, ...paid.map((amount) => -amount))
  expect(paidFromAdvances).toBeGreaterThan(0)
  // The figures stand in the order of the card, with a minus sign on what is taken off: the profit
  // first, and later the expenses from that profit.
  await seesFigures("Ventas del día", [
    ...[...paid, paidFromAdvances, day.totalSales],
    ...[-day.salesProfit, day.salesSurplus],
    ...[day.salesProfit, -day.expenses, day.salesRealProfit],
  ])
  await waitForText(page, `Ganancia ${formatCurrency(newCredits.profit)} · `)
  await waitForText(page, `Aparte, abonos ${formatCurrency(day.creditPaymentsCash)}`)
  await seesFigures("Compras del día", [
    ...[purchases.total, purchases.paymentsCash, purchases.paymentsTransfer, purchases.paymentsTotal],
    purchases.supplierDebt,
  ])

  const { totals } = await owner<PerformanceReport>("GET /dashboard/performance")
  await seesFigures("Rendimiento", [totals.sales, totals.profit, totals.credits, totals.expenses])
})

// A minute passes in half a second.
test("a sale at another till shows at the next minute, with what it means for the goal", async () => {
  await getDataSource().updateTable("companies").set({ break_even_amount: 6_900_000 }).execute()
  const before = await owner<TodaySummary>("GET /dashboard/today")
  // This script runs before those of each document loaded from now on, which is why the reload has
  // to follow. The original setInterval is taken out first, since the replacement calls it; delays
  // other than a minute pass unchanged.
  await page.evaluateOnNewDocument(() => {
    const { setInterval } = window
    const hasten = (handler: TimerHandler, delay?: number) =>
      setInterval(handler, delay === 60_000 ? 500 : delay)
    window.setInterval = hasten as typeof setInterval
  })
  await page.reload()
  // The page must have loaded its cards before the sale, otherwise it could show the new amount
  // without any refresh.
  await waitForText(page, "Ventas en efectivo")
  const product = await addProduct()
  const { invoice_id } = await till.ask("order:create", cart([item(product, 1, 50_000, 20_000)]))
  const payments = [{ payment_method: "CASH" as const, amount_paid: 50_000, change_amount: 0, bank_id: null }]
  await till.ask("payment:process", { invoice_id: invoice_id!, amount_due: 50_000, payments })

  await expect
    .poll(() => figuresOf("Ventas del día").then(([cash]) => cash))
    .toBe(money(before.cashSales + 50_000))
  // Asked for after the card has changed, so the answer already contains the sale. The third
  // figure is what is still missing: with a profit of 2.000.000 it would be 4.900.000.
  const goal = await owner<BreakEvenProgress>("GET /dashboard/break-even-progress")
  await expect
    .poll(async () => (await figuresOf("Meta del mes")).slice(0, 5))
    .toEqual(
      [
        ...[goal.monthRealProfit, goal.breakEvenAmount, goal.breakEvenAmount - goal.monthRealProfit],
        ...[goal.dailyTarget, goal.dayRealProfit],
      ].map(money),
    )
})

test("the chart follows its presets and its own dates, and one series always stays", async () => {
  const sales = () => figuresOf("Rendimiento").then(([first]) => first)
  const salesOf = async (from: string, to: string) =>
    money((await owner<PerformanceReport>(`GET /dashboard/performance?from=${from}&to=${to}`)).totals.sales)
  const last30 = await owner<PerformanceReport>("GET /dashboard/performance")
  await page.click("text/30 días")
  // Both ends count, so thirty days reach back 29: from the 30th to the 1st.
  const from = Temporal.PlainDate.from(last30.to).subtract({ days: 29 }).toString()
  await expect.poll(sales).toBe(await salesOf(from, last30.to))

  await page.click("text/Personalizado")
  const fields = () => page.$$eval(".date-range input", (inputs) => inputs.map(({ value }) => value))
  // The custom range starts from the dates of the preset that was shown.
  expect(await fields()).toEqual([from, last30.to])

  // The two dates are swapped on purpose, to put the first after the last.
  await fillDay(page, "Desde", last30.to)
  await fillDay(page, "Hasta", from)
  await waitForText(page, "La primera fecha va después de la última.")
  await page.click("text/30 días")

  // All four are asked to hide, but the click on the last one still visible has no effect.
  for (const series of ["Ventas", "Ganancia", "Créditos", "Gastos"]) {
    await page.click(`.totals [title^="Ocultar ${series}"]`)
  }
  const pressed = () =>
    page.$$eval(".totals button", (buttons) => buttons.map((button) => button.ariaPressed))
  expect(await pressed()).toEqual(["false", "false", "false", "true"])
  expect(await page.$$(".recharts-area")).toHaveLength(1)
})

test("a cashier's day begins at the till, beside the sales report", async () => {
  await till.window("/pos")
  // Sorted, because the order in which the two windows open does not matter.
  await expect.poll(() => till.routes().toSorted()).toEqual(["/dashboard/reports", "/pos"])
})
