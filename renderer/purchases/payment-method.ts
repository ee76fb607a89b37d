/*
 * Turns a purchase's payment method and bank name into the Spanish text shown for it, defaulting
 * to cash.
 */
import type { PurchasePaymentView } from "../../common/purchasing/purchases.ts"

/** "Transferencia · Banco Andino - 874" */
export function paymentMethodText({
  payment_method,
  bank_name,
}: Pick<PurchasePaymentView, "payment_method" | "bank_name">) {
  // Every method other than a transfer reads as cash, and a bank name that comes with it is
  // ignored.
  if (payment_method !== "TRANSFER") return "Efectivo"
  return bank_name ? `Transferencia · ${bank_name}` : "Transferencia"
}
