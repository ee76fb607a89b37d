import { expect, test } from "vitest"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { cashierAt } from "../../../tests/support/drivers/cashier.ts"
import { openScreen, Refusal } from "../../../tests/support/drivers/screen.ts"
import { startCloud } from "../../../tests/support/stand-ins/cloud/cloud.ts"
import branches from "../../../tests/support/stand-ins/cloud/features/branches.ts"

useTestDatabase()
const cloud = await startCloud()

test("each route that fails says so in its own card, and can be asked again", async () => {
  const refusal = () => {
    throw new Refusal(500, "La base de datos no responde")
  }
  const ROUTES = {
    "GET /dashboard/break-even-progress": ["Meta del mes", "la meta del mes"],
    "GET /dashboard/performance": ["Rendimiento", "el rendimiento del periodo"],
    "GET /fixed-expenses": ["Gastos fijos", "los gastos fijos"],
    "GET /dashboard/today": ["Ventas del día", "las ventas del día"],
  }
  await using screen = await openScreen("/dashboard", {
    cloud,
    answers: Object.fromEntries(Object.keys(ROUTES).map((route) => [route, refusal])),
  })
  const { seesIn } = cashierAt(screen.page)
  for (const [route, [card, what]] of Object.entries(ROUTES)) {
    const failure = `[aria-label="${card}"] .notice`
    await seesIn(failure, [
      expect.stringMatching(new RegExp(`^No se pud(o|ieron) cargar ${what}\\. La base .* Reintentar$`)),
    ])
    delete screen.answers[route]
    await screen.page.click(`${failure} button`)
    await seesIn(failure, [])
  }
  await seesIn('[aria-label="Compras del día"] .notice', [])
})

test("an owner of several businesses sees the day of each; of one alone nothing is asked", async () => {
  const account = cloud.feature(branches)
  {
    await using screen = await openScreen("/dashboard", { cloud })
    await cashierAt(screen.page).sees("Ventas del día")
    expect(screen.asked.map(({ what }) => what)).not.toContain("GET /dashboard/branches-summary")
  }
  account.addSamples()
  await using screen = await openScreen("/dashboard", { cloud })
  await cashierAt(screen.page).seesIn('[aria-label="Sucursales hoy"] section', [
    "Mercado El Laurel Principal $ 0 Ventas $ 0 Ganancia $ 0 0% Gastos $ 0",
    "El Laurel Norte Sucursal -$ 20.000 Ventas $ 640.000 Ganancia $ 78.720 12,3% Gastos $ 660.000",
    "Total -$ 20.000 Ventas $ 640.000 Ganancia $ 78.720 12,3% Gastos $ 660.000",
  ])
})
