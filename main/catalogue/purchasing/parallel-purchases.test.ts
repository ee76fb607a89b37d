/*
 * Lets eight cashiers draw random steps at the same time in one small shop, then audits the tables
 * for rows that do not add up; a second test sends each operation ten times with one key. Both use
 * the shop, partners and accounts that beforeAll fills. The steps also share the list of
 * purchases: the purchase step adds to it, and receipts, payments, edits and archives pick from
 * it. Refusals by a business rule are part of the run, while other errors or a deadlock fail it.
 */
import { randomUUID } from "node:crypto"
import { beforeAll, expect, test } from "vitest"
import { cartOf } from "../../../bench/shop/carts.ts"
import { type Chance, seededChance } from "../../../bench/shop/chance.ts"
import { fillShop } from "../../../bench/shop/fill-shop.ts"
import { addSuppliersAndCarriers, purchaseLineOf } from "../../../bench/shop/purchases.ts"
import type { Shop } from "../../../bench/shop/shop.ts"
import { BusinessError } from "../../../common/business-error.ts"
import { auditBooks } from "../../../tests/support/books.ts"
import { countDeadlocks, useTestDatabase } from "../../../tests/support/database.ts"
import { editOf } from "../../../tests/support/fixtures/purchases.ts"
import { cash, sell, transfer } from "../../../tests/support/fixtures/sales.ts"
import { runWithHttpUser } from "../../identity/acting-user.ts"
import { createAccount } from "../../treasury/banks/bank-accounts.ts"
import { processCarrierPayment } from "./carrier-payments.ts"
import { archivePurchase } from "./purchases/archive.ts"
import { createPurchase } from "./purchases/creation.ts"
import { editPurchase } from "./purchases/edit.ts"
import { processBulkPayments, processPurchasePayment } from "./purchases/payments.ts"
import { receivePurchase } from "./purchases/receipt.ts"
import { loadFullPurchase } from "./purchases/views.ts"

useTestDatabase()

// A shop so small that its people meet on every product, account, supplier and purchase.
let shop: Shop
let partners: Awaited<ReturnType<typeof addSuppliersAndCarriers>>
/**
 * The order counts: the freight step pays from the first account, which must be a bank, and the
 * second test from the second, which must be a wallet.
 */
let accounts: { type: string; id: number }[]
const purchases: number[] = []

beforeAll(async () => {
  shop = await fillShop({ products: 16, customers: 1, cashiers: 8, tickets: 0, today: 0, purchases: 0 })
  await runWithHttpUser(shop.owner, async () => {
    partners = await addSuppliersAndCarriers()
    const opening = { name: "Compras", account_number: "1", account_type: "savings", initial_balance: 1e9 }
    accounts = [
      { type: "bank", id: (await createAccount("bank", opening)).id },
      { type: "wallet", id: (await createAccount("wallet", opening)).id },
      { type: "bank", id: shop.banks[0]!.id },
      { type: "cash_register", id: 0 },
    ]
  })
})

const several = <Item>(chance: Chance, draw: () => Item) => Array.from({ length: chance.between(1, 4) }, draw)

/**
 * Products with a recipe are not bought here but do get sold in the sale step, so their costs have
 * to follow from those of the parts bought.
 */
const drawLines = (chance: Chance) =>
  several(chance, () => purchaseLineOf(chance.pick(shop.products.filter(({ recipe }) => !recipe)), chance))

const drawFreight = (chance: Chance) => chance.pick([0, 2000.5, 9000])

function drawAccount(chance: Chance, field = "source") {
  const { type, id } = chance.pick(accounts)
  return { [`${field}_type`]: type, [`${field}_id`]: id }
}

/**
 * Keeping to the last six purchases makes people meet on the same rows. The purchase is read
 * before the step's own operation begins, so others may change it in between and the step may then
 * be refused.
 */
const recent = (chance: Chance) => loadFullPurchase(chance.pick(purchases.slice(-6)))

