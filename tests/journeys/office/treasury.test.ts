import type { Page } from "puppeteer-core"
import { afterEach, expect, test } from "vitest"
import type { EmployeeRecord } from "../../../common/access/staff.ts"
import { businessToday } from "../../../common/business-day.ts"
import { getDataSource } from "../../../main/database/data-source.ts"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import {
  activate,
  dialogCloses,
  dismissMessageBox,
  fill,
  fillDay,
  pick,
  pressEnter,
  tabTo,
  waitForText,
} from "../../support/drivers/keyboard.ts"
import { balanceOf } from "../../support/fixtures/money.ts"
import { addProduct, cart, item } from "../../support/fixtures/shop.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"

// One morning of an owner: each test goes on from the one before.

useTestDatabase()
const shop = useApplication()
const till = useApplication({ server: shop, as: "cajero" })

afterEach(async () => expect(await auditBooks()).toEqual({}))

const bank = () => getDataSource().selectFrom("banks").selectAll().orderBy("id").executeTakeFirstOrThrow()

/** On another machine, of which this one's windows hear nothing. */
async function cashierCollects(amount: number, method: "CASH" | "TRANSFER") {
  const { invoice_id } = await till.ask("order:create", cart([item(await addProduct(), 1, amount, 100)]))
  const bank_id = method === "TRANSFER" ? (await bank()).id : null
  const payments = [{ payment_method: method, amount_paid: amount, change_amount: 0, bank_id }]
  expect(
    await till.ask("payment:process", { invoice_id: invoice_id!, amount_due: amount, payments }),
  ).toMatchObject({
    success: true,
  })
}

const sees = (page: Page, selector: string, texts: string[]) => cashierAt(page).seesIn(selector, texts)
const seesBalance = (page: Page, balance: string) => sees(page, ".account-hero .lead-figure dd", [balance])
const seesPeriod = (page: Page, ...totals: string[]) =>
  sees(page, '[aria-label="Totales del periodo"] dd', totals)
const seesAmounts = (page: Page, ...amounts: string[]) => sees(page, ".movements .figure b", amounts)

test("the first bank and wallet are created, a refusal stays in its dialog, and an edit keeps the balance", async () => {
  const page = await shop.goTo("/dashboard/banks")
  await waitForText(page, "No hay cuentas registradas")
  expect(await findBarriers(page, "banks-empty")).toEqual([])
  await activate(page, "Registrar primera cuenta")
  await activate(page, "Registrar cuenta")
  await sees(page, ".field .error", [
    "Escribe el nombre de la entidad bancaria.",
    "Escribe el número de la cuenta.",
  ])
  await fill(page, "Entidad bancaria", "Bancolombia")
  await fill(page, "Número de cuenta", "0012345678")
  await tabTo(page, "Saldo inicial")
  await page.keyboard.type("350.000")
  expect(await findBarriers(page, "bank-form")).toEqual([])
  await page.keyboard.press("Enter")
  await dialogCloses(page)
  await seesBalance(page, "$ 350.000")
  await seesPeriod(page, "$ 350.000", "—")

  await activate(page, "Nueva")
  await fill(page, "Entidad bancaria", "Bancolombia")
  await fill(page, "Número de cuenta", "0012345678")
  await page.keyboard.press("Enter")
  await sees(page, ".dialog .notice", ["Ya existe una cuenta bancaria con el mismo nombre y número"])
  await page.keyboard.press("Escape")
  await dialogCloses(page)

  await activate(page, "Editar")
  await tabTo(page, "Cuenta de ahorros")
  await page.keyboard.press("ArrowRight")
  await page.click("text/Habilitar como método")
  await activate(page, "Guardar cambios")
  await dialogCloses(page)
  await waitForText(page, "POS activoCorriente · 0012345678")
  expect(await bank()).toMatchObject({ balance: 350_000, account_type: "checking", available_in_pos: true })

  await shop.goTo("/dashboard/wallets")
  await activate(page, "Registrar primera billetera")
  await fill(page, "Nombre de la billetera", "Caja Mayor")
  await tabTo(page, "Saldo inicial")
  await page.keyboard.type("500000.50")
  await page.keyboard.press("Enter")
  await dialogCloses(page)
  await seesBalance(page, "$ 500.000,5")
})

