/*
 * Makes sales through the application's own order and payment functions and reads back what they
 * left. The acting user must be set before sell runs, which useFreshSeller does ahead of each
 * test. The tender helpers build the payments that sell accepts, and the id it returns is what
 * viewOf and timelineOf take.
 */
import { beforeEach } from "vitest"
import type { CorrectionSourceRef } from "../../common/sales/edits.ts"
import type { OrderItem } from "../../common/sales/orders.ts"
import type { Tender } from "../../common/sales/tender.ts"
import { type CurrentUser, setCurrentUser } from "../../main/access/acting-user.ts"
import { getDataSource } from "../../main/database/data-source.ts"
import { processPayment } from "../../main/sales/collection.ts"
import { createOrder } from "../../main/sales/orders.ts"
import { getTicketById } from "../../main/sales/ticket-view.ts"
import { addUser, cart } from "./shop.ts"

/** Signs a new user in for each test, so that register and ledger hold only what that test did. */
export function useFreshSeller(): CurrentUser {
  // One object, refilled before each test, so a reference taken while the tests are being declared
  // shows the current seller. Its fields are empty until the first test starts.
  const seller = {} as CurrentUser
  beforeEach(async () => setCurrentUser(Object.assign(seller, await addUser("owner"))))
  return seller
}

export const cash = (amount_paid: number, change_amount = 0): Tender => ({
  payment_method: "CASH",
  amount_paid,
  change_amount,
})
export const transfer = (amount_paid: number, bank_id: number): Tender => ({
  payment_method: "TRANSFER",
  amount_paid,
  bank_id,
})
export const advance = (amount_paid: number): Tender => ({ payment_method: "ADVANCE", amount_paid })

export const MY_REGISTER: CorrectionSourceRef = { type: "cash_register", id: 0, name: "Mi Caja" }

/**
 * Given payments go through unchanged, so together with the credit they have to suit the order's
 * total.
 */
interface Terms {
  /** In cash, but for the credit, unless given. */
  payments?: Tender[]
  credit?: number
  customer_id?: number
}

/** Orders the lines and collects them, as the acting user. */
export async function sell(items: OrderItem[], { payments, credit = 0, customer_id }: Terms = {}) {
  const order = cart(items, { customer_id })
  const { invoice_id } = await createOrder(order)
  // An order of 5000 with a credit of 2000 is paid with 3000 in cash; with a credit of 5000 the
  // list of payments stays empty.
  const paid = await processPayment({
    invoice_id,
    amount_due: order.total,
    payments: payments ?? (order.total > credit ? [cash(order.total - credit)] : []),
    is_credit: credit > 0,
    credit_amount: credit,
  })
  return { id: invoice_id, number: paid.sale_number!, paymentIds: paid.payment_ids }
}

export const viewOf = async (id: number) => (await getTicketById(id))!

/**
 * Events without an amount give their type alone, the trailing space trimmed.
 */
export const timelineOf = async (id: number): Promise<string[]> =>
  (await viewOf(id)).statusHistory.map(({ eventType, amount }) => `${eventType} ${amount ?? ""}`.trim())

export const customerRow = (id: number) =>
  getDataSource().selectFrom("customers").selectAll().where("id", "=", id).executeTakeFirstOrThrow()
