/*
 * Exercises what happens to the money of a sale after its collection: instalments on a credit,
 * reversals and top-ups, run against a test database. Sales are made through the fixtures, the
 * functions under test then change them, and the checks read back balances, cash log, bank ledger,
 * timeline and the view of the sale. Several tests build on their own earlier steps, so the order
 * of the calls within them matters.
 */
import { randomUUID } from "node:crypto"
import { describe, expect, test } from "vitest"
import type { CreditPaymentRequest } from "../../../common/sales/settlement.ts"
import { auditBooks } from "../../../tests/support/books.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { balanceOf, cashLogOf, cashOf, ledgerBy } from "../../../tests/support/fixtures/money.ts"
import {
  advance,
  cash,
  customerRow,
  sell,
  timelineOf,
  transfer,
  useFreshSeller,
  viewOf,
} from "../../../tests/support/fixtures/sales.ts"
import {
  addBank,
  addCustomer,
  addProduct,
  addUser,
  cart,
  item,
} from "../../../tests/support/fixtures/shop.ts"
import { adjustEmployeeRegister } from "../../access/staff/employee-register.ts"
import { setEmployeeArchived } from "../../access/staff/employees.ts"
import { getDataSource } from "../../database/data-source.ts"
import { runWithHttpUser } from "../../identity/acting-user.ts"
import { adjustCurrentUserCashRegister } from "../../treasury/register/cash-register.ts"
import { voidTicket } from "../corrections/voids.ts"
import { createOrder } from "../tickets/orders.ts"
import { parseInstalment } from "../tickets/sale-requests.ts"
import { processCreditPayment } from "./instalments.ts"
import { deleteSalePayment } from "./payment-reversal.ts"
import { addPaymentToSale } from "./top-up.ts"

useTestDatabase()
const seller = useFreshSeller()

/**
 * A single line with a new product, priced so that the sale comes to the given total.
 */
const goods = async (total: number) => [item(await addProduct(), 1, total, 0)]
/**
 * By default the whole sale is on credit. A smaller second argument leaves the rest to be paid at
 * once: onCredit(1000, 600) collects 400.
 */
const onCredit = async (total: number, credit = total) =>
  sell(await goods(total), { credit, customer_id: await addCustomer() })
/**
 * Goes through parseInstalment as a real request would, so refusals of the parser are tested along
 * with those of the payment itself.
 */
const pay = async (invoice_id: number, amount: number, more: Partial<CreditPaymentRequest> | object = {}) =>
  processCreditPayment(parseInstalment({ invoice_id, amount, payment_method: "CASH", ...more }))

describe("instalments", () => {
  test("pay a credit down in cash and by transfer", async () => {
    const [sale, bank_id] = [await onCredit(600), await addBank()]
    // 600 less 250.5 leaves 349.5, and the transfer below pays exactly that.
    expect(await pay(sale.id, 250.5)).toMatchObject({
      message: "Abono registrado. Saldo pendiente: $349.5",
      credit_status: "PARTIAL",
    })
    expect(await pay(sale.id, 349.5, { payment_method: "TRANSFER", bank_id })).toMatchObject({
      message: "Crédito pagado completamente. Saldo pendiente: $0",
      credit_balance: 0,
    })
    // Just the first instalment was cash. The transfer must show up in the bank ledger and not in
    // the register.
    expect(await cashLogOf(seller)).toEqual([
      `CREDIT_PAYMENT 250.5 Abono en efectivo a crédito - Venta #${sale.number}`,
    ])
    expect(await ledgerBy(seller)).toEqual([
      `INCOME/SALE_PAYMENT 349.5 >bank Abono a crédito por transferencia - Venta ${sale.number}`,
    ])
    // The slice skips the three entries left by the sale itself. PAID comes as an event of its own
    // after the closing instalment.
    expect((await timelineOf(sale.id)).slice(3)).toEqual(["INSTALLMENT 250.5", "INSTALLMENT 349.5", "PAID"])
    expect(await viewOf(sale.id)).toMatchObject({
      amountPaid: 600,
      isPending: false,
      credit: { status: "PAID" },
    })
    // A settled credit gets the same answer as a missing one.
    await expect(pay(sale.id, 1)).rejects.toThrow("No se encontró un crédito pendiente para esta factura.")
  })

  // In floating point 0.8 - 0.7 - 0.1 is slightly above 0, which would leave the credit open for
  // good.
  test("0.8 less 0.7 less 0.1 is paid", async () => {
    const { id } = await onCredit(0.8)
    await pay(id, 0.7)
    expect(await pay(id, 0.1)).toMatchObject({ credit_status: "PAID" })
  })

  // The first two rows sit on the edges of rounding: 0.004 rounds to nothing, while 600.001 would
  // round to the balance but is compared as sent.
  test.each([
    [0.004, {}, "El monto del abono debe ser mayor a 0."],
    [600.001, {}, "El monto del abono ($600.001) excede el saldo pendiente ($600)."],
    [1, { payment_method: "ADVANCE" }, "Un abono se paga en efectivo o por transferencia"],
    [1, { payment_method: "TRANSFER" }, "El pago por transferencia requiere un banco receptor"],
    [1, { payment_method: "TRANSFER", bank_id: 999_999 }, "Cuenta no encontrada"],
  ])("of %d %j are refused", async (amount, more, message) => {
    const { id } = await onCredit(600)
    await expect(pay(id, amount, more)).rejects.toThrow(message)
    // The unknown bank is refused after the payment row was inserted, so the empty list also shows
    // that the transaction was rolled back.
    expect(await viewOf(id)).toMatchObject({ payments: [], credit: { balance: 600 } })
  })
})