test("a transfer leaves one account and enters the other, once on each page and in every window", async () => {
  await shop.ask("pos:open-window", {})
  const otherWindow = await shop.window("/pos")
  await otherWindow.evaluate(() => window.location.assign("#/dashboard/banks"))
  await seesBalance(otherWindow, "$ 350.000")

  const page = await shop.window("/dashboard/wallets")
  await activate(page, "Mover saldo")
  const seesMissing = (text: string) => sees(page, ".dialog-foot small", [text])
  await seesMissing("Elige el destino")
  await pick(page, "Destino", "Bancolombia")
  await seesMissing("Escribe el monto")
  await fill(page, "Monto a Transferir", "500001")
  expect(await page.$eval("input:focus", ({ value }) => value)).toBe("$ 500 001")
  await sees(page, ".field .error", ["Saldo insuficiente. Disponible: $ 500.000,5"])
  await page.keyboard.press("Enter")
  await fill(page, "Monto a Transferir", "")
  await page.keyboard.type("7000.50")
  await sees(page, ".info-row b", ["$ 493.000", "$ 357.000,5"])
  await activate(page, "Cancelar")
  await dialogCloses(page)

  await activate(page, "Mover saldo")
  await pick(page, "Destino", "Bancolombia")
  await tabTo(page, "Monto a Transferir")
  await page.keyboard.type("100.000")
  await sees(page, ".info-row", [
    "Nuevo saldo en Caja Mayor $ 400.000,5",
    "Nuevo saldo en Bancolombia $ 450.000",
  ])
  expect(await findBarriers(page, "transfer")).toEqual([])
  await page.keyboard.press("Enter")
  expect(await dismissMessageBox(page)).toBe(
    "Traslado Exitoso: Traslado de 100000.00 a Bancolombia completado exitosamente",
  )
  await dialogCloses(page)
  await seesAmounts(page, "-$ 100.000", "+$ 500.000,5")
  await seesPeriod(page, "$ 500.000,5", "$ 100.000")

  await seesBalance(otherWindow, "$ 450.000")
  await seesAmounts(otherWindow, "+$ 100.000", "+$ 350.000")
  await seesPeriod(otherWindow, "$ 450.000", "—")
  await otherWindow.close()
})

test("a correction starts from the balance of this moment, and asks again when more was collected meanwhile", async () => {
  const page = await shop.goTo("/dashboard/banks")
  await seesAmounts(page, "+$ 100.000", "+$ 350.000")
  await cashierCollects(20_000, "TRANSFER")

  await activate(page, "Corregir caja")
  await sees(page, ".adjustment > :is(p, .pill)", ["Saldo actual $ 470.000", "Sin cambios en el saldo"])
  await seesBalance(page, "$ 470.000")
  await page.keyboard.type("400.000")
  await sees(page, ".adjustment .pill", ["Egreso de −$ 70.000"])
  await fill(page, "Motivo del ajuste", "   ")
  await sees(page, ".dialog [type=submit]:disabled", ["Registrar egreso"])
  await fill(page, "Motivo del ajuste", " comisiones ")
  expect(await findBarriers(page, "adjustment")).toEqual([])
  await cashierCollects(5000, "TRANSFER")
  await page.keyboard.down("Control")
  await page.keyboard.press("Enter")
  await page.keyboard.up("Control")
  const question = await page.waitForSelector('::-p-aria([role="alertdialog"])')
  expect(await question!.evaluate((box) => box.textContent)).toMatch(
    /el saldo de Bancolombia de \$\s475\.000 a \$\s400\.000\. ¿Continuar\?/,
  )
  await page.keyboard.press("Escape")
  await sees(page, ".adjustment .pill", ["Egreso de −$ 75.000"])
  await fill(page, "Saldo final deseado", "405000")
  await pressEnter(page)
  expect(await dismissMessageBox(page)).toBe("Corrección aplicada: Ajuste registrado correctamente.")
  await dialogCloses(page)
  await seesBalance(page, "$ 405.000")
  await waitForText(page, "Corrección de caja: comisiones")
})

