import type { PosPaymentBank } from "../../../common/treasury/till-data.ts"
import { buildCurrentTender, type CheckoutTender, excessOver } from "../checkout/checkout-request.ts"
import { netOfTenders } from "../checkout/payment-request.ts"

interface SplitTicket {
  total: number
  hasCustomer: boolean
  advanceBalance: number
  /** Whether the business gives credit at all. */
  allowsCredit: boolean
}

/** Where a split payment stands, and what may still be added: one cash part, one advance, each bank once. */
export function describeSplit(
  ticket: SplitTicket,
  tenders: readonly CheckoutTender[],
  banks: PosPaymentBank[],
) {
  const coveredAmount = netOfTenders(tenders)
  const remaining = excessOver(ticket.total, coveredAmount)
  const isOwed = remaining > 0
  const holds = (method: CheckoutTender["payment_method"]) =>
    tenders.some((each) => each.payment_method === method)
  const availableBanks = banks.filter(({ id }) => !tenders.some((tender) => tender.bank_id === id))
  const advanceRemaining = excessOver(ticket.advanceBalance, netOfTenders(tenders, "ADVANCE"))
  return {
    coveredAmount,
    remaining,
    isFullyCovered: !isOwed,
    availableBanks,
    advanceRemaining,
    canAddCash: isOwed && !holds("CASH"),
    canAddTransfer: isOwed && availableBanks.length > 0,
    allowsCredit: ticket.allowsCredit,
    canUseCredit: isOwed && ticket.hasCustomer && ticket.allowsCredit,
    canAddAdvance: isOwed && ticket.hasCustomer && advanceRemaining > 0 && !holds("ADVANCE"),
  }
}

export type Split = ReturnType<typeof describeSplit>

/** The most that a method can settle now. */
export const capOf = (split: Split, method: CheckoutTender["payment_method"]) =>
  method === "ADVANCE" ? Math.min(split.remaining, split.advanceRemaining) : split.remaining

/** Cash may be overpaid, and has change; the other methods are cut to what they can settle. */
export const nextTender = (
  split: Split,
  method: CheckoutTender["payment_method"],
  amount: number,
  bank?: PosPaymentBank,
) =>
  buildCurrentTender(
    method,
    method === "CASH" ? amount : Math.min(amount, capOf(split, method)),
    split.remaining,
    bank,
  )
