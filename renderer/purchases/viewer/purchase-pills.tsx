/*
 * Draws the two badges that tell where a purchase stands, one for its delivery and one for its
 * payment.
 */
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { Badge } from "../../shell/kit/badge.tsx"

const PAYMENT_LABEL = { PAID: "Pagada", PARTIAL: "Parcial", PENDING: "Por pagar" }
/**
 * `as const` keeps the tones as literals, not plain strings. Both tables need a key for each
 * credit status.
 */
const PAYMENT_TONE = { PAID: "good", PARTIAL: "due", PENDING: "due" } as const

export const DeliveryPill = ({ status, caps = true }: Pick<PurchaseView, "status"> & { caps?: boolean }) => (
  <Badge caps={caps} tone={status === "RECEIVED" ? "good" : "due"}>
    {status === "RECEIVED" ? "Recibida" : "Pendiente"}
  </Badge>
)

/** Whoever owes nothing has paid. */
export const PaymentPill = ({ credit }: Pick<PurchaseView, "credit">) => (
  <Badge caps tone={PAYMENT_TONE[credit?.status ?? "PAID"]}>
    {PAYMENT_LABEL[credit?.status ?? "PAID"]}
  </Badge>
)