test("movements are filtered by concept and by period, the totals of the period staying whole", async () => {
  const page = await shop.window("/dashboard/banks")
  await activate(page, "Tipo")
  for (const concept of ["Ajuste", "Cobro de venta"]) {
    await tabTo(page, concept)
    await page.keyboard.press("Space")
  }
  await sees(page, '[aria-label="Totales por tipo"] > div', [
    "Ajuste · 1 -$ 70.000",
    "Cobro de venta · 2 +$ 25.000",
  ])
  await seesAmounts(page, "-$ 70.000", "+$ 5.000", "+$ 20.000")
  await seesPeriod(page, "$ 475.000", "$ 70.000")
  expect(await findBarriers(page, "bank")).toEqual([])
  await page.keyboard.press("Escape")

  await activate(page, "Ayer")
  await waitForText(page, "No hay movimientos de los tipos seleccionados en este periodo")
  await seesPeriod(page, "—", "—")

  // The days in the wrong order: from today back to the first of January of 2020.
  await activate(page, "Personalizado")
  await fillDay(page, "Hasta", "2020-01-01")
  expect(await findBarriers(page, "custom-period")).toEqual([])
  await page.keyboard.press("Enter")
  await seesAmounts(page, "-$ 70.000", "+$ 5.000", "+$ 20.000")
  await waitForText(page, `Mostrando 1 ene 2020 – ${Number(businessToday().slice(8))} `)
})

test("the summary adds up every box, counts the transfer in neither direction and remembers what is left out", async () => {
  await cashierCollects(30_000, "CASH")
  const page = await shop.goTo("/dashboard/treasury/summary")
  await sees(page, ".kind-card b", ["$ 30.000", "$ 405.000", "$ 400.000,5"])
  await sees(page, ".accounts-breakdown footer", ["Total en el negocio $ 835.000,5"])
  await seesAmounts(page, "-$ 70.000", "+$ 5.000", "+$ 20.000", "$ 100.000", "+$ 500.000,5", "+$ 350.000")
  await seesPeriod(page, "$ 875.000,5", "$ 70.000")
  await waitForText(page, "Caja Mayor ⇄ Bancolombia")
  expect(await findBarriers(page, "summary")).toEqual([])

  await page.click('[title^="Billeteras suma al total"]')
  await page.reload()
  await waitForText(page, "Sin billeteras · toca una tarjeta para incluirla de nuevo")
  await sees(page, ".accounts-breakdown footer b", ["$ 435.000"])
  expect(await findBarriers(page, "summary-partial")).toEqual([])
})

test("a client till hears nothing from its server, and its cash follows what its other window spends", async () => {
  await getDataSource().updateTable("employees").set({ can_view_cash: true }).execute()
  const selling = await till.window("/pos")
  await selling.reload()
  const cashier = cashierAt(selling)
  await cashier.sees("$ 30.000")

  const page = await till.goTo("/dashboard/expenses")
  await activate(page, "Nuevo gasto")
  await pick(page, "Medio de pago", "Caja de")
  await fill(page, "Descripción del gasto", "Bolsas")
  await fill(page, "Monto del gasto", "4000")
  await page.keyboard.press("Enter")
  await cashier.sees("$ 26.000")
})

