/*
 * Exercises voiding against a real database: what comes back in goods, cash, transfers and
 * advances, and when a void is refused. Most scenarios sell something, change it through edits,
 * payments or reversals, void it, and then compare register, account, customer and stock balances.
 * The expected sums depend on fixture defaults seen in the results: a product starts with 100 in
 * stock and an item costs 1000 unless a price is given. The last tests queue competing operations
 * on the ticket's lock to fix the order in which they run.
 */
import { randomUUID } from "node:crypto"
import { expect, test } from "vitest"
import { TICKET_CHANGED } from "../../../common/refusal-codes.ts"
import { untilBlocked, useTestDatabase } from "../../../tests/support/database.ts"
import { balanceOf, cashLogOf, cashOf, ledgerBy } from "../../../tests/support/fixtures/money.ts"
import {
  advance,
  cash,
  customerRow,
  MY_REGISTER,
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
  addWallet,
  cart,
  item,
  stockOf,
} from "../../../tests/support/fixtures/shop.ts"
import { getDataSource } from "../../database/data-source.ts"
import { lockRow } from "../../database/row-locks.ts"
import { inTransaction } from "../../database/transaction.ts"
import { runWithHttpUser } from "../../identity/acting-user.ts"
import { processPayment } from "../payments/collection.ts"
import { processCreditPayment } from "../payments/instalments.ts"
import { deleteSalePayment } from "../payments/payment-reversal.ts"
import { addPaymentToSale } from "../payments/top-up.ts"
import { createOrder } from "../tickets/orders.ts"
import { getCreditNoteByInvoiceId } from "../tickets/ticket-view.ts"
import { editTicket } from "./edits.ts"
import { voidTicket } from "./voids.ts"

useTestDatabase()
const seller = useFreshSeller()

test("an order is only marked, once", async () => {
  const { invoice_id: id } = await createOrder(cart([item(await addProduct())]))
  expect(await voidTicket(id)).toMatchObject({ message: "Pedido anulado exitosamente", creditNoteId: null })
  expect(await timelineOf(id)).toEqual(["CREATED", "VOIDED"])
  expect(await getCreditNoteByInvoiceId(id)).toBeNull()
  await expect(voidTicket(id)).rejects.toThrow("Este pedido ya fue anulado anteriormente")
  await expect(voidTicket(999_999)).rejects.toThrow("No se encontró el ticket especificado")
  // Collected while somebody was asked whether to void the order.
  const { id: sale } = await sell([item(await addProduct())])
  // The fourth argument is the type the caller was shown. It no longer fits, so the void is
  // refused with a code instead of treating the sale as an order.
  await expect(voidTicket(sale, null, null, "ORDER")).rejects.toMatchObject({ code: TICKET_CHANGED })
})

test("a sale gives back its goods and what stands of its payments, cash from whoever voids it", async () => {
  const [product, bank, customer_id] = [
    await addProduct(),
    await addBank(),
    await addCustomer({ advance_balance: 500 }),
  ]
  // The first payment counts for 600, so 600 + 400 + 500 + 300 and the 1200 on credit make up the
  // 3000 of the sale.
  const payments = [cash(700, 100), transfer(400, bank), advance(500), cash(300)]
  const sale = await sell([item(product, 3)], { payments, credit: 1200, customer_id })
  // Reverses the last cash payment of 300, which must then be missing from what the void gives
  // back.
  await deleteSalePayment({ payment_id: sale.paymentIds[3]! })

  const voider = await addUser("owner")
  const key = randomUUID()
  // The reason is a single blank, which is trimmed away and replaced by the default text checked
  // further down.
  const { creditNoteNumber: note, giveBack } = await runWithHttpUser(voider, () =>
    voidTicket(sale.id, " ", key),
  )
  // The advance of 500 is not in the sentence, as it returns to the customer's balance and nobody
  // has to hand it over. The pattern uses \s so that a no-break space after the currency sign
  // matches too.
  expect(giveBack).toMatch(/^Devuelve \$\s600 en efectivo de tu caja y \$\s400 desde .+\.$/)
  expect(await cashLogOf(voider)).toEqual([
    `CREDIT_NOTE_FULL_VOID 600 Devolución por anulación total - Venta #${sale.number}, ${note}`,
  ])
  expect(await ledgerBy(voider)).toEqual([
    `EXPENSE/REFUND 400 bank> Devolución por ${note} - Venta #${sale.number}`,
  ])
  // The seller keeps the 600 taken in, and the voider's own register goes down to -600, because
  // the cash leaves the register of whoever voids. The 1200 on credit was never paid, so no
  // account returns it.
  expect([await cashOf(seller), await cashOf(voider), await balanceOf("banks", bank)]).toEqual([600, -600, 0])
  expect([(await customerRow(customer_id)).advance_balance, await stockOf(product)]).toEqual([500, 100])
  expect(await getCreditNoteByInvoiceId(sale.id)).toMatchObject({
    operationType: "FULL_VOID",
    total: 3000,
    reason: "Anulación total de venta",
  })

  // Repeating the key is refused with the stored outcome of the first call, before the ticket's
  // state is looked at under its lock. Without a key, as in the next call, it is the voided ticket
  // itself that refuses.
  await expect(voidTicket(sale.id, "", key)).rejects.toMatchObject({
    message: "Esta operación ya fue procesada anteriormente",
    previousResult: { creditNoteNumber: note },
  })
  await expect(voidTicket(sale.id)).rejects.toThrow("Esta venta ya fue anulada anteriormente")
})

