/*
 * Lets eight simulated cashiers work at the same time on one small shared shop, then checks that
 * money, stock, advances and points still agree. Each cashier draws random steps from a seeded
 * source. The steps create tickets, put their ids in a shared list and act on recent entries of
 * it, so cashiers keep changing the tickets of others. Business refusals are tolerated, and the
 * final state is judged by SQL rules and by stock recomputed from the opening values, which must
 * be read before the first sale. A second test sends each of five operations ten times under one
 * key.
 */
import { randomUUID } from "node:crypto"
import { beforeAll, expect, test } from "vitest"
import { cartOf } from "../../bench/shop/carts.ts"
import { type Chance, seededChance } from "../../bench/shop/chance.ts"
import { fillShop } from "../../bench/shop/fill-shop.ts"
import type { Shop } from "../../bench/shop/shop.ts"
import { Decimal, roundMoney, sum } from "../../common/amounts.ts"
import { BusinessError } from "../../common/business-error.ts"
import type { CorrectionSourceRef } from "../../common/sales/edits.ts"
import type { Tender } from "../../common/sales/tender.ts"
import { auditBooks } from "../../tests/support/books.ts"
import { countDeadlocks, useTestDatabase } from "../../tests/support/database.ts"
import { advance, cash, MY_REGISTER, sell, transfer, viewOf } from "../../tests/support/fixtures/sales.ts"
import { getDataSource } from "../database/data-source.ts"
import { inTransaction } from "../database/transaction.ts"
import { runWithHttpUser } from "../identity/acting-user.ts"
import { createCustomerAdvance } from "../treasury/register/customer-advances.ts"
import { editTicket } from "./corrections/edits.ts"
import { voidTicket } from "./corrections/voids.ts"
import { processPayment } from "./payments/collection.ts"
import { processCreditPayment } from "./payments/instalments.ts"
import { deleteSalePayment } from "./payments/payment-reversal.ts"
import { addPaymentToSale } from "./payments/top-up.ts"
import { getConsolidatedInvoice } from "./tickets/consolidated-invoice.ts"
import { setCustomerPointsConfig } from "./tickets/customer-points.ts"
import { createOrder } from "./tickets/orders.ts"

useTestDatabase()

// A shop so small that its cashiers meet on every product, customer, account and ticket.
let shop: Shop
let openingStock: Map<number, number>
/**
 * Shared by all cashiers and only ever appended to, so its tail holds the newest tickets.
 */
const tickets: number[] = []

const readStock = async () =>
  new Map(
    (await getDataSource().selectFrom("products").select(["id", "stock"]).execute()).map((row) => [
      row.id,
      row.stock,
    ]),
  )

beforeAll(async () => {
  shop = await fillShop({ products: 16, customers: 3, cashiers: 8, tickets: 0, today: 0, purchases: 0 })
  // Set before the first sale, so that the rule comparing customers' points with those awarded by
  // sales has points to compare.
  await inTransaction((tx) => setCustomerPointsConfig(tx, { enabled: true, pesoBase: 1000, perBase: 1 }))
  openingStock = await readStock()
})

/**
 * The same product may be drawn twice, and quantities may be fractions. 0.333 of a price of 55 is
 * 18.315, so the total is rounded once more before it is charged.
 */
function drawCart(chance: Chance) {
  const purchases = Array.from({ length: chance.between(1, 5) }, () => ({
    product: chance.pick(shop.products),
    quantity: chance.pick([1, 2, 3, 0.333, 1.25]),
  }))
  const cart = cartOf(purchases)
  return { ...cart, total: roundMoney(cart.total) }
}

/** Tenders of every kind and in any order that add up to the amount. */
function drawTenders(amount: number, chance: Chance): Tender[] {
  const first = roundMoney(amount * chance.fraction())
  const second = roundMoney((amount - first) * chance.fraction())
  // The last part is whatever the first two leave, so rounding cannot make the sum drift: 100 with
  // fractions 0.5 and 0.5 gives 50, 25 and 25. Parts of zero are dropped, and an amount of zero
  // yields no tenders at all.
  return [first, second, roundMoney(sum([amount, -first, -second]))]
    .filter((part) => part > 0)
    .map((part) => {
      if (chance.oneIn(8)) return advance(part)
      // Cash is handed over with 50 too much and 50 back as change, so its net worth is still the
      // part.
      return chance.oneIn(2) ? cash(roundMoney(part + 50), 50) : transfer(part, chance.pick(shop.banks).id)
    })
}

const drawAccount = (chance: Chance): CorrectionSourceRef | null =>
  chance.pick([
    null,
    MY_REGISTER,
    { type: "wallet", id: shop.walletId, name: "" },
    { type: "bank", ...chance.pick(shop.banks) },
  ])

