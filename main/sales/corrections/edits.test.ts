/*
 * Runs edits of orders and sales against a test database and checks what they leave in stock,
 * cash, ledger, papers and customer points. An order is simply overwritten, while a sale keeps its
 * original and gets notes. The sums rest on the fixtures: a plain item is one unit at 1000, a
 * product starts with 100 in stock, and the seller's cash counts from 0 in each test. Steps within
 * a test build on each other, so an expected figure often includes the edits before it.
 */
import { randomUUID } from "node:crypto"
import { beforeEach, describe, expect, onTestFinished, test } from "vitest"
import { TICKET_CHANGED } from "../../../common/refusal-codes.ts"
import type { OrderItem } from "../../../common/sales/orders.ts"
import { untilBlocked, useTestDatabase } from "../../../tests/support/database.ts"
import { balanceOf, cashLogOf, cashOf, ledgerBy } from "../../../tests/support/fixtures/money.ts"
import {
  advance,
  cash,
  customerRow,
  MY_REGISTER,
  sell,
  timelineOf,
  useFreshSeller,
  viewOf,
} from "../../../tests/support/fixtures/sales.ts"
import {
  addBank,
  addCustomer,
  addProduct,
  cart,
  item,
  stockOf,
} from "../../../tests/support/fixtures/shop.ts"
import { addStaff } from "../../../tests/support/fixtures/staff.ts"
import { getDataSource } from "../../database/data-source.ts"
import { inTransaction } from "../../database/transaction.ts"
import { runWithHttpUser } from "../../identity/acting-user.ts"
import { claimIdempotencyKey } from "../../service-access/idempotency.ts"
import { processPayment } from "../payments/collection.ts"
import { processCreditPayment } from "../payments/instalments.ts"
import { getConsolidatedInvoice, getConsolidatedInvoiceUpTo } from "../tickets/consolidated-invoice.ts"
import { setCustomerPointsConfig } from "../tickets/customer-points.ts"
import { setPosMarginsConfig } from "../tickets/minimum-margin.ts"
import { createOrder, updateTicketNote } from "../tickets/orders.ts"
import { editTicket } from "./edits.ts"
import { voidTicket } from "./voids.ts"

useTestDatabase()
const seller = useFreshSeller()

/**
 * New products for each test, so that stock counts don't depend on what another test sold.
 */
let a: number, b: number, c: number
beforeEach(async () => {
  ;[a, b, c] = [await addProduct(), await addProduct(), await addProduct()]
})

/**
 * A cart without lines. For an order it is refused, for a sale it means a void.
 */
const EMPTY = { items: [], total: 0, cost: 0, profit: 0, margin: 0 }

test("an order is overwritten and moves nothing", async () => {
  const { invoice_id: id, ticket_number } = await createOrder(cart([item(a, 3)]))
  const customer = { customer_id: await addCustomer(), customer_name: "Marta" }
  // Three units of one product give way to one and two of others: 1000 + 2000 = 3000. The ticket
  // number stays, and stock is still 100 because an order takes no goods.
  const reply = await editTicket(id, cart([item(c), { ...item(b, 2), note: "sin sal" }], customer))
  expect(reply).toMatchObject({ message: "Pedido actualizado exitosamente", creditNoteId: null })
  expect(await viewOf(id)).toMatchObject({
    ticketNumber: ticket_number,
    total: 3000,
    customerName: "Marta",
    lines: [{ quantity: 1 }, { quantity: 2, note: "sin sal" }],
  })
  expect(await stockOf(a)).toBe(100)

  // The order stays as it was after these two refusals; the third needs it voided first.
  await expect(editTicket(id, EMPTY)).rejects.toThrow("El pedido no tiene productos")
  await expect(editTicket(id, cart([item(a)], { customer_id: 999_999 }))).rejects.toThrow("ya no existe")
  await voidTicket(id)
  await expect(editTicket(id, cart([item(a)]))).rejects.toThrow("No se puede editar un pedido anulado")
})