// Ten units at 100, paid 300 in cash, 300 by transfer and 400 by advance; each edit goes through the account named.
test.each<[string, [units: number, through: "cash" | "wallet" | null][], object]>([
  ["a refund comes off the cash", [[8, "wallet"]], { cash: 100, bank: 300, wallet: 0, advance: 400 }],
  ["then off transfers and the advance", [[3, "cash"]], { cash: 0, bank: 0, wallet: 0, advance: 300 }],
  [
    "a charge goes back where it went",
    [
      [12, "wallet"],
      [13, "cash"],
    ],
    { cash: 400, bank: 300, wallet: 200, advance: 400 },
  ],
  [
    "a charge that was refunded does not",
    [
      [12, "wallet"],
      [5, "cash"],
    ],
    { cash: 0, bank: 0, wallet: 100, advance: 400 },
  ],
  [
    "notes without money change nothing",
    [
      [20, null],
      [5, null],
    ],
    { cash: 300, bank: 300, wallet: 0, advance: 400 },
  ],
])("after edits, %s", async (_, edits, refunds) => {
  const [product, bank, wallet] = [await addProduct(), await addBank(), await addWallet()]
  const customer_id = await addCustomer({ advance_balance: 400 })
  const lines = (units: number) => [item(product, units, 100, 50)]
  // Paid in the reverse of the order in which earlier refunds are taken off (cash, transfers,
  // advance), so the expected sums can't come from the order of payment. Going from 10 units to 3
  // refunds 700: that uses up the 300 in cash and the 300 by transfer, and takes 100 off the
  // advance, leaving 300.
  const { id } = await sell(lines(10), {
    payments: [advance(400), transfer(300, bank), cash(300)],
    customer_id,
  })
  const accounts = { cash: MY_REGISTER, wallet: { type: "wallet", id: wallet, name: "Fuerte" } } as const
  // Edits build on each other. From 10 to 12 units charges 200 to the wallet, then down to 5
  // refunds 700 in cash. The void takes those 700 off the 300 in cash, the 300 by transfer and 100
  // of the wallet's charge, so 100 goes back to the wallet and the whole advance of 400 is
  // restored.
  for (const [units, through] of edits) {
    const account = through && accounts[through]
    await editTicket(id, {
      ...cart(lines(units), { customer_id }),
      credit_correction_source: account,
      debit_correction_source: account,
    })
  }
  // Taken after the edits, which move the register and the wallet themselves, so that the
  // differences below belong to the void alone. No edit names the bank, so its balance is still
  // the 300 of the sale.
  const [cashBefore, walletBefore] = [await cashOf(seller), await balanceOf("wallets", wallet)]
  await voidTicket(id)
  expect({
    cash: cashBefore - (await cashOf(seller)),
    bank: 300 - (await balanceOf("banks", bank)),
    wallet: walletBefore - (await balanceOf("wallets", wallet)),
    advance: (await customerRow(customer_id)).advance_balance,
  }).toEqual(refunds)
  expect(await stockOf(product)).toBe(100)
})

test("goods that were added without a charge are not refunded", async () => {
  const [product, wallet] = [await addProduct(), await addWallet()]
  const lines = (units: number) => cart([item(product, units, 100, 50)])
  const fromWallet = { credit_correction_source: { type: "wallet", id: wallet, name: "Fuerte" } } as const
  const { id } = await sell(lines(10).items)
  // No account is named, so 20 more units leave the stock and no money is charged for them.
  await editTicket(id, lines(30))
  await expect(editTicket(id, { ...lines(1), ...fromWallet })).rejects.toMatchObject({
    status: 422,
    message: expect.stringMatching(/devoluciones.+2\.900.+cobró.+1\.000/),
  })
  // The refused edit leaves no trace: the wallet is untouched and the 30 units are still out.
  expect([await balanceOf("wallets", wallet), await stockOf(product)]).toEqual([0, 70])

  // Nor bit by bit.
  await editTicket(id, { ...lines(20), ...fromWallet })
  // The step to 20 units has refunded 1000, exactly what was charged. One more unit would make it
  // 1100, so the limit holds for the sum of all refunds and not for each one.
  await expect(editTicket(id, { ...lines(19), ...fromWallet })).rejects.toThrow("superarían")
  await voidTicket(id)
  expect([await cashOf(seller), await balanceOf("wallets", wallet)]).toEqual([1000, -1000])
})

