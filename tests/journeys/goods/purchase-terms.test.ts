import { beforeAll, expect, test } from "vitest"
import { businessToday } from "../../../common/business-day.ts"
import { dueKeyFromInstant, dueKeyInDays, formatDueLong } from "../../../common/purchasing/payment-due.ts"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import { activate, dialogCloses, fill, tabTo, textOf } from "../../support/drivers/keyboard.ts"
import { openScreen, Refusal } from "../../support/drivers/screen.ts"
import { purchaseView } from "../../support/fixtures/purchase-views.ts"
import { addProduct } from "../../support/fixtures/shop.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"
import { startCloud } from "../../support/stand-ins/cloud/cloud.ts"

// By when a purchase is to be paid, and who brings it for how much.

useTestDatabase()
const cloud = await startCloud()
const shop = useApplication({ cloud })
const owner = callerAt(cloud, "owner")

let supplierId: number
beforeAll(async () => {
  await addProduct({ name: "Arroz", is_purchasable: true })
  supplierId = (await owner<{ id: number }>("POST /suppliers", { legal_name: "Molinos del Valle" })).id
  for (const name of ["Rápido Sur", "Acarreos Wilson"])
    await owner("POST /carriers", { name, phone: "310 555" })
})

const stored = async () => {
  const [{ id }] = (await owner<[PurchaseView]>("GET /purchases?showAll=true"))!
  return owner<PurchaseView>(`GET /purchases/${id}`)
}

const dueDay = async () => dueKeyFromInstant((await stored()).payment_due_at)

test("a purchase is entered with a term, which its viewer then changes and removes", async () => {
  await shop.ask("purchase:open-window", { supplierId })
  const page = await shop.window(`/purchase?supplierId=${supplierId}`)
  const clerk = cashierAt(page)
  await clerk.isReady()
  await clerk.sees("Arroz")
  await clerk.pick("arroz")
  await clerk.isAt("Cantidad")
  await clerk.type("2")
  await clerk.press("Tab")
  await clerk.type("50.000")
  await clerk.press("Enter")
  await clerk.isReady()

  await clerk.press("F4")
  await clerk.isAt("Confirmar y guardar")
  await tabTo(page, "Sin plazo")
  await clerk.press("ArrowRight", "ArrowRight")
  await clerk.sees("Vence en 8 días")
  expect(await findBarriers(page, "purchase-confirmation")).toEqual([])
  await activate(page, "Confirmar y guardar")
  await clerk.sees("Cambiar")
  expect(await dueDay()).toBe(dueKeyInDays(8))

  const accept = cloud.refuse("PATCH /purchases/:id/payment-due", 422, { error: "Periodo cerrado" })
  await activate(page, "Cambiar plazo de pago")
  await clerk.isAt("8 días")
  await clerk.press("ArrowLeft", "ArrowLeft", "ArrowLeft")
  await clerk.isAt(businessToday())
  await clerk.press("ArrowDown", "ArrowRight", "ArrowRight")
  await clerk.isAt(dueKeyInDays(9))
  await clerk.press("Enter")
  await clerk.sees("Vence en 9 días")
  await activate(page, "Guardar plazo")
  await clerk.sees("Periodo cerrado")
  expect(await dueDay()).toBe(dueKeyInDays(8))
  accept()
  await activate(page, "Guardar plazo")
  await expect.poll(() => textOf(page)).not.toContain("Guardar plazo")
  await clerk.sees(formatDueLong(dueKeyInDays(9)).slice(1))
  await expect.poll(dueDay).toBe(dueKeyInDays(9))

  await activate(page, "Cambiar plazo de pago")
  await clerk.isAt("Elegir fecha")
  await clerk.press("ArrowRight")
  await clerk.sees("queda abierta sin fecha límite")
  await activate(page, "Guardar plazo")
  await clerk.sees("Sin fecha límite")
  await expect.poll(dueDay).toBeNull()
})

