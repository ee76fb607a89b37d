/*
 * Runs each action together with its undoing and demands that what the shop reports is the same
 * afterwards. A case first prepares what must stand before, then hands back a function that goes
 * there and back. Between the two, the routes in `READS` are asked and their answers flattened
 * into a map from path to plain value, and this is done again at the end. The two maps are
 * compared key by key, so a stray balance, stock or debt shows up by its path. The cases share one
 * database, product, customer, bank and wallet, so each must leave them as it found them.
 */
import { beforeAll, expect, test } from "vitest"
import { fillShop } from "../../../bench/shop/fill-shop.ts"
import { businessToday } from "../../../common/business-day.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { line, openPurchasing } from "../../../tests/support/fixtures/purchases.ts"
import { advance, cash, MY_REGISTER, sell, transfer } from "../../../tests/support/fixtures/sales.ts"
import { addBank, addCustomer, addWallet, cart, item } from "../../../tests/support/fixtures/shop.ts"
import { setCurrentUser } from "../../identity/acting-user.ts"

useTestDatabase()
const { send, catalogue, addSupplier, addCarrier, buy, owe, receive, pay, payFreight, edit } =
  await openPurchasing()

/**
 * Set in `beforeAll`, after the module has loaded. Whatever uses them must therefore be a function
 * that is called later, as the cases and the two wallet helpers are.
 */
let customer_id: number, bank: number, wallet: number, product: number
beforeAll(async () => {
  const { owner } = await fillShop({ products: 10, customers: 5, tickets: 20, today: 20, purchases: 6 })
  setCurrentUser(owner)
  // Points are on from the start, so the sales below are made with them. The case that turns them
  // off puts them back on.
  await setPoints(true)
  customer_id = await addCustomer({ advance_balance: 50_000 })
  ;[bank, wallet] = [await addBank(500_000), await addWallet(500_000)]
  product = await catalogue.create({ cost: 600, stock: 100 })
})

/**
 * Taken once, so that both readings of a case ask for the same day. The two strings exist because
 * the routes name their range differently.
 */
const today = businessToday()
const [days, range] = [`from=${today}&to=${today}`, `dateFrom=${today}&dateTo=${today}`]

/** Everything that a shop is told of itself, but for its logs. */
const READS = [
  "/inventory?include_archived=true",
  "/customers?include_archived=true",
  "/customers/analytics",
  "/employees?includeArchived=true",
  "/banks",
  "/wallets",
  "/packagings",
  "/categories",
  "/suppliers",
  "/suppliers/analytics",
  "/purchases",
  "/carriers",
  "/carriers/analytics",
  "/expenses",
  "/fixed-expenses",
  "/delivery-companies?include_archived=true",
  "/deliveries",
  "/sales?limit=200",
  "/cash-register/balance",
  "/treasury/accounts",
  "/cash-sources",
  "/pos-data/items",
  "/pos-data/customers",
  "/pos-data/cash-summary",
  "/dashboard/today",
  "/dashboard/today-by-cashier",
  "/dashboard/top-products",
  "/dashboard/break-even-progress",
  `/dashboard/performance?${days}`,
  `/dashboard/expense-impact?${days}`,
  `/pos-reports/sales?${range}`,
  `/pos-reports/dashboard-sales?${range}`,
  "/pos-reports/comparative",
  "/reports/daily-closure",
  `/reports/extended-summary?${days}`,
  "/reports/sales-by-hour",
  "/reports/credits",
  `/reports/customers-rfm?${days}`,
] as const

/** The papers of what was taken back stay, and are counted. */
const isKept = (row: Record<string, unknown> | null) =>
  row?.rowType === "NOTE" || row?.isDeleted || row?.is_deleted || row?.is_archived
/**
 * Tested anywhere in a flattened path and without regard to case. `/customers 12 updated_at` is
 * left out, and `expenses total` also covers longer keys that begin that way.
 */
const KEPT =
  /updated_?(at|by)|notes?_?(count|types)|void(ed)?_count|(credit|debit)Notes|expenses total|total_purchases/i

/**
 * Path to plain value. Objects are never stored, which is why `!==` is enough to compare two
 * readings.
 */
type Known = Map<string, unknown>

/**
 * Walks down an answer and records only its leaves, each under the keys that lead to it. In an
 * array at `/banks`, `{ id: 7, balance: 500 }` becomes `/banks 7 balance` with 500. An empty list
 * or object leaves no entry.
 */
function note(known: Known, path: string, value: unknown): void {
  if (typeof value !== "object" || value === null) return void (KEPT.test(path) || known.set(path, value))
  // For an array the keys are its indexes, which serve as names only when a row has neither an
  // `id` nor a `customerId`.
  for (const [key, part] of Object.entries(value)) {
    // Rows are named by their own id, so a changed order is no difference. Rows without an id are
    // compared by position. Kept rows are skipped only inside arrays, with everything beneath
    // them.
    if (!Array.isArray(value)) note(known, `${path} ${key}`, part)
    else if (!isKept(part)) note(known, `${path} ${part?.id ?? part?.customerId ?? key}`, part)
  }
}