test("a cashier closes the drawer by four fields, which begin anew each time and keep what is typed until then", async () => {
  const owner = callerAt(shop, "owner")
  const staff = await owner<EmployeeRecord[]>("GET /employees")
  const { id } = staff.find(({ username }) => username === "cajero")!
  await owner(`PUT /employees/${id}/cash-register/base`, { base_amount: 20_000 })
  const wallet = (await owner<{ id: number }[]>("GET /wallets"))[0]!.id

  const page = await till.window("/pos")
  const { press, seesIn } = cashierAt(page)
  const open = () => page.locator("text/Cierre de Caja").click()
  /** Whether the drawer is counted, where its cash goes, and the amount that belongs to that. */
  const holds = (...values: unknown[]) =>
    expect
      .poll(() =>
        page.$$eval(".dialog form :is(input, [role=combobox])", (fields) =>
          fields.map((field) =>
            field instanceof HTMLInputElement
              ? field.type === "checkbox"
                ? field.checked
                : field.value
              : field.textContent,
          ),
        ),
      )
      .toEqual(values)
  const count = async () => {
    await tabTo(page, "Conciliar caja")
    await press("Space")
  }
  const cannotConfirm = () => seesIn(".dialog [type=submit]:disabled", ["Confirmar cierre"])

  await open()
  await seesIn(".dialog dl > div", [
    "Total en caja $ 26.000 Lo que dice el sistema",
    "Base $ 20.000 Fondo fijo (informativo)",
    "Venta en efectivo $ 6.000 Total menos base",
  ])
  await holds(false, "Selecciona un destino", "$ 6 000")
  await activate(page, "Confirmar cierre")
  await seesIn(".dialog .error", ["Selecciona un destino para la transferencia"])
  await pick(page, "Destino de la transferencia", "Caja Mayor")
  await fill(page, "Monto a mover", "26000,01")
  await seesIn(".dialog .error", ["No puedes mover más del saldo del sistema."])
  await cannotConfirm()

  await count()
  await holds(true, "Caja Mayor", "$ 26 000")
  await fill(page, "Efectivo real contado", "19999")
  await seesIn(".dialog .notice", [
    "El efectivo contado ($ 19.999) es menor que el fondo fijo ($ 20.000). No se puede cerrar la caja; reporta al administrador.",
    "Faltante de $ 6.001 El faltante se registrará como pérdida (no llega al destino).",
  ])
  await cannotConfirm()
  await count()
  await holds(false, "Caja Mayor", "$ 26 000,01")
  await count()
  await holds(true, "Caja Mayor", "$ 19 999")
  await press("Escape")
  await dialogCloses(page)

  await open()
  await holds(false, "Selecciona un destino", "$ 6 000")
  await pick(page, "Destino de la transferencia", "Caja Mayor")
  await count()
  await fill(page, "Efectivo real contado", "27000")
  await seesIn(".dialog section p", [
    "Mover a Caja Mayor $ 6.000",
    "Sobrante adicional a Caja Mayor $ 1.000",
    "Caja queda en fondo fijo $ 20.000",
  ])
  await press("Enter")
  const boxes = [await dismissMessageBox(page), await dismissMessageBox(page)]
  expect(boxes.map((text) => text.replace(/\s+/g, " "))).toEqual([
    "Confirmar cierre de caja: Vas a registrar el cierre con conciliación:; mover $ 7.000 a Caja Mayor; conciliar sobrante de $ 1.000; la caja quedará en $ 20.000 (fondo fijo). ¿Continuar?",
    "Cierre exitoso: Cierre de caja completado exitosamente Movido: $ 7.000 Saldo final: $ 20.000",
  ])
  await dialogCloses(page)
  expect(await owner(`GET /employees/${id}`)).toMatchObject({ cash_balance: 20_000 })
  expect(await balanceOf("wallets", wallet)).toBe(407_000.5)
})

test("a drawer that holds only its base tells how the base leaves it, too", async () => {
  const page = await till.window("/pos")
  const { press, sees } = cashierAt(page)
  await page.locator("text/Cierre de Caja").click()
  await sees("Para mover dinero, escribe el monto")
  await pick(page, "Destino de la transferencia", "Caja Mayor")
  await fill(page, "Monto a mover", "20000")
  await press("Enter")
  expect(await dismissMessageBox(page)).toContain("Confirmar cierre de caja")
  expect((await dismissMessageBox(page)).replace(/\s+/g, " ")).toContain("Movido: $ 20.000 Saldo final: $ 0")
  await dialogCloses(page)
})
