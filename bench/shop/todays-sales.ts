/*
 * Fills a shop's current day with tickets by running each through the order, payment and
 * correction services in turn, so every row comes from the services themselves. Fates rotate in
 * list order, and each ticket is finished before the next begins. One source of chance is shared
 * by all of them, so the order of draws shapes the result.
 */
import { businessToday } from "../../common/business-day.ts"
import type { PaymentProcessRequest } from "../../common/sales/payments.ts"
import { runWithHttpUser } from "../../main/identity/acting-user.ts"
import { editTicket } from "../../main/sales/corrections/edits.ts"
import { voidTicket } from "../../main/sales/corrections/voids.ts"
import { processPayment } from "../../main/sales/payments/collection.ts"
import { processCreditPayment } from "../../main/sales/payments/instalments.ts"
import { deleteSalePayment } from "../../main/sales/payments/payment-reversal.ts"
import { createOrder, updateTicketNote } from "../../main/sales/tickets/orders.ts"
import { createCustomerAdvance } from "../../main/treasury/register/customer-advances.ts"
import { cartOf, cashFor, drawPurchases } from "./carts.ts"
import type { Chance } from "./chance.ts"
import type { Shop } from "./shop.ts"

/** Everything that can become of a ticket, in the order in which today's tickets show it. */
const FATES = [
  "cash",
  "order",
  "transfer",
  "credit",
  "edited",
  "mixed",
  "instalment",
  "advance",
  "voided",
  "reversed",
] as const
export type TicketFate = (typeof FATES)[number]

/** Today's tickets go through the services. Answers the latest ticket of each fate. */
export async function fillTodaysSales(shop: Shop, count: number, chance: Chance) {
  // Partial because a count below the number of fates leaves the later ones without an example; a
  // later ticket of the same fate overwrites the earlier id.
  const examples: Partial<Record<TicketFate, number>> = {}
  for (let place = 0; place < count; place++) {
    const fate = FATES[place % FATES.length]!
    const seller = chance.pick([shop.owner, ...shop.cashiers])
    examples[fate] = await runWithHttpUser(seller, () => sell(shop, fate, chance))
  }
  return examples
}

async function sell(shop: Shop, fate: TicketFate, chance: Chance): Promise<number> {
  const purchases = drawPurchases(shop.products, chance.between(2, 6), chance)
  // Plain cash and transfer sales stay anonymous; every other fate names a buyer, which the
  // advance below relies on with `buyer!`.
  const buyer = fate === "cash" || fate === "transfer" ? undefined : chance.favourite(shop.customers)
  const customer = { customer_id: buyer?.id, customer_name: buyer?.name }
  const cart = { ...cartOf(purchases), ...customer }
  const { invoice_id } = await createOrder(cart)
  // An order stops here, before any payment is made.
  if (fate === "order") {
    await updateTicketNote(invoice_id, "Pasa a recogerlo en la tarde")
    return invoice_id
  }

  const { total } = cart
  // Rounded up to a whole hundred: a total of 12,300 gives 62 * 100 = 6,200, which leaves 6,100
  // for the cash part of a mixed payment.
  const half = Math.ceil(total / 200) * 100
  const bank = chance.pick(shop.banks)
  const cash = (amount: number) =>
    ({
      payment_method: "CASH",
      amount_paid: cashFor(amount),
      change_amount: cashFor(amount) - amount,
    }) as const
  const transfer = (amount_paid: number) =>
    ({ payment_method: "TRANSFER", amount_paid, bank_id: bank.id, bank_name: bank.name }) as const
  const due_date = Temporal.PlainDate.from(businessToday()).add({ days: 15 }).toString()
  const onCredit = { payments: [], is_credit: true, credit_amount: total, due_date }
  const ways: Partial<Record<TicketFate, Partial<PaymentProcessRequest>>> = {
    transfer: { payments: [transfer(total)] },
    mixed: { payments: [transfer(half), cash(total - half)] },
    advance: { payments: [{ payment_method: "ADVANCE", amount_paid: total }] },
    credit: onCredit,
    instalment: onCredit,
  }
  // The advance has to exist before the payment that draws on it.
  if (fate === "advance") {
    await createCustomerAdvance({
      customerId: buyer!.id,
      amount: cashFor(total) + 20_000,
      description: "Para el mercado de la quincena",
      destinationType: "cash_register",
      destinationId: null,
    })
  }
  // `ways` is spread last, so its payments replace the cash default; cash, edited, voided and
  // reversed have no entry and are paid in cash.
  const paid = await processPayment({ invoice_id, amount_due: total, payments: [cash(total)], ...ways[fate] })

  // Pays part of the credit that the call above has just opened, so it can't come earlier.
  if (fate === "instalment") await processCreditPayment({ invoice_id, amount: half, payment_method: "CASH" })
  if (fate === "voided") await voidTicket(invoice_id, "El cliente se arrepintió")
  if (fate === "reversed") await deleteSalePayment({ payment_id: paid.payment_id!, reason: "Billete falso" })
  if (fate === "edited") {
    const register = { type: "cash_register", id: 0, name: "Mi Caja" } as const
    // Swaps the first purchase for one unit of the last product, and passes the customer again so
    // that the edited cart still names the buyer.
    await editTicket(invoice_id, {
      ...cartOf([...purchases.slice(1), { product: shop.products.at(-1)!, quantity: 1 }]),
      ...customer,
      credit_correction_source: register,
      debit_correction_source: register,
    })
  }
  return invoice_id
}