async function readShop(): Promise<Known> {
  const known: Known = new Map()
  // The query is cut from the name. This works while no two entries of `READS` share the part
  // before the question mark, since one would then overwrite the other.
  await Promise.all(READS.map(async (path) => note(known, path.split("?")[0]!, await send(`GET ${path}`))))
  return known
}

/** What the shop knew before and what it knows now, where these differ. */
function differences(before: Known, after: Known) {
  // Keys of both readings, so that a row that vanished is found as well as one that is new. The
  // missing side reads as `undefined`.
  const paths = new Set([...before.keys(), ...after.keys()])
  return Object.fromEntries(
    [...paths]
      .filter((path) => before.get(path) !== after.get(path))
      .map((path) => [path, `${before.get(path)} → ${after.get(path)}`]),
  )
}

/**
 * A function, because `wallet` has no value yet when the module loads. Goods and freight are
 * refunded separately, and both go to the same wallet.
 */
const intoWallet = () =>
  ({
    refund_source_type: "wallet",
    refund_source_id: wallet,
    refund_carrier_source_type: "wallet",
    refund_carrier_source_id: wallet,
  }) as const
const fromWallet = () => ({ source_type: "wallet", source_id: wallet }) as const

const setPoints = (enabled: boolean) =>
  send("PUT /app-settings/customer-points", { enabled, pesoBase: 100, perBase: 1 })
const voidSale = (id: number) => send(`POST /sales/${id}/void`, {})
/**
 * Sends the whole cart again with the new quantity. The register is named for both directions of
 * correction, as the cases lower a sale and then raise it.
 */
const editSale = (id: number, quantity: number, customer = customer_id) =>
  send(`PUT /sales/${id}`, {
    ...cart([item(product, quantity)], { customer_id: customer }),
    credit_correction_source: MY_REGISTER,
    debit_correction_source: MY_REGISTER,
  })