/**
 * Reads the ticket as it is now. Another cashier may change it before the caller acts, so amounts
 * taken from this view can be stale, which is one source of the refusals.
 */
const recentTicket = (chance: Chance) => viewOf(chance.pick(tickets.slice(-10)))

async function collect(chance: Chance, invoice_id: number) {
  const { total, customerId } = await viewOf(invoice_id)
  // Credit needs a customer. Of a total of 900 it is 900, 450 or 300, and at 900 nothing is left
  // for tenders, so the payment list is empty.
  const credit_amount = customerId && chance.oneIn(2) ? roundMoney(total / chance.between(1, 3)) : 0
  const payments = drawTenders(roundMoney(total - credit_amount), chance)
  const request = { invoice_id, amount_due: total, payments, is_credit: credit_amount > 0, credit_amount }
  return processPayment({ ...request, client_operation_id: randomUUID() })
}

/**
 * The keys also serve as the names to draw from and as the set of steps that must succeed, so an
 * entry added here is drawn and checked without further changes.
 */
const STEPS = {
  async sale(chance: Chance) {
    const customer_id = chance.oneIn(5) ? null : chance.pick(shop.customers).id
    const { invoice_id } = await createOrder({ ...drawCart(chance), customer_id })
    // Listed before it is collected, so others can edit, void or pay the order while its payment
    // is still under way.
    tickets.push(invoice_id)
    await collect(chance, invoice_id)
  },
  async edit(chance: Chance) {
    const { id, customerId } = await recentTicket(chance)
    await editTicket(id, {
      ...drawCart(chance),
      customer_id: chance.oneIn(3) ? chance.pick(shop.customers).id : customerId,
      credit_correction_source: drawAccount(chance),
      debit_correction_source: drawAccount(chance),
    })
  },
  async instalment(chance: Chance) {
    const { id, balanceDue } = await recentTicket(chance)
    // Spread after the default CASH below, so a transfer replaces it and an empty object leaves
    // it.
    const way = chance.oneIn(2)
      ? ({ payment_method: "TRANSFER", bank_id: chance.pick(shop.banks).id } as const)
      : {}
    await processCreditPayment({
      invoice_id: id,
      amount: balanceDue / chance.between(1, 2),
      payment_method: "CASH",
      ...way,
    })
  },
  async reversal(chance: Chance) {
    // A ticket without payments leads to id 0, so that case ends in a refusal rather than in a
    // crash here.
    await deleteSalePayment({ payment_id: chance.pick((await recentTicket(chance)).payments)?.id ?? 0 })
  },
  async topUp(chance: Chance) {
    const { id, balanceDue } = await recentTicket(chance)
    await addPaymentToSale({ invoice_id: id, payments: drawTenders(balanceDue, chance) })
  },
  async void(chance: Chance) {
    await voidTicket((await recentTicket(chance)).id)
  },
  async deposit(chance: Chance) {
    const destination = { destinationType: "bank", destinationId: chance.pick(shop.banks).id } as const
    await createCustomerAdvance({
      customerId: chance.pick(shop.customers).id,
      amount: 20_000,
      description: "",
      ...destination,
    })
  },
}

/** Of each ticket: what its customer handed over, less what its edits gave back, and how much of that was advance. */
const HELD = `
  select t.customer_id, t.is_deleted,
    (select coalesce(sum(amount_due), 0) from sale_payments where invoice_id = t.id and not is_voided)
    + (select coalesce(sum(case note_type when 'DEBIT' then total else -total end), 0)
       from credit_notes n join correction_sources s on s.credit_note_id = n.id where original_invoice_id = t.id) as money,
    (select coalesce(sum(amount_due), 0) from sale_payments
     where invoice_id = t.id and not is_voided and payment_method = 'ADVANCE') as advance
  from sale_invoices t`

/**
 * Each query selects what breaks its rule, so no rows means that it holds. Advances are subtracted
 * from the money held because a deposit of 20,000 raises a bank and the customer's advance alike,
 * without any sale. A voided ticket gives back advance only up to the money it still held: with
 * 300 paid by advance and 200 held, 100 counts as used.
 */