test.each(["on credit", "whose payment was reversed"])(
  "a sale %s is not voided before its refund is paid for",
  async (kind) => {
    const [product, customer_id] = [await addProduct(), await addCustomer()]
    const lines = (units: number) => cart([item(product, units, 10_000)], { customer_id })
    const onCredit = kind === "on credit"
    const { id, paymentIds } = await sell(lines(10).items, { customer_id, credit: onCredit ? 100_000 : 0 })
    if (!onCredit) await deleteSalePayment({ payment_id: paymentIds[0]! })
    // Gives back 30.000 in cash for three units while no payment stands, so the customer owes that
    // much before the sale can end.
    await editTicket(id, { ...lines(7), credit_correction_source: MY_REGISTER })
    const pay = (amount: number) =>
      onCredit
        ? processCreditPayment({ invoice_id: id, amount, payment_method: "CASH" })
        : addPaymentToSale({ invoice_id: id, payments: [cash(amount)] })

    const refusal = { status: 422, message: expect.stringMatching(/Cobra primero \$\s30\.000\.$/) }
    await expect(voidTicket(id)).rejects.toMatchObject(refusal)
    // An emptied cart goes through voidSale as well, so it meets the same refusal whether or not
    // an account is named for the refund.
    for (const credit_correction_source of [null, MY_REGISTER]) {
      const emptied = { ...lines(7), items: [], credit_correction_source }
      await expect(editTicket(id, emptied)).rejects.toMatchObject(refusal)
    }
    await pay(29_000)
    await expect(voidTicket(id)).rejects.toThrow(/Cobra primero \$\s1\.000/)
    await pay(1000)
    await voidTicket(id)
    expect([await cashOf(seller), await stockOf(product)]).toEqual([0, 100])
  },
)

test("a transfer whose bank is gone still counts as paid", async () => {
  const [product, bank] = [await addProduct(), await addBank()]
  const { id } = await sell([item(product, 2)], { payments: [transfer(2000, bank)] })
  // Refunds 1000 of the 2000 paid. A payment without a bank is left out of the transfers to return
  // but still counts as money received; otherwise the void would be refused for 1000 unpaid.
  await editTicket(id, { ...cart([item(product)]), credit_correction_source: MY_REGISTER })
  await getDataSource().deleteFrom("banks").where("id", "=", bank).execute()
  expect(await voidTicket(id)).toMatchObject({ success: true })
})

/** Lets both operations reach the ticket's lock, in this order, before either gets it. */
async function race(ticketId: number, ...operations: (() => Promise<unknown>)[]): Promise<string[]> {
  const outcomes: Promise<string>[] = []
  await inTransaction(async (tx) => {
    await lockRow(tx, "sale_invoices", ticketId)
    for (const operation of operations) {
      // The operation is started without being awaited, and its failure becomes a message at once,
      // so a refusal neither goes unhandled nor ends the race early.
      outcomes.push(
        operation().then(
          () => "done",
          (error) => error.message,
        ),
      )
      // Waiting until this operation is blocked before starting the next one fixes their order in
      // the queue.
      await untilBlocked(outcomes.length)
    }
  })
  // Awaited only after the transaction has ended: inside it the operations would wait for the
  // lock, and the lock for them.
  return Promise.all(outcomes)
}

test("an order that is collected meanwhile is not voided as an order", async () => {
  const { invoice_id: id } = await createOrder(cart([item(await addProduct())]))
  const pay = () => processPayment({ invoice_id: id, amount_due: 1000, payments: [cash(1000)] })
  // The void has already taken the ticket for an order when it starts to wait. Once it gets the
  // lock the payment has made it a sale, and the check under the lock refuses it.
  expect(await race(id, pay, () => voidTicket(id))).toEqual([
    "done",
    expect.stringMatching(/^Solo se pueden anular pedidos/),
  ])
  expect(await viewOf(id)).toMatchObject({ ticketType: "SALE", isDeleted: false })
})

test("no instalment and no reversal lands on a sale that is voided meanwhile", async () => {
  const sale = await sell([item(await addProduct())], { credit: 600, customer_id: await addCustomer() })
  const outcomes = await race(
    sale.id,
    () => voidTicket(sale.id),
    () => processCreditPayment({ invoice_id: sale.id, amount: 100, payment_method: "CASH" }),
    () => deleteSalePayment({ payment_id: sale.paymentIds[0]! }),
  )
  expect(outcomes).toEqual([
    "done",
    "No se encontró un crédito pendiente para esta factura.",
    "No se puede reversar el pago de una venta anulada",
  ])
  // The void has returned the cash paid, so a reversal that got through would have paid it out
  // twice and left the register below 0.
  expect(await cashOf(seller)).toBe(0)
})