/** Each makes what stands before, and answers the thing with its way back. */
const PAIRS: Record<string, () => Promise<() => Promise<unknown>>> = {
  "an order that is voided": async () => async () => {
    // The order is made inside the returned function, so the first reading knows nothing of it,
    // and the second may not either.
    const { invoice_id } = await send("POST /sales", cart([item(product, 2)], { customer_id }))
    await voidSale(invoice_id)
  },
  "a sale paid in three ways, and voided": async () => async () => {
    const payments = [cash(2000, 500), transfer(500, bank), advance(1000)]
    await voidSale((await sell([item(product, 3)], { customer_id, payments })).id)
  },
  "a sale on credit that is voided after an instalment": async () => async () => {
    const { id } = await sell([item(product, 3)], { customer_id, credit: 2000 })
    // The void has two things to undo here: the 700 already collected and the 1300 of the credit
    // still open.
    await send("POST /credits", { invoice_id: id, amount: 700, payment_method: "CASH" })
    await voidSale(id)
  },
  "a sale that is voided while points are off": async () => async () => {
    const { id } = await sell([item(product, 3)], { customer_id })
    // The sale was made with points on. Its void has to take back what it gave, even though the
    // setting is off by then.
    await setPoints(false)
    await voidSale(id)
    await setPoints(true)
  },
  "goods that are brought back and taken again": async () => {
    // This sale belongs to the state before, so it is made outside the returned function. Going
    // from 3 to 1 and back to 3 must leave stock, money and points where they were.
    const { id } = await sell([item(product, 3)], { customer_id })
    return async () => {
      await editSale(id, 1)
      await editSale(id, 3)
    }
  },
  "another customer for a sale whose instalment was reversed": async () => {
    const { id } = await sell([item(product, 4)], { customer_id, credit: 2000 })
    const other = await addCustomer()
    const { payment_id } = await send("POST /credits", {
      invoice_id: id,
      amount: 700,
      payment_method: "CASH",
    })
    // Reversed before the first reading, so the sale enters the comparison with its full credit of
    // 2000 and a payment that no longer counts. Both customers are read, so a debt left with the
    // wrong one would show.
    await send(`DELETE /sales/${id}/payments/${payment_id}`)
    return async () => {
      await editSale(id, 4, other)
      await editSale(id, 4)
    }
  },
  "a payment that is reversed and collected again": async () => {
    const { id, paymentIds } = await sell([item(product, 4)], { customer_id })
    return async () => {
      await send(`DELETE /sales/${id}/payments/${paymentIds[0]}`)
      // The 4000 must equal the payment that was removed, or the sale and the register would
      // differ afterwards.
      await send(`POST /sales/${id}/collect`, { payments: [cash(4000)] })
    }
  },
  "a purchase that is received, paid and archived": async () => {
    // Supplier and carrier remain after the purchase is archived, so they must exist before the
    // first reading.
    const [supplier_id, carrier_id] = [await addSupplier(), await addCarrier()]
    return async () => {
      const freight = { carrier_id, transport_cost: 3000 }
      const purchase = await buy([line(product, 10, 900)], { supplier_id, ...freight })
      await receive(purchase)
      // The goods are paid in full, 10 at 900 being 9000, but the freight only with 1000 of its
      // 3000. Archiving must give 10000 back to the wallet and also drop the 2000 still owed to
      // the carrier.
      await pay(purchase, 9000, wallet)
      await payFreight(purchase, 1000, wallet)
      await send(`PUT /purchases/${purchase.id}/archive`, intoWallet())
    }
  },
  "payments that a correction of their purchase gives back, made again": async () => {
    const purchase = await owe(9000, 3000)
    await pay(purchase, 9000, wallet)
    await payFreight(purchase, 3000, wallet)
    const lines = (total: number) => [line(purchase.lines[0]!.product_id, 1, total)]
    return async () => {
      // Lowering 9000 to 900 and 3000 to 300 gives back 8100 and 2700, which are then paid again
      // below. The second edit starts from the purchase that the first one returned, and names no
      // refund because its totals rise.
      const lowered = await edit(purchase, { lines: lines(900), transport_cost: 300, ...intoWallet() })
      const restored = await edit(lowered, { lines: lines(9000), transport_cost: 3000 })
      await pay(restored, 8100, wallet)
      await payFreight(restored, 2700, wallet)
    }
  },
  "an expense that is voided": async () => async () => {
    const { id } = await send("POST /expenses", { amount: 5000, description: "Hielo", ...fromWallet() })
    await send(`POST /expenses/${id}/void`, {})
  },
  "a fixed expense's payment that is voided": async () => {
    // Two and a half days back with a period of one day, so that there is already a period to pay.
    const start_date = new Date(Date.now() - 2.5 * 86_400_000).toISOString()
    const { id } = await send("POST /fixed-expenses", {
      name: "Arriendo",
      amount: 100,
      period_unit: "day",
      period_quantity: 1,
      start_date,
    })
    const [due] = await send(`GET /fixed-expenses/${id}/periods`)
    return async () => {
      await send(`POST /fixed-expenses/${id}/periods/pay`, {
        period_ids: [due.id],
        amount: 100,
        ...fromWallet(),
      })
      // The periods are read again because the payment appears in them only now. Its id is that of
      // an expense, so it is voided through the expenses.
      const [{ payments }] = await send(`GET /fixed-expenses/${id}/periods`)
      await send(`POST /expenses/${payments[0].id}/void`, {})
    }
  },
  "a delivery that is archived": async () => {
    const company = await send("POST /delivery-companies", { name: "Rayo", address: "", phones: ["300"] })
    // The company and the sale stay, so only the delivery itself is made and archived between the
    // readings.
    const { id: invoice_id } = await sell([item(product)])
    return async () => {
      const { id } = await send("POST /deliveries", {
        delivery_company_id: company.id,
        amount: 500,
        payment_method: "cash_register",
        destination_address: "Calle 1",
        recipient_name: "Rosa",
        invoice_id,
      })
      await send(`PUT /deliveries/${id}/archive`)
    }
  },
  "money that goes to the bank and comes back": async () => async () => {
    const accounts = { sourceType: "wallet", sourceId: wallet, destinationType: "bank", destinationId: bank }
    await send("POST /accounts/transfer", { amount: 700, ...accounts })
    await send("POST /accounts/transfer", {
      amount: 700,
      sourceType: "bank",
      sourceId: bank,
      destinationType: "wallet",
      destinationId: wallet,
    })
  },
  "a product's price, stock and packaging": async () => {
    const packaging_id = await catalogue.createPackaging(6)
    // Read before anything changes, since the second edit writes exactly these values back.
    const { prices, stock } = await catalogue.read(product)
    return async () => {
      const [price] = prices
      // The price is copied before it is changed. `prices` itself keeps the old figure for the
      // edit that follows.
      await catalogue.edit(product, { packaging_id, stock: 2, prices: [{ ...price!, sale_price: 9 }] })
      await catalogue.edit(product, { packaging_id: null, stock, prices })
    }
  },
  "an employee who is archived and restored": async () => {
    const login = { login_enabled: true, username: "eva", password: "clave-larga", role_id: 1 }
    const { id } = await send("POST /employees", { name: "Eva", ...login })
    return async () => {
      await send(`PUT /employees/${id}/archive`)
      await send(`PUT /employees/${id}/restore`)
    }
  },
  "a customer who is archived and restored": async () => async () => {
    // One after the other, archived first: the customer must end up active.
    for (const is_archived of [true, false])
      await send(`PATCH /customers/${customer_id}/archive`, { is_archived })
  },
}

// The order matters: prepare, read, act, read. Comparing with an empty object makes a failure list
// each differing path as `old → new`.
test.each(Object.keys(PAIRS))("%s: the shop is as it was", async (name) => {
  const thereAndBack = await PAIRS[name]!()
  const before = await readShop()
  await thereAndBack()
  expect(differences(before, await readShop())).toEqual({})
})
