import { expect, test } from "vitest"
import type { SupplierView } from "../../../common/purchasing/suppliers.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { cashierAt } from "../../../tests/support/drivers/cashier.ts"
import {
  activate,
  dialogCloses,
  fill,
  textOf,
  tryAgain,
  waitForText,
} from "../../../tests/support/drivers/keyboard.ts"
import { openScreen } from "../../../tests/support/drivers/screen.ts"
import { line } from "../../../tests/support/fixtures/purchases.ts"
import { addProduct } from "../../../tests/support/fixtures/shop.ts"
import { callerAt } from "../../../tests/support/stand-ins/cloud/caller.ts"
import { startCloud } from "../../../tests/support/stand-ins/cloud/cloud.ts"

useTestDatabase()
const cloud = await startCloud()
const owner = callerAt(cloud, "owner")
/**
 * Asks the cloud itself as the owner, so an expectation on it does not depend on what the page
 * shows.
 */
const stored = () => owner<SupplierView[]>("GET /suppliers")

const ACCOUNT = {
  entity_name: "Bancolombia",
  account_type: "Ahorros",
  account_number: "0012",
  document_type: "CC",
  document_number: "79",
  agreement_number: null,
}

test("a supplier is created with its accounts; what is missing is shown on whichever tab it is", async () => {
  await using screen = await openScreen("/dashboard/suppliers", { cloud })
  const { page } = screen
  const { seesIn, press } = cashierAt(page)
  await waitForText(page, "Aún no tienes proveedores")
  await activate(page, "Nuevo proveedor")
  // The blanks around the name are there to be trimmed; the expectation below wants "Lácteos".
  await fill(page, "Razón social", " Lácteos ")
  await fill(page, "Teléfono", "0300")
  // Puts the keyboard on the tab strip, so that the arrow key can move to the accounts.
  await activate(page, "Datos generales")
  await press("ArrowRight")
  // What was written stands on the other tab, and two clicks that miss the dialog leave it there.
  for (const y of [300, 400]) await page.mouse.click(5, y)
  await activate(page, "Añadir cuenta")
  await fill(page, "Nombre de la entidad", "Bancolombia")
  await fill(page, "Tipo de cuenta", "Ahorros")
  await fill(page, "Número de cuenta", "0012")
  // Back to the general tab before sending, so that the faulty account is out of sight and the
  // form itself has to bring it up.
  await activate(page, "Cuentas de pago")
  await press("ArrowLeft")
  await activate(page, "Crear")
  // One message and no more: the document number is the single required text left empty.
  await seesIn(".dialog .field .error", ["Requerido"])
  // A form that fails its check must not have sent anything.
  expect(await stored()).toEqual([])

  await fill(page, "Número de documento", "79")
  await press("Enter")
  await dialogCloses(page)
  await seesIn("tbody td:first-child", ["L Lácteos Sin NIT registrado"])
  // The phone keeps its leading zero because it is handled as text, and the email that was left
  // empty is stored as null.
  expect(await stored()).toMatchObject([
    { legal_name: "Lácteos", phone: "0300", email: null, payment_accounts: [ACCOUNT] },
  ])
})

test("a search narrows the list, and no figure of the business", async () => {
  const [dairy] = await stored()
  // This purchase of 5000 leaves the debt that the summary here and the archive question further
  // down expect.
  await owner("POST /purchases", { supplier_id: dairy!.id, lines: [line(await addProduct(), 1, 5000)] })
  await owner("POST /suppliers", { legal_name: "Aseo Total" })
  await using screen = await openScreen("/dashboard/suppliers", { cloud })
  const { seesIn } = cashierAt(screen.page)
  await fill(screen.page, "Buscar proveedor", "aseo")
  await seesIn("tbody td:first-child", ["AT Aseo Total Sin NIT registrado"])
  // The list is down to one row, yet the figures still speak of two suppliers and the whole debt.
  await seesIn(".stats dd", ["2 activos", "2 0 el mes pasado", "$ 5.000 con 1 proveedor", "$ 0"])
})