describe("a sale", () => {
  test("gets a credit and a debit note, with their goods and money", async () => {
    const bank = { type: "bank", id: await addBank(), name: "Andino" } as const
    const sale = await sell([item(a, 3, 10, 6), item(b, 2, 5, 3)])
    // Sold for 3 x 10 + 2 x 5 = 40. Taken off are 2 x 10 + 2 x 5 = 30, added is 1 x 8, and each
    // note has an account of its own.
    const reply = await editTicket(sale.id, {
      ...cart([item(a, 1, 10, 6), item(c, 1, 8, 5)]),
      credit_correction_source: MY_REGISTER,
      debit_correction_source: bank,
    })
    expect(reply.message).toBe("Venta editada exitosamente. Nota crédito: NC-KVR-1. Nota débito: ND-KVR-1.")
    // Of the first product 3 went out and 2 came back, which leaves 99; the second is whole again
    // at 100; one of the third went out.
    expect(await Promise.all([a, b, c].map(stockOf))).toEqual([99, 100, 99])
    expect((await cashLogOf(seller)).at(-1)).toBe(
      `CREDIT_NOTE_PARTIAL_VOID 30 Devolución por anulación parcial - Venta #${sale.number}, NC-KVR-1`,
    )
    expect(await ledgerBy(seller)).toEqual([
      `INCOME/SALE_PAYMENT 8 >bank Cobro adicional por ND-KVR-1 - Venta #${sale.number}`,
    ])
    // The register keeps 40 - 30 = 10. The 8 of the debit note went to the bank and doesn't show
    // in the cash.
    expect([await cashOf(seller), await balanceOf("banks", bank.id)]).toEqual([10, 8])

    // The view's total remains that of the original, 40, and voidCreditNote holds the debit note
    // here. The notes carry the cost at which the goods were sold.
    expect(await viewOf(sale.id)).toMatchObject({
      total: 40,
      voidCreditNote: { noteNumber: "ND-KVR-1", operationType: "ADDITION" },
      documents: [
        { documentType: "ORIGINAL", documentNumber: sale.number },
        {
          documentType: "CREDIT_NOTE",
          total: 30,
          correctionSource: MY_REGISTER,
          lines: [
            { id: a, quantity: 2, cost: 6 },
            { id: b, quantity: 2, cost: 3 },
          ],
        },
        { documentType: "DEBIT_NOTE", total: 8, correctionSource: bank },
      ],
    })
    // 40 - 30 + 8 = 18, with a cost of 6 + 5 = 11 for the two units left.
    expect(await getConsolidatedInvoice(sale.id)).toMatchObject({ total: 18, cost: 11 })
    // Up to the credit note only, so the debit note's 8 isn't in it: 40 - 30 = 10.
    expect(await getConsolidatedInvoiceUpTo(sale.id, reply.creditNoteId!)).toMatchObject({ total: 10 })
  })

  test("gives back its share of what was charged for a product that went at two prices", async () => {
    const refunding = (...items: OrderItem[]) => ({ ...cart(items), credit_correction_source: MY_REGISTER })
    // Ten units for 10,000 + 9 x 1000 = 19,000, which is 1900 a unit on average.
    const mixed = await sell([item(a, 1, 10_000, 500), item(a, 9, 1000, 500)])
    // The cart keeps the line at 10,000, yet nine units go back at the average: 9 x 1900 = 17,100.
    // That leaves 1900 for the last one, and the void then gives back exactly this.
    await editTicket(mixed.id, refunding(item(a, 1, 10_000, 500)))
    expect(await cashOf(seller)).toBe(1900)
    expect(await getConsolidatedInvoice(mixed.id)).toMatchObject({ total: 1900, cost: 500, profit: 1400 })
    await voidTicket(mixed.id)
    expect((await viewOf(mixed.id)).documents.map((paper) => paper.total)).toEqual([19_000, 17_100, 1900])

    // The void left the register at 0. This sale brings 11,000, and nine more units at 8000 bring
    // 72,000, together 83,000.
    const raised = await sell([item(a, 1, 10_000), item(b)])
    await editTicket(raised.id, {
      ...cart([item(a, 10, 8000), item(b)]),
      debit_correction_source: MY_REGISTER,
    })
    expect(await cashOf(seller)).toBe(83_000)
    // All ten units go back for what was charged for them, 10,000 + 72,000 = 82,000, not 10 x
    // 8000. Only the 1000 of the other product remains.
    await editTicket(raised.id, refunding(item(b)))
    expect(await cashOf(seller)).toBe(1000)
  })

  // One price below and one above the 1000 paid. The quantity is the same, so neither gives a
  // note, although accounts for both directions are named.
  test.each([800, 1500])(
    "keeps its price when only that is changed, to %d, and the key is spent",
    async (price) => {
      const { id } = await sell([item(a, 2)])
      const request = {
        ...cart([item(a, 2, price)], { client_operation_id: randomUUID() }),
        credit_correction_source: MY_REGISTER,
        debit_correction_source: MY_REGISTER,
      }
      expect(await editTicket(id, request)).toMatchObject({ message: "No hay cambios que procesar" })
      // An edit that changed nothing still claims its operation id, so sending it again is a
      // duplicate.
      await expect(editTicket(id, request)).rejects.toMatchObject({ code: "DUPLICATE_OPERATION" })
      expect((await viewOf(id)).documents).toHaveLength(1)
      expect(await cashOf(seller)).toBe(2000)
    },
  )

  test("moves no money without an account, and nothing at all with one that is gone", async () => {
    const { id } = await sell([item(a, 3)])
    const gone = { type: "wallet", id: 999_999, name: "Nada" } as const
    // The account turns out to be missing while the edit is under way, and the goods must not stay
    // moved either.
    await expect(editTicket(id, { ...cart([item(a, 1)]), credit_correction_source: gone })).rejects.toThrow(
      "Cuenta no encontrada",
    )
    await editTicket(id, cart([item(a, 2)]))
    // Had the failed edit left its two units behind, stock would not be 98. The second edit
    // returns one unit but names no account, so the cash stays at 3000.
    expect([await stockOf(a), await cashOf(seller)]).toEqual([98, 3000])
    expect((await viewOf(id)).documents).toMatchObject([{}, { correctionSource: null }])
  })

  test("is voided by an empty cart, which gives back all that the customer has paid", async () => {
    const customer_id = await addCustomer({ advance_balance: 20_000 })
    // The advance pays for all twenty units, 20,000, and the empty cart puts it back on the
    // customer's balance without an account being named.
    const byAdvance = await sell([item(a, 20)], { customer_id, payments: [advance(20_000)] })
    expect(await editTicket(byAdvance.id, EMPTY)).toMatchObject({ creditNoteNumber: expect.any(String) })
    expect((await customerRow(customer_id)).advance_balance).toBe(20_000)
    expect((await timelineOf(byAdvance.id)).at(-1)).toBe("VOIDED")
    await expect(editTicket(byAdvance.id, cart([item(a)]))).rejects.toThrow(
      "No se puede editar una venta anulada",
    )

    // What an edit took off without paying for it is still the customer's.
    const inCash = await sell([item(a, 51)])
    // Forty-seven units come back here without a refund, so the register still holds 51,000. The
    // void then pays out all of it, not just the 4000 for the last four units.
    await editTicket(inCash.id, cart([item(a, 4)]))
    await editTicket(inCash.id, { ...EMPTY, credit_correction_source: MY_REGISTER })
    expect([await cashOf(seller), await stockOf(a)]).toEqual([0, 100])

    // Sold wholly on credit: no cash came in, so the void must pay none out, even with an account
    // named.
    const owed = await sell([item(a)], { credit: 1000, customer_id })
    await editTicket(owed.id, { ...EMPTY, customer_id, credit_correction_source: MY_REGISTER })
    expect(await cashOf(seller)).toBe(0)
  })

  test("meets the minimum margin only when goods are added", async () => {
    const { id } = await sell([item(a, 3)])
    const setMinimum = (margins: number[]) =>
      inTransaction((tx) => setPosMarginsConfig(tx, { enabled: true, margins }))
    await setMinimum([50])
    // Lifts the minimum again when the test ends, also when it fails.
    onTestFinished(() => setMinimum([]))
    // Goes through below the minimum, since it only takes a unit off.
    await editTicket(id, cart([item(a, 2)]))
    // The same request is sent by the cashier and later by the seller. Asking for the override
    // isn't enough: the cashier's permissions don't cover it. The refused try must also leave the
    // operation id unspent, or the seller's would be a duplicate.
    const more = { ...cart([item(a, 4)]), override_margin: true, client_operation_id: randomUUID() }
    const { claims } = await addStaff("Cajera", ["canAccessPOS", "canViewAllSales"])
    const cashier = { ...seller, ...claims, account: "employee" } as const
    await expect(runWithHttpUser(cashier, () => editTicket(id, more))).rejects.toMatchObject({
      code: "MINIMUM_MARGIN",
      message: "El margen consolidado de la venta está por debajo del mínimo permitido (50%).",
    })
    // A price typed over what is paid already hides no loss.
    const hidden = cart([item(a, 2, 90_000), item(b, 1, 1, 600)])
    await expect(editTicket(id, hidden)).rejects.toMatchObject({ code: "MINIMUM_MARGIN" })
    expect((await editTicket(id, more)).debitNoteId).not.toBeNull()
    // Made before the rule, by a till without network.
    const waited = { ...cart([item(a, 5)]), waited_ms: 60_000 }
    expect((await editTicket(id, waited)).debitNoteId).not.toBeNull()
  })

  test("gets note numbers that step over those in use, in either series", async () => {
    const { id } = await sell([item(a, 9)])
    const { creditNoteNumber } = await editTicket(id, cart([item(a, 8)]))
    // The debit series takes over the prefix that the credit notes have used and starts again from
    // 1, so it runs into their numbers.
    const series = getDataSource().updateTable("ticket_settings")
    await series.set({ prefix: "NCX" }).where("ticket_type", "=", "CREDIT_NOTE").execute()
    await series
      .set({ prefix: "NC-KVR", current_number: 1 })
      .where("ticket_type", "=", "DEBIT_NOTE")
      .execute()
    const { debitNoteNumber } = await editTicket(id, cart([item(a, 9)]))
    // The third part of NC-KVR-4 is 4, so the debit note would have to be NC-KVR-5: a number used
    // by a credit note is stepped over in the debit series too.
    expect(debitNoteNumber).toBe(`NC-KVR-${Number(creditNoteNumber!.split("-")[2]) + 1}`)
  })
})