describe("a reversal", () => {
  test("takes each kind of money out of where it went", async () => {
    const [bank, customer_id] = [await addBank(), await addCustomer({ advance_balance: 200 })]
    // The tenders net 1500, 300 and 200, which makes the 2000 of the sale. The cash is handed over
    // with change to tell the amount received from the amount kept.
    const sale = await sell(await goods(2000), {
      payments: [cash(2000, 500), transfer(300, bank), advance(200)],
      customer_id,
    })
    const [inCash, byTransfer, byAdvance] = sale.paymentIds as [number, number, number]
    const other = await addUser("owner")
    const key = randomUUID()

    // Someone else reverses the cash payment, yet the seller's register has to pay. Both end at 0:
    // the seller's 1500 has left, and the other register was never touched.
    const reply = await runWithHttpUser(other, () => deleteSalePayment({ payment_id: inCash }))
    expect(reply).toMatchObject({ reversed_amount: 1500, sale_balance: 1500, credit_status: null })
    // The currency format puts some kind of space after the sign, and \s accepts it whichever it
    // is.
    expect(reply.message).toMatch(/^Pago reversado\. \$\s1\.500 devuelto a su origen\.$/)
    expect([await cashOf(seller), await cashOf(other)]).toEqual([0, 0])
    // The one reversal here with a key, so that its bank movement can be looked up by that key
    // further down.
    await deleteSalePayment({ payment_id: byTransfer, client_operation_id: key })
    await deleteSalePayment({ payment_id: byAdvance })
    // The bank started empty and received 300, so it returns to 0. The sale had used up the
    // advance of 200, so that returns to 200.
    expect([await balanceOf("banks", bank), (await customerRow(customer_id)).advance_balance]).toEqual([
      0, 200,
    ])
    expect(
      await getDataSource()
        .selectFrom("financial_movements")
        .selectAll()
        .where("reference_code", "=", `${key}:void`)
        .execute(),
    ).toMatchObject([{ concept: "PAYMENT_REVERSAL", source_id: bank }])
    // With the three payments void the sale owes its full total again, but they remain listed.
    expect(await viewOf(sale.id)).toMatchObject({
      balanceDue: 2000,
      payments: Array(3).fill({ isVoided: true }),
    })
    await expect(deleteSalePayment({ payment_id: inCash })).rejects.toThrow(
      "Este pago ya fue reversado anteriormente",
    )
    await expect(deleteSalePayment({ payment_id: 999_999 })).rejects.toThrow(
      "No se encontró el pago especificado",
    )
  })

  test("needs the money to be there still", async () => {
    const sale = await sell(await goods(50))
    // Sets the balance to 30, not by 30: the drawer held 50 from the sale, and the refusal names
    // 30 as available.
    await adjustCurrentUserCashRegister(30, "")
    await expect(deleteSalePayment({ payment_id: sale.paymentIds[0]! })).rejects.toMatchObject({
      code: "INSUFFICIENT_FUNDS",
      message: expect.stringMatching(
        /^Fondos insuficientes en la caja .+ Disponible: \$\s30, requerido: \$\s50\. Es la caja de Ana Ruiz: .+«Ajustar saldo»\.$/,
      ),
    })
    // The payment still stands after the refusal, so the sale owes nothing.
    expect((await viewOf(sale.id)).balanceDue).toBe(0)
  })

  test("says whose drawer lacks the money, and what fills that of an employee who left", async () => {
    // The sale is made as Eva, so her register holds the 50 while the reversal is tried by another
    // user.
    const eva = await addUser("employee", "Eva")
    const sale = await runWithHttpUser(eva, async () => sell(await goods(50)))
    const { id } = await getDataSource()
      .selectFrom("employees")
      .select("id")
      .where("user_id", "=", eva.user_id)
      .executeTakeFirstOrThrow()
    const reverse = () => deleteSalePayment({ payment_id: sale.paymentIds[0]! })
    // Emptying the drawer provokes the refusal. She can still sign in here, so the hint ends
    // without the condition.
    await adjustEmployeeRegister(id, { target_balance: 0 })
    await expect(reverse()).rejects.toThrow(/ Es la caja de Eva Ruiz: .+ con «Ajustar saldo»\.$/)

    // An archived employee cannot sign in, so the hint now adds that access has to be given back
    // first.
    await setEmployeeArchived(id, true)
    await expect(reverse()).rejects.toThrow(/ con «Ajustar saldo», si le devuelve el acceso\.$/)
    // Follows the advice of the message: access first, then the balance. The same reversal that
    // failed twice now succeeds.
    await setEmployeeArchived(id, false)
    await adjustEmployeeRegister(id, { target_balance: 50 })
    expect(await reverse()).toMatchObject({ sale_balance: 50 })
  })

  test("reopens a credit, which then describes the whole sale", async () => {
    // 400 is paid at the sale and 600 goes on credit, which a single instalment then settles.
    const sale = await onCredit(1000, 600)
    const { payment_id } = await pay(sale.id, 600)
    expect(await deleteSalePayment({ payment_id })).toMatchObject({
      sale_balance: 600,
      credit_status: "PARTIAL",
    })
    // The credit was opened for 600, but after the reversal it covers the whole sale: 1000 in
    // total, 400 of it paid at the start and 600 open.
    expect((await viewOf(sale.id)).credit).toMatchObject({ totalAmount: 1000, paidAmount: 400, balance: 600 })
    // Taking back the 400 as well leaves nothing paid, so the status falls from PARTIAL to
    // PENDING.
    expect(await deleteSalePayment({ payment_id: sale.paymentIds[0]! })).toMatchObject({
      credit_status: "PENDING",
    })
  })
})

