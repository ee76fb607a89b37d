import { expect, test } from "vitest"
import { businessToday } from "../../../common/business-day.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { cashierAt } from "../../../tests/support/drivers/cashier.ts"
import { fill, pick } from "../../../tests/support/drivers/keyboard.ts"
import { openScreen, Refusal } from "../../../tests/support/drivers/screen.ts"
import { line } from "../../../tests/support/fixtures/purchases.ts"
import { callerAt } from "../../../tests/support/stand-ins/cloud/caller.ts"
import { startCloud } from "../../../tests/support/stand-ins/cloud/cloud.ts"
import branches from "../../../tests/support/stand-ins/cloud/features/branches.ts"

useTestDatabase()
const cloud = await startCloud()

/**
 * The outer call fixes the status, and the function it returns throws anew on each request, so a
 * route goes on failing until its entry is deleted from `answers`. The message turns up in the
 * card's notice, behind the card's own sentence.
 */
const refusal = (status: number) => () => {
  throw new Refusal(status, "La base de datos no responde")
}

test("each route that fails says so in its own card, and can be asked again", async () => {
  // Each route leads to the label by which its card is found and to the words its failure sentence
  // must contain.
  const ROUTES = {
    "GET /dashboard/break-even-progress": ["Meta del mes", "la meta del mes"],
    "GET /dashboard/performance": ["Rendimiento", "el rendimiento del periodo"],
    "GET /dashboard/payables": ["Compras por pagar", "las compras por pagar"],
    "GET /fixed-expenses": ["Gastos fijos", "los gastos fijos"],
    "GET /dashboard/today": ["Ventas del día", "las ventas del día"],
  }
  // All five routes fail from the first request on; the loop then mends them one by one, so a
  // later card must still show its own failure after the earlier ones have recovered.
  await using screen = await openScreen("/dashboard", {
    cloud,
    answers: Object.fromEntries(Object.keys(ROUTES).map((route) => [route, refusal(500)])),
  })
  const { seesIn } = cashierAt(screen.page)
  for (const [route, [card, what]] of Object.entries(ROUTES)) {
    const failure = `[aria-label="${card}"] .notice`
    // The verb follows the noun: "No se pudo cargar la meta del mes", but "No se pudieron cargar
    // los gastos fijos". "Reintentar" is the button inside the notice, whose text is read along
    // with it.
    await seesIn(failure, [
      expect.stringMatching(new RegExp(`^No se pud(o|ieron) cargar ${what}\\. La base .* Reintentar$`)),
    ])
    // The entry has to go before the click, or the new request would meet the same refusal and the
    // notice would stay.
    delete screen.answers[route]
    await screen.page.locator(`${failure} button`).click()
    await seesIn(failure, [])
  }
  await seesIn('[aria-label="Compras del día"] .notice', [])
})

test("an owner of several businesses sees the day of each; of one alone nothing is asked", async () => {
  const BRANCHES = "GET /dashboard/branches-summary"
  const account = cloud.feature(branches)
  // The block closes the first screen before the samples are added, so the second one starts
  // afresh with several businesses.
  {
    await using screen = await openScreen("/dashboard", { cloud })
    // Waits until a card is drawn; a look at the requests before that could find the list still
    // empty and prove nothing.
    await cashierAt(screen.page).sees("Ventas del día")
    expect(screen.asked.map(({ what }) => what)).not.toContain(BRANCHES)
  }
  account.addSamples()
  await using screen = await openScreen("/dashboard", { cloud, answers: { [BRANCHES]: refusal(500) } })
  const { seesIn } = cashierAt(screen.page)
  await seesIn('[aria-label="Sucursales hoy"] .notice', [
    "No se pudo cargar el día de las sucursales. La base de datos no responde Reintentar",
  ])
  delete screen.answers[BRANCHES]
  await screen.page.locator('[aria-label="Sucursales hoy"] button').click()
  // The balance is sales less expenses, 640.000 − 660.000 = −20.000, and the margin is profit over
  // sales, 78.720 / 640.000 = 12,3%. The first business has sold nothing, so the total repeats the
  // second row.
  await seesIn('[aria-label="Sucursales hoy"] section', [
    "Mercado El Laurel Principal $ 0 Ventas $ 0 Ganancia $ 0 0% Gastos $ 0",
    "El Laurel Norte Sucursal −$ 20.000 Ventas $ 640.000 Ganancia $ 78.720 12,3% Gastos $ 660.000",
    "Total −$ 20.000 Ventas $ 640.000 Ganancia $ 78.720 12,3% Gastos $ 660.000",
  ])
})

