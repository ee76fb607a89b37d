/*
 * Lets a customer run up debts, pays them with one sum at the till and then from the office, and
 * audits the books after the test. The debts are made over the application's channel by a helper,
 * one after the other, since their age decides which is paid first. The second half changes the
 * debt while the payment form is open, to see that the form's outdated sum is not simply booked.
 */
import { afterEach, expect, test } from "vitest"
import { auditBooks } from "../../support/books.ts"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { cashierAt } from "../../support/drivers/cashier.ts"
import { activate, dialogCloses, dismissMessageBox } from "../../support/drivers/keyboard.ts"
import { addCustomer, addProduct, cart, item } from "../../support/fixtures/shop.ts"

// A neighbour owes for several days, and brings one sum.

useTestDatabase()
const shop = useApplication()
afterEach(async () => expect(await auditBooks()).toEqual({}))

/**
 * Makes a product that costs the whole amount, orders one of it, and settles the order with no
 * payment and full credit. The sale's id lets a test pay that very debt.
 */
async function sellOnCredit(customer_id: number, amount: number) {
  const product = await addProduct({ name: `Mercado de ${amount}` }, amount)
  const sale = cart([item(product, 1, amount)], { customer_id, customer_name: "Rosa Marín" })
  const { invoice_id } = await shop.ask("order:create", sale)
  const onCredit = { amount_due: amount, payments: [], is_credit: true, credit_amount: amount }
  await shop.ask("payment:process", { invoice_id: invoice_id!, ...onCredit })
  return invoice_id!
}

test("one sum pays the oldest debt first, and what can't be taken is told and not taken twice", async () => {
  const rosa = await addCustomer({ name: "Rosa Marín" })
  // Awaited one by one, so 8.450 is the older debt: 16.050 in all.
  for (const amount of [8450, 7600]) await sellOnCredit(rosa, amount)
  await shop.ask("pos:open-window", {})
  const page = await shop.window("/pos")
  const cashier = cashierAt(page)
  await cashier.isReady()
  await cashier.chooseCustomer("rosa")
  await activate(page, "Debe")
  await activate(page, "Recibir pago")
  await cashier.isAt("Monto del abono")
  await cashier.type("12000")
  // The oldest is paid in full, and the rest, 12.000 - 8.450 = 3.550, goes to the next. Of its
  // 7.600, 4.050 stay open.
  await cashier.seesIn(".recap b", ["$ 8.450", "$ 3.550"])
  expect(await findBarriers(page, "debt-payment")).toEqual([])
  await cashier.press("Enter")
  // The pattern takes a no-break space after the sign as well.
  expect(await dismissMessageBox(page)).toMatch(/Rosa Marín pagó \$\s12\.000\. Sigue debiendo \$\s4\.050\.$/)
  await cashier.seesIn(".credit-entry .figures", ["Saldo $ 4.050"])
  await cashier.press("Escape")
  await dialogCloses(page)

  const last = await sellOnCredit(rosa, 5000)
  const office = await shop.goTo("/dashboard/customers")
  await activate(office, "Acciones de Rosa Marín")
  // An advance would leave her owing.
  await activate(office, "Registrar anticipo")
  const owner = cashierAt(office)
  // 4.050 + 5.000, the sum that the form goes on to offer.
  await owner.sees("Debe $ 9.050")
  await activate(office, "Recibir pago de la deuda")
  await owner.isAt("Monto del abono")
  // Her daughter pays the last one at the till.
  const paid = { invoice_id: last, amount: 5000, payment_method: "CASH" } as const
  // Paid outside the office's window, whose form was opened with this debt still in it.
  expect(await shop.ask("credit-payment:process", paid)).toMatchObject({ success: true })
  await owner.press("Enter")
  // Of the 9.050, the 4.050 that were still owed are taken, and the 5.000 that are already paid
  // are told as missing.
  expect(await dismissMessageBox(office)).toMatch(/Se registraron \$\s4\.050 y faltan \$\s5\.000\.$/)
  await dialogCloses(office)
  // No customer in the list is marked as owing.
  await owner.seesIn("tbody .is-due", [])
})