describe("an edit of what has become another ticket is refused", () => {
  // The revision that a till would have received on loading the ticket.
  const revisionOf = async (id: number) => (await getConsolidatedInvoice(id))!.revision!
  // Both refusals share one code; the text tells them apart.
  const refused = (message: string) => ({ code: TICKET_CHANGED, message: expect.stringContaining(message) })

  test("when the order was changed, but for its free note, or charged", async () => {
    const { invoice_id: id } = await createOrder(cart([item(a, 5)]))
    const edited = async (revision: string, ...items: OrderItem[]) =>
      editTicket(id, { ...cart(items), made_for: { ticket_type: "ORDER", revision } })
    // Loaded before the note is changed, and still good afterwards: the free note isn't part of
    // the revision. The first edit changes the lines and so makes it stale for the second.
    const loaded = await revisionOf(id)
    await updateTicketNote(id, "Para llevar")
    await edited(loaded, item(a, 5), item(b))
    await expect(edited(loaded, item(a, 6))).rejects.toMatchObject(refused("El pedido cambió en otra caja"))
    expect((await viewOf(id)).lines).toHaveLength(2)

    // This revision is up to date, but the payment turns the order into a sale, so an edit made
    // for an order no longer fits. Stock of 99 shows that only the one paid unit went out, not
    // six.
    const reloaded = await revisionOf(id)
    await processPayment({ invoice_id: id, amount_due: 6000, payments: [cash(6000)] })
    await expect(edited(reloaded, item(a, 5), item(b, 6))).rejects.toMatchObject(refused("ya fue cobrada"))
    expect([await stockOf(b), await cashOf(seller)]).toEqual([99, 6000])
  })

  test("when the sale's notes would move other money than its dialog named", async () => {
    const { id } = await sell([item(a, 3, 5000)])
    // Made while the sale still had three units: its dialog named 2000 to charge and nothing to
    // refund.
    const withSoda = {
      ...cart([item(a, 3, 5000), item(b, 1, 2000)]),
      debit_correction_source: MY_REGISTER,
      made_for: { ticket_type: "SALE", credit_amount: 0, debit_amount: 2000 },
    } as const
    // With only one unit left, the waiting cart would also add two back: 2 x 5000 + 2000 = 12,000
    // instead of the 2000 named, hence the refusal. The register holds 15,000 - 10,000 = 5000.
    await editTicket(id, { ...cart([item(a, 1, 5000)]), credit_correction_source: MY_REGISTER })
    await expect(editTicket(id, withSoda)).rejects.toMatchObject(refused("La venta cambió"))
    expect([await stockOf(a), await stockOf(b), await cashOf(seller)]).toEqual([99, 100, 5000])

    // Back at three units the same cart means 2000 again and is accepted: 5000 + 10,000 + 2000 =
    // 17,000.
    await editTicket(id, { ...cart([item(a, 3, 5000)]), debit_correction_source: MY_REGISTER })
    await editTicket(id, withSoda)
    expect(await cashOf(seller)).toBe(17_000)
  })
})

