/*
 * Works a delivery through three windows, the dashboard, the till and the entry form that a sale
 * leads to, and compares what they show with the stored rows. The first test leaves an active
 * company that the second one picks, and the second leaves the paid delivery that the third one
 * voids. The till's page is kept in a shared variable from the second test on, so that its cash
 * can be watched while other windows act. The register goes from 21.500 to 16.500 and back.
 */
import type { Page } from "puppeteer-core"
import { afterEach, beforeAll, expect, test } from "vitest"
import { getDataSource } from "../../../main/database/data-source.ts"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import {
  activate,
  choose,
  dialogCloses,
  dismissMessageBox,
  fill,
  tabTo,
  waitForText,
} from "../../support/drivers/keyboard.ts"
import { addCustomer, addProduct } from "../../support/fixtures/shop.ts"

// One delivery, from the courier's card to its void: each test goes on from the one before.

useTestDatabase()
const COFFEE = "7701001000028"

beforeAll(async () => {
  // The price is also what the register holds after the one sale, and the customer's address below
  // is expected again on the delivery.
  await addProduct({ name: "Café molido", bar_code: COFFEE, stock: 9, show_in_pos: true }, 21_500)
  await addCustomer({ name: "Rosalba Pineda", address: "Calle 45 # 12-30, apto 502" })
})

const shop = useApplication()
/**
 * Filled by the second test, so the third can't run without it, and neither can tillShowsCash.
 */
let till: Page

// The audit follows each test, so that a wrong entry is found with the step that made it.
afterEach(async () => expect(await auditBooks()).toEqual({}))

/**
 * In the order of creation, so that whole lists can be compared.
 */
const stored = (table: "delivery_companies" | "deliveries") =>
  getDataSource().selectFrom(table).selectAll().orderBy("id").execute()

/**
 * Looks at the page that is already open, without a reload: the till has to hear of the change.
 */
const tillShowsCash = (amount: string) => cashierAt(till).seesIn(".cash .money", [amount])

/** Says yes to the question, and tells it with the notice that follows. */
async function agree(page: Page) {
  const question = await dismissMessageBox(page)
  // The question may still be closing. Without the wait for the notice's own title, the second
  // call could take the question for it.
  await page.waitForSelector(`::-p-aria(Listo[role="alertdialog"])`)
  return [question, await dismissMessageBox(page)]
}

test("companies are created, edited, archived and restored", async () => {
  const page = await shop.goTo("/dashboard/deliveries")
  const owner = cashierAt(page)
  await activate(page, "Crear primera empresa")
  await owner.isAt("Nombre")
  await owner.press("Enter")
  await owner.seesIn(".field .error", ["Escribe el nombre de la empresa."])
  // The spaces around the name are cut off, and an address of spaces alone is stored as null.
  await fill(page, "Nombre", "  Motos del Norte ")
  await fill(page, "Dirección", "  ")
  // The new field has the focus, so the number is typed without looking for it. The blank one in
  // the middle is dropped when the form is saved.
  for (const phone of [" 310 555 0172", " ", "601 555 0100"]) {
    await activate(page, "Añadir teléfono")
    await owner.type(phone)
  }
  // Three fields are the limit, even with one of them blank. The selector accepts both ways to
  // disable a button, as one that is disabled by aria alone keeps the focus.
  await owner.seesIn(".dialog button:is(:disabled, [aria-disabled=true])", ["Añadir teléfono"])
  expect(await findBarriers(page, "delivery-company-form")).toEqual([])
  await owner.press("Enter")
  await dialogCloses(page)
  // The numbers are stored as JSON text, in the order in which they were typed.
  expect(await stored("delivery_companies")).toMatchObject([
    { name: "Motos del Norte", address: null, phones: '["310 555 0172","601 555 0100"]' },
  ])

  await activate(page, "Editar")
  await owner.isAt("Nombre")
  await fill(page, "Dirección", "Carrera 7 # 80-15")
  // Takes away the first number, so the second moves up and its field, now "Teléfono 1", gets the
  // focus.
  await activate(page, "Eliminar teléfono")
  await owner.isAt("Teléfono 1")
  await activate(page, "Guardar cambios")
  await dialogCloses(page)
  await owner.seesIn(".couriers li", ["Motos del Norte Carrera 7 # 80-15 601 555 0100 Editar Archivar"])

  await activate(page, "Archivar")
  expect(await agree(page)).toEqual([
    expect.stringContaining("Archivar empresa: Al archivar la empresa dejará de aparecer"),
    "Listo: Empresa archivada.",
  ])
  // The one company there was is archived, so the list greets the owner as if it were empty.
  await waitForText(page, "Aún no tienes empresas domiciliarias")
  await activate(page, "Nueva empresa")
  await owner.isAt("Nombre")
  // The line break is the Enter that sends the form.
  await owner.type("Yerson (moto)\n")
  await dialogCloses(page)
  await tabTo(page, "Ver archivadas")
  await owner.press("Space")
  await waitForText(page, "Archivada")
  expect(await findBarriers(page, "delivery-companies")).toEqual([])
  await activate(page, "Desarchivar")
  // Restoring asks no question, so there is just the notice to dismiss.
  expect(await dismissMessageBox(page)).toBe("Listo: Empresa desarchivada.")

  // Capitals don't matter, and the other company, which is active too, is filtered out.
  await fill(page, "Buscar por nombre", "NORTE")
  await owner.seesIn(".couriers h3", ["Motos del Norte"])
})