test("large sums with their cents stay whole inside their cards", async () => {
  cloud.feature(branches).addSamples()
  const sum = 123_456_789.55
  const day = { total: sum, sales: sum, profit: sum, margin: 12.3, expenses: sum }
  // Serves both as each cashier's figures and as the totals, so every sum on that page is equally
  // wide.
  const cashier = { totalSales: sum, profit: sum, surplus: sum, salesCount: 9, newCredits: { count: 0 } }
  const CARDS = { "/dashboard": ".branches > section", "/dashboard/reports/cashiers": ".cashier" }
  await using screen = await openScreen("/dashboard", {
    ...{ cloud, width: 1280 },
    answers: {
      "GET /dashboard/branches-summary": { rows: [{ ...day, companyId: 1, name: "Norte" }], totals: day },
      "GET /dashboard/today-by-cashier": {
        cashiers: [1, 2, 3].map((userId) => ({ ...cashier, userId, userName: "Ana" })),
        totals: cashier,
      },
    },
  })
  for (const [path, cards] of Object.entries(CARDS)) {
    // Only the hash changes, so the same page with the same answers moves on to the next report.
    await screen.page.evaluate((hash) => location.assign(hash), `#${path}`)
    // The figures must be there before they are measured: with none on the page the list of cut
    // ones would be empty too, and the check would pass.
    await screen.page.waitForSelector(`${cards} dl .money`)
    const cut = await screen.page.$$eval(cards, (all) =>
      all.flatMap((card) =>
        [...card.querySelectorAll("dl .money")]
          .filter((figure) => {
            // A range around the contents measures the text itself. The element's own box can be
            // narrower than the text that spills out of it.
            const text = document.createRange()
            text.selectNodeContents(figure)
            const { right } = figure.parentElement!.getBoundingClientRect()
            // The nearer of the two right edges counts, that of the enclosing element or that of
            // the card. What is returned is the text of the figure, so a failure names the sum
            // that does not fit.
            return text.getBoundingClientRect().right > Math.min(right, card.getBoundingClientRect().right)
          })
          .map(({ textContent }) => textContent),
      ),
    )
    expect(cut).toEqual([])
  }
})

test("a service without the payables leaves no card for them, and is asked once", async () => {
  const PAYABLES = "GET /dashboard/payables"
  // With 404 the whole card goes away, unlike the 500 of the first test, which leaves a card with
  // a notice.
  await using screen = await openScreen("/dashboard", { cloud, answers: { [PAYABLES]: refusal(404) } })
  await cashierAt(screen.page).seesIn('[aria-label="Compras por pagar"]', [])
  // A read that fails is tried again after a second.
  await screen.page.waitForNetworkIdle({ idleTime: 1500 })
  // The 1500 ms of quiet outlast that second, so another try would have been counted by now.
  expect(screen.asked.filter(({ what }) => what === PAYABLES)).toHaveLength(1)
})

test("what is owed to suppliers stands by its due day, and is paid from its row", async () => {
  const owner = callerAt(cloud, "owner")
  // The price agrees with the cost: 1500 − 1000 = 500 profit, and 500 / 1500 = 33.33% margin.
  const { id: product_id } = await owner<{ id: number }>("POST /inventory", {
    ...{ name: "Arroz", cost: 1000, stock: 0, product_type: "SIMPLE" },
    prices: [{ sale_price: 1500, profit: 500, margin: 33.33 }],
  })
  // Counted from the business day, so that "En 5 días" holds on whatever day the test runs.
  const dueIn = (days: number) => Temporal.PlainDate.from(businessToday()).add({ days }).toString()
  // Each purchase gets a supplier of its own. Only "Granos del Sur" has an invoice number; the
  // others are listed as "Remisión".
  const buy = async (supplier: string, total: number, payment_due_date: string | null) => {
    const { id } = await owner<{ id: number }>("POST /suppliers", { legal_name: supplier })
    await owner("POST /purchases", {
      supplier_id: id,
      lines: [line(product_id, 1, total)],
      ...{ payment_due_date, invoice_number: supplier === "Granos del Sur" ? "20417" : null },
    })
  }
  // The purchase without a due day is made first and must still come last in the list. In all
  // 800.000 + 200.000 + 9 × 1.000 = 1.009.000 is owed on 11 purchases, one more than the card
  // shows before it is expanded.
  await buy("Huevos Santa Rita", 800_000, null)
  await buy("Granos del Sur", 200_000, dueIn(5))
  for (let index = 0; index < 9; index++) await buy(`Proveedor ${index}`, 1000, dueIn(40 + index))
  await owner("POST /wallets", { name: "Caja menor", initial_balance: 900_000 })

  await using screen = await openScreen("/dashboard", {
    cloud,
    height: 1400,
    channels: { "dialog:alert": () => undefined },
  })
  const { page } = screen
  const { seesIn, read, sees } = cashierAt(page)
  const CARD = '[aria-label="Compras por pagar"]'
  await seesIn(`${CARD} .right`, ["$ 1.009.000 Saldo de 11 compras"])
  expect(await read(`${CARD} .aging-legend > div`)).toEqual([
    "Vencido $ 0",
    "Próximos 7 días $ 200.000 1 compra",
    "Más adelante $ 9.000 9 compras",
    "Sin plazo $ 800.000 1 compra",
  ])
  expect((await read(`${CARD} tbody tr`))[0]).toMatch(/^En 5 días .* Granos del Sur .* Factura 20417 /)
  await seesIn(`${CARD} footer`, [expect.stringMatching(/^Mostrando 10 de 11 Ver 11 compras/)])
  await page.locator(`${CARD} footer button`).click()
  await seesIn(`${CARD} footer`, [expect.stringMatching(/^Mostrando 11 de 11 Ver menos/)])
  // Without a due day the row gives the day of the purchase instead.
  expect((await read(`${CARD} tbody tr`)).at(-1)).toMatch(
    /^Sin plazo Compra del .* Huevos Santa Rita .* Remisión/,
  )

  await page.hover(`${CARD} tbody tr`)
  await page.locator(`${CARD} tbody tr button`).click()
  await sees("Abonar compra — ")
  await pick(page, "Pagar desde", "Caja menor")
  await fill(page, "Monto del abono", "50000")
  await page.keyboard.press("Enter")
  // 1.009.000 − 50.000 = 959.000. The count stays at 11, because the purchase paid in part still
  // has a balance.
  await seesIn(`${CARD} .right`, ["$ 959.000 Saldo de 11 compras"])
})