test("notes apply in the order of their writing, though the later one's edit began first", async () => {
  const { id } = await sell([item(a)])
  const client_operation_id = randomUUID()
  // An open transaction holds the late edit's operation id, so that edit begins but has to wait at
  // its claim.
  const inTheWay = await getDataSource().startTransaction().execute()
  await claimIdempotencyKey(inTheWay, client_operation_id, "SALE_EDIT")
  const late = editTicket(id, { ...cart([item(a)]), client_operation_id })
  await untilBlocked(1)
  // Written while the other waits. The rollback then frees the id, and the late edit must compare
  // its cart with the sale as it is now, with two lines.
  await editTicket(id, cart([item(a), item(b)]))
  await inTheWay.rollback().execute()
  await late
  // The late edit took the added product off again. Had it compared with the sale from before its
  // wait, it would have found no change and left both lines.
  expect((await getConsolidatedInvoice(id))!.lines.map((line) => line.item_id)).toEqual([a])
})

test("who brings goods back earns no points by it, though a point costs less by now", async () => {
  const setRate = (perBase: number) =>
    inTransaction((tx) => setCustomerPointsConfig(tx, { enabled: true, pesoBase: 1000, perBase }))
  const [customer_id, other] = [await addCustomer(), await addCustomer()]
  // At one point for each 1000 the sale earns 5. At three, the same goods would be worth 15.
  await setRate(1)
  const { id } = await sell([item(a, 5)], { customer_id })
  await setRate(3)
  const pointsAfter = async (items: OrderItem[], customer = customer_id) => {
    await editTicket(id, cart(items, { customer_id: customer }))
    return (await customerRow(customer)).points
  }
  // Four units would be worth 12 at the new rate, but the sale's total fell, so the points stay at
  // 5.
  expect(await pointsAfter([item(a, 4)])).toBe(5)
  // One unit off and another product on leaves the total at 4000, so again nothing is earned.
  expect(await pointsAfter([item(a, 3), item(b)])).toBe(5)
  // A change of customer is no way round it: three units would give 9, but the other one takes
  // over just the 5.
  expect(await pointsAfter([item(a, 3)], other)).toBe(5)
  // Now the total rises from 3000 to 4000 and the new rate applies: 4 x 3 = 12.
  expect(await pointsAfter([item(a, 4)], other)).toBe(12)
  // One unit is worth 3 at the new rate, less than the 12 held, so here the points do go down.
  expect(await pointsAfter([item(a, 1)], other)).toBe(3)
})