const RULES_OF_SALES = {
  "the shop holds what its sales brought, and nothing of a voided one": `
    select 0 as id
    where (select sum(balance) from cash_register) + (select sum(balance) from banks) + (select sum(balance) from wallets)
      - (select sum(advance_balance) from customers)
      <> (select sum(money) from (${HELD}) held where not is_deleted)`,
  "no sale is credited for more than it charged": `
    select id from sale_invoices t
    where (select sum(case note_type when 'CREDIT' then total else -total end) from credit_notes where original_invoice_id = t.id)
      > (select sum(total) from sale_invoice_lines where invoice_id = t.id)`,
  "an advance is what was left less what was used": `
    select id from customers c
    where advance_balance <> (select coalesce(sum(amount), 0) from customer_advances where customer_id = c.id) - (
      select coalesce(sum(advance - case when is_deleted then least(advance, money) else 0 end), 0)
      from (${HELD}) held where customer_id = c.id)`,
  "points are those of the customer's sales": `
    select id from customers c
    where points <> (select coalesce(sum(points_awarded), 0) from sale_invoices where customer_id = c.id)`,
}

/** Every stock is its opening value less what the sales that stand still hold. */
async function expectedStock() {
  const stock = new Map(openingStock)
  const sales = await getDataSource()
    .selectFrom("sale_invoices")
    .select("id")
    .where("ticket_type", "=", "SALE")
    .execute()
  for (const sale of await Promise.all(sales.map(({ id }) => getConsolidatedInvoice(id)))) {
    for (const line of sale!.lines) {
      for (const { component_product_id: id, quantity } of shop.products.find(
        (row) => row.id === line.item_id,
      )!.takes) {
        // A line of 1.25 of an item that takes 2 of a component lowers an opening 10 to 7.5.
        // Decimal keeps fractions such as 0.333 from adding float errors that would fail the exact
        // comparison.
        stock.set(id, new Decimal(line.quantity).times(-quantity).plus(stock.get(id)!).toNumber())
      }
    }
  }
  return stock
}

test("eight cashiers do anything at once, and the books add up", async () => {
  // Ten entries, of which sale fills three and edit two, so new tickets keep arriving for the
  // other steps to use.
  const names = ["sale", "sale", "edit", ...Object.keys(STEPS)] as (keyof typeof STEPS)[]
  const succeeded = new Set<string>()
  await Promise.all(
    shop.cashiers.map((cashier, seed) =>
      runWithHttpUser(cashier, async () => {
        // Each cashier has a repeatable stream of draws, but the order in which the cashiers
        // interleave still varies between runs.
        const chance = seededChance(seed * 7919)
        for (let count = 0; count < 70; count++) {
          // Starting with a sale gives the later steps a ticket to pick.
          const name = count === 0 ? "sale" : chance.pick(names)
          // Much is refused, since others get there first. Anything else is a fault.
          await STEPS[name](chance).then(
            () => succeeded.add(name),
            (error) => error instanceof BusinessError || Promise.reject(error),
          )
        }
      }),
    ),
  )
  // Every kind of step must have succeeded at least once; otherwise a run of mere refusals would
  // pass.
  expect(succeeded).toEqual(new Set(names))
  expect(await auditBooks(RULES_OF_SALES)).toEqual({})
  expect(await readStock()).toEqual(await expectedStock())
  expect(await countDeadlocks()).toBe(0)
})

test("the same key ten times at once does its work once", () =>
  runWithHttpUser(shop.owner, async () => {
    const cartWith = (quantity: number) => cartOf([{ product: shop.products[0]!, quantity }])
    const customer_id = shop.customers[0]!.id
    const { id, paymentIds } = await sell(cartWith(4).items, { credit: 1000, customer_id })
    // These run one after another on the same ticket, so their order matters: the instalment needs
    // the open credit, and the void comes last because it ends the ticket.
    const operations = [
      (key: object) => processCreditPayment({ invoice_id: id, amount: 10, payment_method: "CASH", ...key }),
      (key: object) => deleteSalePayment({ payment_id: paymentIds[0]!, ...key }),
      (key: object) => addPaymentToSale({ invoice_id: id, payments: [cash(10)], ...key }),
      (key: object) =>
        editTicket(id, { ...cartWith(5), customer_id, debit_correction_source: MY_REGISTER, ...key }),
      (key: { client_operation_id: string }) => voidTicket(id, null, key.client_operation_id),
    ]
    for (const operation of operations) {
      // Made once per operation and outside the ten calls, which must share it.
      const key = { client_operation_id: randomUUID() }
      const outcomes = await Promise.all(
        Array.from({ length: 10 }, () =>
          operation(key).then(
            () => "done",
            (error) => error.code,
          ),
        ),
      )
      // Sorting makes the winner's position irrelevant; capitals sort before small letters, so
      // "done" comes last.
      expect(outcomes.sort()).toEqual([...Array(9).fill("DUPLICATE_OPERATION"), "done"])
    }
    // A repeat that had left a second payment or document behind would raise these counts.
    expect(await viewOf(id)).toMatchObject({ payments: { length: 3 }, documents: { length: 3 } })
    expect(await auditBooks(RULES_OF_SALES)).toEqual({})
  }))