const STEPS = {
  async purchase(chance: Chance) {
    const freight = { carrier_id: chance.pick(partners.carriers), transport_cost: drawFreight(chance) }
    purchases.push(
      await createPurchase({
        supplier_id: chance.pick(partners.suppliers),
        lines: drawLines(chance),
        ...freight,
      }),
    )
  },
  receipt: async (chance: Chance) => receivePurchase((await recent(chance)).id, { received_by: "Luis" }),
  async payment(chance: Chance) {
    const { id, credit } = await recent(chance)
    // Half the draws pay the whole balance; dividing by 3 or 70 gives part payments whose amounts
    // may run past the cent, as 100 / 3 does.
    await processPurchasePayment(id, {
      amount: credit!.balance / chance.pick([1, 1, 3, 70]),
      ...drawAccount(chance),
    })
  },
  batch: (chance: Chance) =>
    processBulkPayments({
      payments: several(chance, () => ({
        purchase_id: chance.pick(purchases.slice(-6)),
        amount: 333.33,
        ...drawAccount(chance),
      })),
    }),
  async freight(chance: Chance) {
    const { carrier_credit: credit } = await recent(chance)
    const from = chance.pick([
      { payment_method: "CASH" },
      { payment_method: "BANK", bank_id: accounts[0]!.id },
    ])
    await processCarrierPayment({
      carrier_credit_id: credit?.id,
      amount: (credit?.balance ?? 0) / chance.between(1, 2),
      ...from,
    })
  },
  // Lines are removed, kept or redrawn, and so is the freight, so an edit can bring either side
  // below what was already paid. Hence one refund account for the supplier's side and another for
  // the carrier's.
  async edit(chance: Chance) {
    const purchase = await recent(chance)
    await editPurchase(purchase.id, {
      ...editOf(purchase, {
        lines: chance.pick([[], purchase.lines, drawLines(chance)]),
        transport_cost: drawFreight(chance),
      }),
      ...drawAccount(chance, "refund_source"),
      ...drawAccount(chance, "refund_carrier_source"),
    })
  },
  archive: async (chance: Chance) =>
    archivePurchase((await recent(chance)).id, drawAccount(chance, "refund_source")),
  sale(chance: Chance) {
    const { items, total } = cartOf(
      several(chance, () => ({ product: chance.pick(shop.products), quantity: 2 })),
    )
    return sell(items, { payments: [transfer(100, shop.banks[0]!.id), cash(total - 100)] })
  },
}

const paidFor = (purchase: string) => `(
  select coalesce(sum(amount), 0) from (
    select amount from purchase_payments where purchase_id = ${purchase}.id
    union all select amount from carrier_payments join carrier_credits c on c.id = carrier_credit_id
    where c.purchase_id = ${purchase}.id) paid)`

/**
 * Each query returns the ids that break its rule, so no rows means that it holds. For the first,
 * 500 paid and 200 given back by an edit leave a paid amount of 300, and 300 + 200 is 500; once
 * archived it is 0 + 500. The ending "( |$)" keeps purchase 12 from matching purchase 120. For
 * stock, a receipt of 10 units counts 10 from the lines and -10 from the movement. For costs, the
 * last change is compared with the product's present cost.
 */
const RULES_OF_PURCHASES = {
  "what was paid for a purchase stands paid or has come back": `
    select p.id from purchases p join purchase_credits c on c.purchase_id = p.id
      left join carrier_credits freight on freight.purchase_id = p.id
    where ${paidFor("p")} <> case when is_deleted then 0 else c.paid_amount + coalesce(freight.paid_amount, 0) end + (
      select coalesce(sum(amount), 0) from (
        select amount, description from financial_movements union all select amount, description from cash_register_log
      ) moved where description ~ ('^Reembolso .* compra ' || purchase_number || '( |$)'))`,
  "a purchase has put into stock what its lines say, while it stands received": `
    select id from (
      select purchase_id as id, product_id, unit_qty as units from purchase_lines join purchases p on p.id = purchase_id
      where status = 'RECEIVED' and not is_deleted
      union all select reference_id, product_id, stock_before - stock_after from inventory_movements
      where reference_type = 'purchase') both_sides
    group by id, product_id having sum(units) <> 0`,
  "each change of a cost leads to the next, and the last to the cost": `
    select product_id as id from (
      select h.*, lead(cost_before, 1, p.cost) over (partition by product_id order by h.id) as found_next
      from product_cost_history h join products p on p.id = h.product_id) chain
    where cost_after <> found_next`,
  "a combo costs what its recipe does": `
    select combo.id from products combo join combo_components on combo_product_id = combo.id
      join products part on part.id = component_product_id
    group by combo.id having combo.cost <> sum(part.cost * quantity)`,
}

