import { addMoney } from "../../../../common/amounts.ts"
import { dueKeyFromInstant } from "../../../../common/purchasing/payment-due.ts"
import type {
  PurchaseCreatePayload,
  PurchaseUpdatePayload,
} from "../../../../common/purchasing/purchase-requests.ts"
import type { PurchaseView } from "../../../../common/purchasing/purchases.ts"
import type { PurchaseEditConfirmResult } from "../confirm/edit-purchase-confirm-modal.tsx"
import type { PurchaseCartLine, usePurchaseStore } from "../purchase-store.ts"

type Entered = ReturnType<typeof usePurchaseStore.getState>

/** The server keeps a new line's amounts by its own sums, and an edited one's as they are sent. */
const lineInput = ({ id: _, is_cost_suggested: _suggested, ...line }: PurchaseCartLine) => line

/** Names what the editor holds of every purchase: what is left out would be shown, and never stored. */
type Entries = Record<
  Exclude<
    keyof PurchaseCreatePayload & keyof PurchaseUpdatePayload,
    "client_operation_id" | "payment_due_date"
  >,
  unknown
>

/** Without its operation key, which lives as long as this content stays the same. */
export function createPayload(supplier_id: number, entered: Entered): PurchaseCreatePayload & Entries {
  const { notes, lines, transport, invoiceDate, invoiceNumber, paymentDueDate } = entered
  const { carrierId, transportCost, totalKilos } = transport
  const hasCarrier = carrierId !== null
  return {
    supplier_id,
    ...(notes && { notes }),
    lines: lines.map(lineInput),
    carrier_id: carrierId,
    transport_cost: hasCarrier ? transportCost : 0,
    total_kilos: hasCarrier ? totalKilos : null,
    invoice_date: invoiceDate.toISOString(),
    invoice_number: invoiceNumber,
    ...(paymentDueDate && { payment_due_date: paymentDueDate }),
  }
}

/**
 * `stored` is what the editor was filled from. A date or number that the person left alone is sent as it is stored now.
 */
export function updatePayload(
  stored: PurchaseView,
  { lines, transport, invoiceDate, invoiceNumber, paymentDueDate }: Entered,
  { now, forceStockAdjustment, refundSupplier, refundCarrier }: PurchaseEditConfirmResult,
): PurchaseUpdatePayload & Entries {
  const termChanged = paymentDueDate !== dueKeyFromInstant(stored.payment_due_at)
  const dateChanged = invoiceDate.getTime() !== Date.parse(stored.invoice_date)
  const date = dateChanged ? invoiceDate : new Date(now.invoice_date)
  return {
    ...(stored.revision && { made_for: stored.revision }),
    ...(stored.revision &&
      (refundSupplier || refundCarrier) && {
        seen_paid: addMoney(now.credit?.paid_amount ?? 0, now.carrier_credit?.paid_amount ?? 0),
      }),
    invoice_date: date.toISOString(),
    invoice_number: invoiceNumber === stored.invoice_number ? now.invoice_number : invoiceNumber,
    ...(termChanged && { payment_due_date: paymentDueDate }),
    lines: lines.map(lineInput),
    carrier_id: transport.carrierId,
    transport_cost: transport.transportCost,
    total_kilos: transport.totalKilos ?? 0,
    force_stock_adjustment: forceStockAdjustment,
    refund_source_type: refundSupplier?.type ?? null,
    refund_source_id: refundSupplier?.id ?? null,
    refund_carrier_source_type: refundCarrier?.type ?? null,
    refund_carrier_source_id: refundCarrier?.id ?? null,
  }
}
