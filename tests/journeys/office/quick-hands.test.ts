/*
 * Sends bursts of keys to the application and checks that each one lands where the user meant it,
 * on choosing an account, typing dates and removing rows from lists. Records are prepared through
 * the owner's calls to the server, the windows are then driven by keyboard, and the outcome is
 * read from a message, the server or the name of the focused element. The cases share one
 * application and one database, whose books are audited after the last of them.
 */
import { afterAll, expect, test } from "vitest"
import type { PurchaseCreatePayload } from "../../../common/purchasing/purchase-requests.ts"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { useApplication } from "../../support/drivers/application.ts"
import {
  activate,
  dismissMessageBox,
  focusedName,
  hurry,
  pressEnter,
  tabTo,
  waitForText,
} from "../../support/drivers/keyboard.ts"
import { recordToasts } from "../../support/drivers/notices.ts"
import { line } from "../../support/fixtures/purchases.ts"
import { addCustomer, addProduct } from "../../support/fixtures/shop.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"

// Whoever knows the way doesn't wait for the screen: what the fingers did counts, and nothing else.

useTestDatabase()
const shop = useApplication()
const owner = callerAt(shop, "owner")
// An empty object means that the audit found nothing to report, over the purchase, the payment and
// the voided expense together.
afterAll(async () => expect(await auditBooks()).toEqual({}))

test("an account is chosen, an amount typed and a purchase paid without a pause", async () => {
  // Two wallets are added so that the arrow key has something to choose between.
  for (const name of ["Caja fuerte", "Caja menor"]) {
    await owner("POST /wallets", { name, initial_balance: 100_000 })
  }
  const { id: supplier_id } = await owner<{ id: number }>("POST /suppliers", { legal_name: "Granos del Sur" })
  const { id } = await owner<PurchaseView>("POST /purchases", {
    supplier_id,
    lines: [{ ...line(await addProduct(), 1, 50_000), name: "Café molido" }],
  } satisfies PurchaseCreatePayload)

  await shop.ask("purchase-ticket:open-window", { purchaseId: id, autoOpenPayment: true })
  const page = await shop.window(`/purchase-ticket-window?purchaseId=${id}&autoOpenPayment=1`)
  await waitForText(page, "Seleccionar medio de pago")
  await tabTo(page, "Pagar desde")
  // Enter opens the list, the arrow and Enter choose an account, Tab moves on to the amount, and
  // the spread string arrives as five single keys. If the list were slow to hand back the focus,
  // the first digits would be lost.
  await hurry(page, "Enter", "ArrowDown", "Enter", "Tab", ..."12000", "Enter")
  expect(await dismissMessageBox(page)).toMatch(/^Abono registrado: /)
  // 50.000 owed less 12.000 paid leaves 38.000; a lost digit, say 2000, would leave 48.000.
  expect(await owner<PurchaseView>(`GET /purchases/${id}`)).toMatchObject({
    credit: { balance: 38_000 },
  })
  await page.close()
})

test("the day of an invoice or a report is the one that is typed", async () => {
  await activate(await shop.window("/dashboard"), "Ingresar compra")
  const page = await shop.window("/purchase")
  // The rows have to be there before Enter can act on them.
  await page.waitForSelector(".picker-row")
  await hurry(page, "Enter")
  // The rest of the name is the chosen day, so just its fixed beginning is given.
  await tabTo(page, "Fecha ")
  // Eight digits are read as day, month and year: 01 12 2025 is the first of December, not the
  // twelfth of January.
  await hurry(page, "Enter", ..."01122025", "Enter")
  await expect.poll(() => focusedName(page)).toBe("Fecha 01 dic 2025")
  await page.close()

  const report = await shop.goTo("/dashboard/reports/daily-closure")
  await tabTo(report, "Seleccionar fecha")
  await hurry(report, "Enter", ..."01122025", "Enter")
  await expect.poll(() => focusedName(report)).toContain("01 de diciembre, 2025")
  // Recording starts before the refused date is typed, so a notice that vanishes quickly is still
  // caught.
  const toasts = await recordToasts(report)
  await hurry(report, "Enter", ..."01122999", "Enter")
  await expect.poll(toasts).toEqual(["La fecha no puede ser futura."])
  // Read after the notice has come, so the refusal is over: the year 2999 must not have replaced
  // the earlier day.
  expect(await focusedName(report)).toContain("01 de diciembre, 2025")
})

test("who archives a customer goes on with the next one", async () => {
  for (const name of ["Ana", "Berta", "Clara"]) await addCustomer({ name })
  const page = await shop.goTo("/dashboard/customers")
  await tabTo(page, "Acciones de Berta")
  await hurry(page, "Enter", "ArrowUp")
  // Going up from the freshly opened menu must already be on this entry, because the next Enter
  // triggers whatever has the focus.
  expect(await focusedName(page)).toBe("Archivar")
  await hurry(page, "Enter")
  // Tab counts from the focused button, so the dialog must have taken the focus first; otherwise
  // Tab and Enter would act on the page behind it.
  await page.waitForSelector("[role=alertdialog] button:focus")
  await hurry(page, "Tab", "Enter")
  // The focused row disappears, and the focus must pass to either neighbour instead of falling
  // back to the document.
  await expect.poll(() => focusedName(page)).toMatch(/^Acciones de (Ana|Clara)$/)
})

// Each row gives the list's address, the route that creates an entry with its extra fields, the
// button that removes it, and the notices expected after the confirmation, in order.
test.each([
  ["a category", "categories", "POST /categories", {}, "Archivar categoría", []],
  ["a courier", "deliveries", "POST /delivery-companies", { phones: ["300"] }, "Archivar", ["Listo"]],
  [
    "a fixed expense",
    "expenses?tab=fixed",
    "POST /fixed-expenses",
    { amount: 9, period_unit: "end_of_month", start_date: "2999-01-01" },
    "Archivar",
    ["Listo"],
  ],
  [
    "an expense",
    "expenses?tab=other",
    "POST /expenses",
    { amount: 9, source_type: "wallet", source_id: 1 },
    "Anular gasto",
    ["Gasto anulado"],
  ],
] as const)("and so does who takes %s off its list", async (what, path, create, more, button, notices) => {
  for (const place of ["One", "Two", "Three"]) {
    const name = `${place}: ${what}`
    // The same text goes in as name and as description, so one loop serves all four routes.
    await owner(create, { name, description: name, ...more })
  }
  const page = await shop.goTo(`/dashboard/${path}`)
  await waitForText(page, `Two: ${what}`)
  // The callback runs inside the browser and can't see the test's variables, hence the button's
  // name is handed over as an argument.
  await page.$eval(
    `li ::-p-text(Two: ${what})`,
    (text, button) => {
      const row = text.closest("li")!
      // A button with an aria-label goes by that, any other by its text.
      const named = [...row.querySelectorAll("button")].find(
        ({ ariaLabel, textContent }) => (ariaLabel ?? textContent) === button,
      )
      named!.focus()
    },
    button,
  )
  await pressEnter(page)
  // This answers the box that the button itself raises; the loop below deals with the notices that
  // come after it.
  await dismissMessageBox(page)
  for (const notice of notices) {
    await page.waitForSelector(`::-p-aria(${notice}[role="alertdialog"])`)
    await dismissMessageBox(page)
  }
  // With the focus outside the list this yields undefined, which doesn't match, so polling goes on
  // until a neighbouring row has it.
  const focusedRow = () => page.evaluate(() => document.activeElement!.closest("li")?.textContent)
  await expect.poll(focusedRow).toMatch(/^(One|Three): /)
  expect(await focusedName(page)).toBe(button)
})