test("a sale's delivery is paid from the register, once, and shows in the history that is open beside it", async () => {
  // The history stays open and empty behind the till. It isn't reloaded before the row is looked
  // for at the end.
  const dashboard = await shop.goTo("/dashboard/deliveries?tab=history")
  await waitForText(dashboard, "Aún no se han registrado domicilios.")
  await shop.ask("pos:open-window", {})
  till = await shop.window("/pos")
  const cashier = cashierAt(till)
  await till.waitForSelector(".product-card")
  await till.waitForSelector(".who")
  await cashier.isReady()
  await cashier.scan(COFFEE)
  await cashier.hasInCart("1 Café molido $ 21.500")
  await cashier.chooseCustomer("rosalba")
  await cashier.goToCheckout()
  // The exact price, followed by Enter.
  await cashier.type("21500\n")
  await cashier.sees("Ingresar información de domicilio")
  await cashier.choose("Tab")

  const page = await shop.window("/delivery-entry")
  const clerk = cashierAt(page)
  await tillShowsCash("$ 21.500")
  const sale = await getDataSource().selectFrom("sale_invoices").selectAll().executeTakeFirstOrThrow()
  await clerk.sees(`Factura ${sale.sale_number}`)
  await clerk.isAt("Empresa")
  // The search copes with a leading space and small letters.
  await choose(page, "Empresa", " norte")
  // More than the 21.500 in the register, so paying from it must be refused.
  await fill(page, "Monto del domicilio", "30.000")
  expect(await page.$eval("input:focus", ({ value }) => value)).toBe("$ 30 000")
  // Goes on from the amount to the ways to pay, moves to the next one and sends the form. The
  // refusal shows that the register was chosen.
  await clerk.press("Tab", "ArrowRight", "Enter")
  await clerk.seesIn(".notice", ["Saldo insuficiente en la caja."])
  expect(await findBarriers(page, "delivery-entry")).toEqual([])

  await fill(page, "Monto del domicilio", "5.000")
  // Two submissions in the same turn, before the page can draw anything, as from a hurried double
  // press. A single row may come of them.
  await page.$eval("form", (form) => [form.requestSubmit(), form.requestSubmit()])
  expect(await dismissMessageBox(page)).toBe("Listo: Domicilio registrado correctamente.")
  await expect.poll(() => shop.routes().join()).not.toContain("/delivery-entry")
  // Recipient and address were not typed here: they come from the customer of the sale.
  expect(await stored("deliveries")).toMatchObject([
    {
      ...{ invoice_id: sale.id, amount: 5000, payment_method: "cash_register", notes: null },
      ...{ recipient_name: "Rosalba Pineda", destination_address: "Calle 45 # 12-30, apto 502" },
    },
  ])
  // 21.500 - 5.000 = 16.500.
  await tillShowsCash("$ 16.500")
  await cashierAt(dashboard).seesIn("tbody tr", [
    expect.stringContaining(`apto 502 ${sale.sale_number} Pagado de caja $ 5.000 Anular`),
  ])
})

test("its void gives the money back to the till, and stays in the history", async () => {
  const page = await shop.window("/dashboard")
  // The dashboard was left behind the windows that were opened after it.
  await page.bringToFront()
  await activate(page, "Anular")
  expect(await agree(page)).toEqual([
    expect.stringContaining("Anular domicilio: Este domicilio se pagó de la caja."),
    "Listo: Domicilio anulado.",
  ])
  // The amount is still told, but a dash stands where "Anular" was, so the row offers no second
  // void.
  await cashierAt(page).seesIn("tbody tr", [expect.stringMatching(/Motos del Norte Anulado .* \$ 5\.000 —$/)])
  // 16.500 + 5.000 = 21.500, as before the delivery.
  await tillShowsCash("$ 21.500")
  expect(await findBarriers(page, "delivery-history")).toEqual([])
})