test("a stored purchase gets a carrier, whom a payment then binds to it", async () => {
  const { id } = await stored()
  await shop.ask("purchase-ticket:open-window", { purchaseId: id, autoOpenPayment: false })
  const page = await shop.window("/purchase-ticket-window")
  const clerk = cashierAt(page)
  await activate(page, "Transporte")
  await activate(page, "Asignar transportista")
  await clerk.sees("Selecciona un transportista para asignar costo.")
  await activate(page, "Selecciona transportista")
  await clerk.isAt("Buscar transportistas")
  await clerk.type("RÁPIDO")
  await clerk.seesIn(".picker-row strong", ["Rápido Sur"])
  await clerk.press("Enter")
  await fill(page, "Costo del flete", "80.000")
  await fill(page, "Total kilos", "120,5")
  await clerk.press("Enter")
  await dialogCloses(page)
  await clerk.sees("120,5 kg")
  expect(await stored()).toMatchObject({
    ...{ carrier: { name: "Rápido Sur" }, transport_cost: 80_000, total_kilos: 120.5, total: 100_000 },
  })

  const { carrier_credit } = await stored()
  const wallet = await owner<{ id: number }>("POST /wallets", {
    name: "Caja fuerte",
    initial_balance: 90_000,
  })
  await owner("POST /carrier-payments", {
    ...{
      carrier_credit_id: carrier_credit!.id,
      amount: 30_000,
      payment_method: "WALLET",
      wallet_id: wallet.id,
    },
  })
  await activate(page, "Editar transportista")
  await clerk.sees("Este flete ya tiene abonos por $ 30.000.")
  await fill(page, "Costo del flete", "29.999")
  await clerk.sees("El costo no puede ser inferior a lo abonado ($ 30.000).")
  await clerk.press("Enter")
  expect(await stored()).toMatchObject({ transport_cost: 80_000 })
  await fill(page, "Costo del flete", "30.000")
  await clerk.press("Enter")
  await dialogCloses(page)
  await clerk.sees("Pagado")
  expect((await stored()).carrier_credit).toMatchObject({ balance: 0, status: "PAID" })
})

const SUPPLIERS = ["Molinos del Valle", "Granos del Norte", "Aseo Total"].map((legal_name, index) => ({
  ...{
    id: index + 1,
    legal_name,
    broker: index ? "Óscar Peña" : null,
    phone: null,
    doc_number: `900.${index}`,
  },
  ...{ accumulated_debt: 0, credit_balance: 0 },
}))

test("the supplier is picked by keyboard, and a list that cannot be read is no empty one", async () => {
  await using screen = await openScreen("/purchase", {
    answers: {
      "GET /suppliers": () => {
        throw new Refusal(500, { error: "Base de datos ocupada" })
      },
      "GET /purchases": [],
      "GET /carriers": [],
      "GET /inventory": [],
    },
  })
  const { page, answers } = screen
  const clerk = cashierAt(page)
  const marked = (name: string) => clerk.seesIn('.picker-row[aria-selected="true"] strong', [name])
  await clerk.sees("No se pudo cargar la lista de proveedores. Base de datos ocupada")
  expect(await textOf(page)).not.toContain("Sin proveedores")
  answers["GET /suppliers"] = SUPPLIERS
  await activate(page, "Reintentar")
  await marked("Molinos del Valle")

  await tabTo(page, "Buscar proveedores")
  await clerk.press("Escape", "ArrowUp")
  await marked("Molinos del Valle")
  await clerk.press("ArrowDown", "ArrowDown", "ArrowDown")
  await marked("Aseo Total")
  await clerk.type("óscar")
  await marked("Granos del Norte")
  await clerk.type("x")
  await clerk.sees("No se encontraron proveedores")
  await clerk.press("Enter", "Backspace", "Enter")
  await dialogCloses(page)
  await clerk.seesIn(".purchase-nav .supplier strong", ["Granos del Norte"])
})

test("without the cloud service there is no payment term to choose", async () => {
  const purchase = purchaseView({ payment_due_at: `${businessToday()}T23:59:00-05:00` })
  await using screen = await openScreen("/purchase-ticket-window?purchaseId=9", {
    answers: { "GET /purchases/9": purchase, "GET /company": null },
  })
  await cashierAt(screen.page).sees("Transporte")
  expect(await textOf(screen.page)).not.toContain("Plazo de pago")
})