describe("a top-up", () => {
  test("collects the balance in parts, and never more than a cent above it", async () => {
    const customer_id = await addCustomer({ advance_balance: 300 })
    const sale = await sell(await goods(1000), { customer_id })
    const collect = (...payments: ReturnType<typeof cash>[]) =>
      addPaymentToSale({ invoice_id: sale.id, payments })
    // The sale is fully paid at first. Reversing its payment is what opens the balance of 1000
    // that the rest of the test collects.
    await expect(collect(cash(1))).rejects.toThrow("La venta no tiene saldo pendiente")
    await deleteSalePayment({ payment_id: sale.paymentIds[0]! })

    await expect(collect()).rejects.toThrow("Debe registrarse al menos un pago")
    // One above the advance of 300. The refusal must leave it whole, as the next call spends
    // exactly 300.
    await expect(collect(advance(301))).rejects.toMatchObject({ code: "INSUFFICIENT_ADVANCE" })
    // 300 from the advance and 100 in cash after change make 400, which leaves 600 of the 1000.
    expect(await collect(advance(300), cash(200, 100))).toMatchObject({
      message: "Pago registrado. La venta aún tiene saldo pendiente.",
      sale_balance: 600,
    })
    // Two cents above the balance is refused, while one cent above, tried next, is accepted and
    // closes the sale.
    await expect(collect(cash(600.02))).rejects.toThrow(
      "El monto a cobrar excede el saldo pendiente de la venta",
    )
    expect(await collect(cash(600.01))).toMatchObject({
      message: "Saldo cobrado. La venta queda totalmente pagada.",
      sale_balance: 0,
    })
    // The register keeps 100 and 600.01. The first 1000 is gone with its reversal.
    expect([await cashOf(seller), (await customerRow(customer_id)).advance_balance]).toEqual([700.01, 0])
    // The slice skips the two entries from before the top-ups. The second amount is the cash
    // taken, with its extra cent.
    expect((await timelineOf(sale.id)).slice(2)).toEqual(["COLLECTED 400", "COLLECTED 600.01"])

    // On a credit the extra cent goes no further than the payment: 50.01 is collected, but the
    // credit counts 50 as paid and its balance does not fall below 0.
    const { id } = await onCredit(50)
    await addPaymentToSale({ invoice_id: id, payments: [cash(50.01)] })
    expect((await viewOf(id)).credit).toMatchObject({ paidAmount: 50, balance: 0 })
    expect(await auditBooks()).toEqual({})
  })

  test("is only for a sale that stands", async () => {
    const collect = (invoice_id: number) => addPaymentToSale({ invoice_id, payments: [cash(1)] })
    // This order was never collected, so its payment belongs to processPayment and not to a
    // top-up.
    await expect(collect((await createOrder(cart(await goods(5)))).invoice_id)).rejects.toThrow(
      "Solo se puede re-cobrar saldo de ventas.",
    )
    // The credit leaves a balance open, so it is the void that causes the refusal and not a lack
    // of debt.
    const { id } = await onCredit(5)
    await voidTicket(id)
    await expect(collect(id)).rejects.toThrow("No se puede re-cobrar una venta anulada")
  })
})
