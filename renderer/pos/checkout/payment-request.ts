/*
 * Combines the ticket being collected with what the checkout holds into one payment request.
 * Whether credit is opened is decided once and steers the fields that depend on it. Tender sums
 * are taken over net amounts, for all methods or a single one.
 */
import { sum } from "../../../common/amounts.ts"
import { businessToday } from "../../../common/business-day.ts"
import type { PaymentProcessRequest } from "../../../common/sales/payments.ts"
import { netOf } from "../../../common/sales/tender.ts"
import type { CheckoutRequest, CheckoutTender } from "./checkout-request.ts"
import type { CollectedTicket } from "./payment-store.ts"

/**
 * A credit switch that is on with an amount of 0 opens nothing.
 */
export const opensCredit = (checkout: CheckoutRequest) => checkout.isCredit && checkout.creditAmount > 0

/** What the tenders settle, or those of one method alone. */
export const netOfTenders = (tenders: readonly CheckoutTender[], method?: CheckoutTender["payment_method"]) =>
  sum(tenders.filter((tender) => !method || tender.payment_method === method).map(netOf)).toNumber()

export function buildPaymentRequest(
  ticket: Pick<CollectedTicket, "ticket_total" | "ticket_number" | "customer_name"> & { id: number },
  checkout: CheckoutRequest,
): PaymentProcessRequest {
  // Flag, amount and default due date share this value: with the switch off and a creditAmount of
  // 300, the request carries false and 0.
  const isCredit = opensCredit(checkout)
  // Tenders go without their `id`, and a due date already given is kept even when there is no
  // credit.
  return {
    invoice_id: ticket.id,
    amount_due: ticket.ticket_total,
    payments: checkout.tenders.map(({ id: _id, ...tender }) => tender),
    is_credit: isCredit,
    credit_amount: isCredit ? checkout.creditAmount : 0,
    due_date: checkout.dueDate ?? (isCredit ? businessToday() : null),
    override_margin: false,
    override_stock: false,
    names: { ticket_number: ticket.ticket_number, customer_name: ticket.customer_name },
  }
}
