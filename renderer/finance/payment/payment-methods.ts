/*
 * Holds the table of payment methods and the rules for which are offered and which are disabled.
 * The code type, the lookup and the visible list all derive from that one table, so its order
 * carries through.
 */
import { Banknote, CalendarClock, Handshake, Landmark, PiggyBank } from "lucide-react"

/** In the order of the cards, and of the Tab key. */
const paymentMethods = [
  { code: "CASH", name: "Efectivo", description: "Dinero en caja", icon: Banknote },
  { code: "TRANSFER", name: "Transferencia", description: "A una cuenta", icon: Landmark },
  { code: "CREDIT", name: "Crédito", description: "Paga después", icon: CalendarClock },
  { code: "ADVANCE", name: "Anticipo", description: "Saldo a favor", icon: PiggyBank },
  { code: "LOAN", name: "Préstamo", description: "Sin cobro", icon: Handshake },
] as const

export type PaymentMethodCode = (typeof paymentMethods)[number]["code"]

/**
 * The assertion holds because `PaymentMethodCode` is built from this same table.
 */
export const paymentMethodOf = (code: PaymentMethodCode) => paymentMethods.find((each) => each.code === code)!

interface Offer {
  hasAdvance: boolean
  enableCreditPayment: boolean
  enableThirdPartyLoan: boolean
  isOwner: boolean
}

export function getVisiblePaymentMethods(offer: Offer): PaymentMethodCode[] {
  const shown = {
    CASH: true,
    TRANSFER: true,
    CREDIT: offer.enableCreditPayment,
    ADVANCE: offer.hasAdvance,
    LOAN: offer.enableThirdPartyLoan && offer.isOwner,
  }
  // Filtering the table's codes, rather than reading the keys of `shown`, keeps the card order.
  return paymentMethods.map(({ code }) => code).filter((code) => shown[code])
}

/**
 * Credit and loans need a customer; without one they stay visible but disabled.
 */
export const isPaymentMethodDisabled = (code: PaymentMethodCode, hasCustomer: boolean) =>
  !hasCustomer && (code === "CREDIT" || code === "LOAN")