test("an open edit keeps what was typed while the list is read again, and says when its supplier is gone", async () => {
  const { id } = await owner<SupplierView>("POST /suppliers", { legal_name: "Granos", broker: "Ana" })
  await using screen = await openScreen("/dashboard/suppliers", {
    cloud,
    channels: { "dialog:confirm": () => true },
  })
  const { page } = screen
  const { seesIn, press } = cashierAt(page)
  // The blank and the capitals check that the search ignores both.
  await fill(page, "Buscar proveedor", " GRANOS")
  await seesIn("tbody td:nth-child(2)", ["Ana"])
  await activate(page, "Acciones de Granos")
  // Enter takes the first entry of the menu, "Editar".
  await press("Enter")
  await fill(page, "Asesor / Contacto", "Luz")
  // Changes the same supplier from elsewhere while the dialog holds "Luz" unsaved.
  await owner(`PUT /suppliers/${id}`, { legal_name: "Granos", broker: "Eva" })
  // The message lists the query keys to read again; "Eva" in the table proves that the page did
  // so, and "Luz" after saving proves that the open form was not overwritten.
  await page.evaluate(() => new BroadcastChannel("changes").postMessage([["suppliers"], ["supplier"]]))
  await seesIn("tbody td:nth-child(2)", ["Eva"])
  await press("Enter")
  await dialogCloses(page)
  await seesIn("tbody td:nth-child(2)", ["Luz"])

  // No message follows this time, so the row of the archived supplier stays in the table and can
  // still be opened.
  await owner(`PUT /suppliers/${id}/archive`)
  await page.locator("tbody tr").click()
  await waitForText(page, "El proveedor no existe o no se pudo cargar.")
  await press("Escape")
  await dialogCloses(page)
  await activate(page, "Acciones de Granos")
  // One step down is "Archivar"; the confirm channel answers yes, and the cloud's refusal has to
  // reach the user.
  await press("ArrowDown", "Enter")
  await waitForText(page, "Proveedor no encontrado")
})

test("a question tells what an archived supplier is still owed; only who may buy is offered it", async () => {
  const roles = await owner<{ id: number; name: string }[]>("GET /roles")
  const role = roles.find(({ name }) => name === "Vendedor")!
  // Leaves the role without the right to purchases, on which the "Comprar" button depends.
  await owner(`PUT /roles/${role.id}`, { name: "Vendedor", permissions: ["canAccessSuppliers"] })
  await using screen = await openScreen("/dashboard/suppliers", {
    cloud,
    as: "vendedor",
    channels: { "dialog:confirm": () => false },
  })
  const { page } = screen
  for (const name of ["Lácteos", "Aseo Total"]) {
    await activate(page, `Acciones de ${name}`)
    await page.keyboard.press("ArrowDown")
    await page.keyboard.press("Enter")
  }
  const questions = () =>
    screen.asked.filter(({ what }) => what === "dialog:confirm").map(({ values }) => values[0])
  // The amount is written with a no-break space after the sign, so a plain blank would not match.
  // Aseo Total has no debt, and its question must leave that sentence out.
  await expect
    .poll(questions)
    .toEqual([expect.stringContaining("Le debes $\u00a05.000"), expect.not.stringContaining("Le debes")])
  expect(await textOf(page)).not.toContain("Comprar")
})

test("suppliers that could not be read are not said to be none, nor their debt to be zero", async () => {
  // Both reads fail from the start, and the mends come in the same order: the list first, then the
  // figures.
  const mends = (["GET /suppliers", "GET /suppliers/analytics"] as const).map((read) =>
    cloud.refuse(read, 500),
  )
  await using screen = await openScreen("/dashboard/suppliers", { cloud })
  const { page } = screen
  await waitForText(page, "No se pudo cargar la lista de proveedores.")
  expect(await textOf(page)).not.toMatch(/Aún no tienes|Deuda acumulada/)
  await tryAgain(page, mends[0]!)
  await waitForText(page, "Lácteos")
  // The summary is drawn inside the part that waits for the list, so its own failure shows up
  // after the list has been mended.
  await waitForText(page, "No se pudo cargar el resumen.")
  await tryAgain(page, mends[1]!)
  await waitForText(page, "0 el mes pasado")
})