test("eight people buy, pay, correct and sell at once, and the books add up", async () => {
  // The first five names come up again among the keys, so each is drawn 2 times in 13, and batch,
  // freight and archive once in 13. Rarer archives leave more purchases open to the other steps.
  const names = [
    "sale",
    "receipt",
    "payment",
    "edit",
    "purchase",
    ...Object.keys(STEPS),
  ] as (keyof typeof STEPS)[]
  const succeeded = new Set<string>()
  await Promise.all(
    shop.cashiers.map((cashier, seed) =>
      runWithHttpUser(cashier, async () => {
        // Each person has a fixed seed, so the chances repeat from run to run, though the way the
        // steps interleave does not.
        const chance = seededChance(seed * 7919)
        for (let count = 0; count < 60; count++) {
          // Everyone begins with a purchase, so that the list is not empty when a later step picks
          // from it.
          const name = count === 0 ? "purchase" : chance.pick(names)
          try {
            await STEPS[name](chance)
            succeeded.add(name)
          } catch (error) {
            // Much is refused, since others get there first. Anything else is a fault.
            if (!(error instanceof BusinessError)) throw error
          }
        }
      }),
    ),
  )
  // A run in which some step was refused every time would prove nothing about it, so each must
  // have got through at least once.
  expect(succeeded).toEqual(new Set(names))
  expect(await auditBooks(RULES_OF_PURCHASES)).toEqual({})
  expect(await countDeadlocks()).toBe(0)
})

test("the same key ten times at once does its work once", () =>
  runWithHttpUser(shop.owner, async () => {
    const chance = seededChance(1)
    const terms = {
      lines: drawLines(chance),
      invoice_date: "2025-03-10",
      carrier_id: partners.carriers[0],
      transport_cost: 90,
    }
    const wallet = accounts[1]!.id
    const payment = { amount: 10, source_type: "wallet", source_id: wallet }
    let id = 0
    const operations = [
      async (key: object) => {
        // Only the call that wins gets past the await and sets the id, which the later operations
        // read when they run.
        id = await createPurchase({ supplier_id: partners.suppliers[0], ...terms, ...key })
      },
      (key: object) => receivePurchase(id, { received_by: "Luis", ...key }),
      (key: object) => processPurchasePayment(id, { ...payment, ...key }),
      (key: object) => processBulkPayments({ payments: [{ purchase_id: id, ...payment }], ...key }),
      (key: object) => editPurchase(id, { ...terms, transport_cost: 80, ...key }),
      (key: object) =>
        archivePurchase(id, {
          refund_source_type: "wallet",
          refund_source_id: wallet,
          force_stock_adjustment: true,
          ...key,
        }),
    ]
    for (const operation of operations) {
      const key = { client_operation_id: randomUUID() }
      const outcomes = await Promise.allSettled(Array.from({ length: 10 }, () => operation(key)))
      // Fulfilled calls drop out of the list, so nine codes mean that exactly one of the ten went
      // through.
      expect(
        outcomes.flatMap((outcome) => (outcome.status === "rejected" ? outcome.reason.code : [])),
      ).toEqual(Array(9).fill("DUPLICATE_OPERATION"))
    }
    // One row comes from the single payment and one from the batch; both outlast the archive,
    // which records its refunds apart.
    expect((await loadFullPurchase(id)).payments).toHaveLength(2)
    expect(await auditBooks()).toEqual({})
  }))