describe("another customer", () => {
  test("takes the sale's points along; who spent them keeps 0", async () => {
    await inTransaction((tx) => setCustomerPointsConfig(tx, { enabled: true, pesoBase: 1000, perBase: 1 }))
    const [first, second] = [await addCustomer(), await addCustomer()]
    const { id } = await sell([item(a, 5)], { customer_id: first })
    // As if the customer had spent 3 of the 5 points from this sale.
    await getDataSource().updateTable("customers").set({ points: 2 }).where("id", "=", first).execute()
    const points = async () => [(await customerRow(first)).points, (await customerRow(second)).points]

    const moved = await editTicket(id, cart([item(a, 5)], { customer_id: second }))
    // The second gets the sale's full 5, though the first has only 2 to give and stops at 0
    // instead of -3.
    expect([moved.message, await points()]).toEqual(["Cliente de la venta actualizado", [0, 5]])
    const back = await editTicket(id, cart([item(a, 3)], { customer_id: first }))
    // A change of goods and of customer in one edit: the notes are named first, then the customer.
    // Three units bring the first 3 points.
    expect(back.message).toMatch(/Nota crédito: .+\. Cliente actualizado\.$/)
    expect(await points()).toEqual([3, 0])
    // Two and five units make 7000, so 7 points.
    await editTicket(id, cart([item(a, 2), item(b, 5)], { customer_id: first }))
    expect(await points()).toEqual([7, 0])
    await voidTicket(id)
    expect(await points()).toEqual([0, 0])
  })

  test("takes them along while points are off, too: a void then leaves everybody his own", async () => {
    // Points are switched off between the sale and the change of customer, with the rate left
    // alone.
    const switchPoints = (enabled: boolean) =>
      inTransaction((tx) => setCustomerPointsConfig(tx, { enabled, pesoBase: 1000, perBase: 1 }))
    await switchPoints(true)
    // Points are on again after the test, whatever its outcome.
    onTestFinished(() => switchPoints(true))
    const [first, second] = [await addCustomer({ points: 1 }), await addCustomer({ points: 3 })]
    const points = async () => [(await customerRow(first)).points, (await customerRow(second)).points]
    const { id } = await sell([item(a, 5)], { customer_id: first })
    await switchPoints(false)
    await editTicket(id, cart([item(a, 5)], { customer_id: second }))
    // The sale's 5 points move even so: the first falls from 6 to his own 1, the second rises from
    // 3 to 8.
    expect(await points()).toEqual([1, 8])
    await voidTicket(id)
    // The void takes the 5 from the second, who holds them by then, and not from the first, who
    // made the purchase.
    expect(await points()).toEqual([1, 3])
  })

  // What stands in the way, and the words of the refusal that belongs to it.
  test.each([
    ["instalments", "tiene abonos a crédito ya recibidos"],
    ["an advance", "fue pagada con su anticipo"],
    ["an open credit", "No se puede quitar el cliente"],
  ])("is refused for %s, and the notes with it", async (obstacle, message) => {
    const customer_id = await addCustomer({ advance_balance: 2000 })
    // The advance pays the whole 2000, otherwise the whole sum is owed on credit.
    const terms = obstacle === "an advance" ? { payments: [advance(2000)] } : { credit: 2000 }
    const { id } = await sell([item(a, 2)], { customer_id, ...terms })
    // An instalment of 1 is enough to tie the sale to its customer.
    if (obstacle === "instalments")
      await processCreditPayment({ invoice_id: id, amount: 1, payment_method: "CASH" })
    // An open credit only forbids leaving the sale without a customer, so this case passes null
    // where the others name somebody else.
    const other = obstacle === "an open credit" ? null : await addCustomer()
    // The cart also takes one unit off. Stock stays at 98 because the refusal undoes that as well.
    await expect(editTicket(id, cart([item(a)], { customer_id: other }))).rejects.toThrow(message)
    expect(await stockOf(a)).toBe(98)
  })
})
