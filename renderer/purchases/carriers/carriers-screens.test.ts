import { expect, test } from "vitest"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { cashierAt } from "../../../tests/support/drivers/cashier.ts"
import { activate, dialogCloses, fill, waitForText } from "../../../tests/support/drivers/keyboard.ts"
import { openScreen, Refusal } from "../../../tests/support/drivers/screen.ts"
import { balanceOf } from "../../../tests/support/fixtures/money.ts"
import { openPurchasing } from "../../../tests/support/fixtures/purchases.ts"
import { addWallet } from "../../../tests/support/fixtures/shop.ts"
import { startCloud } from "../../../tests/support/stand-ins/cloud/cloud.ts"

useTestDatabase()
const cloud = await startCloud()
const { owe, read, send } = await openPurchasing()

test("freight is paid from the carrier's detail, and only once when the reply is lost", async () => {
  const purchase = await owe(1000, 50_000)
  const wallet = await addWallet(100_000)
  await using screen = await openScreen("/dashboard/carriers", { cloud })
  const { page, answers } = screen
  const { seesIn, press, isAt } = cashierAt(page)
  await seesIn(".stat-card b", ["1", "$ 50.000", "$ 0"])
  await activate(page, "Ver detalle")
  await activate(page, "Registrar abono")
  await waitForText(page, "Monto a abonar")

  await fill(page, "Monto a abonar", "60000")
  await waitForText(page, "Debe ser mayor a 0 y no superar el saldo")
  await fill(page, "Monto a abonar", "20000")
  await press("Tab", "ArrowRight")
  await isAt("Banco")
  await press("ArrowRight")
  await isAt("Billetera")
  await press("Space")
  await page.waitForSelector(".dialog [role=combobox]")
  await press("Tab", "Enter")
  await page.waitForSelector(".select-list :focus")
  await press("Enter")
  answers["POST /carrier-payments"] = async (body: object) => {
    await send("POST /carrier-payments", body)
    throw new Refusal(504, "Sin respuesta")
  }
  await activate(page, "Registrar abono")
  await waitForText(page, "Sin respuesta")
  delete answers["POST /carrier-payments"]
  await activate(page, "Registrar abono")
  await seesIn('.dialog[data-state="open"] h2', ["Rápido Sur"])
  expect(await balanceOf("wallets", wallet)).toBe(80_000)
  expect((await read(purchase)).carrier_credit).toMatchObject({ balance: 30_000 })
  await seesIn(".dialog .stats dd", ["$ 30.000", "$ 20.000 sin lo devuelto", "1"])
})

test("figures that are still awaited are not said to be zero", async () => {
  const { promise: figures, resolve: send } = Promise.withResolvers()
  await using screen = await openScreen("/dashboard/suppliers", {
    cloud,
    answers: { "GET /carriers/analytics": () => figures },
  })
  const { page } = screen
  const { seesIn } = cashierAt(page)
  await page.evaluate(() => {
    location.hash = "/dashboard/carriers"
  })
  await seesIn(".stat-card b", ["", "", ""])
  send({ total_active: 2, total_pending_debt: 500, total_paid_today: 0 })
  await seesIn(".stat-card b", ["2", "$ 500", "$ 0"])
})

test("a carrier that is owed something is not archived; a search hides it, and none of the debt", async () => {
  await using screen = await openScreen("/dashboard/carriers", {
    cloud,
    channels: { "dialog:confirm": () => true },
  })
  const { page } = screen
  const { seesIn } = cashierAt(page)
  await activate(page, "Nuevo Transportista")
  await fill(page, "Nombre", "Carga Fácil")
  await fill(page, "Correo electrónico", "carga")
  await activate(page, "Crear")
  await seesIn(".dialog .error", ["Correo electrónico inválido"])
  await fill(page, "Correo electrónico", "")
  await activate(page, "Crear")
  await dialogCloses(page)
  await seesIn("tbody td:first-child", ["Carga Fácil", "Rápido Sur"])
  await fill(page, "Buscar transportista", "carga")
  await seesIn("tbody td:first-child", ["Carga Fácil"])
  await seesIn(".stat-card b", ["2", "$ 30.000", "$ 20.000"])
  await activate(page, "Archivar transportista")
  await waitForText(page, "Ninguno coincide con la búsqueda.")
  await fill(page, "Buscar transportista", "")
  await seesIn("tbody td:first-child", ["Rápido Sur"])
  await activate(page, "Archivar transportista")
  await waitForText(page, "No se puede archivar: el transportista tiene deudas pendientes.")
})
