import type { DayText } from "../business-day.ts"
import type { MoneySourceType } from "../enumerations.ts"
import type { LineInputs, LineMoney } from "./lines.ts"

export const MAX_INVOICE_NUMBER = 64

interface Keyed {
  /** A repeat with the same key is refused with the code `DUPLICATE_OPERATION`, which means: done. */
  client_operation_id?: string | null
}

export interface PurchaseLineInput extends LineInputs {
  product_id: number
  name?: string | null
  packaging_id?: number | null
  packaging_name?: string | null
  packaging_value?: number | null
  unit_qty: number
  unit_price: number
}

interface PurchaseHeading extends Keyed {
  /** An ISO 8601 moment. */
  invoice_date?: string | null
  invoice_number?: string | null
  carrier_id?: number | null
  /** Above 0 it needs a carrier. */
  transport_cost?: number | null
  total_kilos?: number | null
  /** Only the cloud service reads it. */
  payment_due_date?: DayText | null
}

export interface PurchaseCreatePayload extends PurchaseHeading {
  supplier_id: number
  lines: PurchaseLineInput[]
  notes?: string | null
}

/** The id of a cash register is not looked at: it is always the acting user's own. */
export interface PurchaseArchivePayload extends Keyed {
  refund_source_type?: MoneySourceType | null
  refund_source_id?: number | null
  /** An owner's leave to stop at 0 where the stock no longer holds what must leave it. */
  force_stock_adjustment?: boolean
  /** What stood paid, freight included, when somebody agreed to its refund. Without it nothing is compared. */
  seen_paid?: number
}

export const EDIT_OUTDATED = "La compra cambió mientras la editabas: ábrela de nuevo."

export interface PurchaseUpdatePayload extends PurchaseHeading, PurchaseArchivePayload {
  /** The revision that the editor was filled from. Earlier windows send none, and then nothing is compared. */
  made_for?: string | null
  /** Stored with the amounts that they bring. Without any, only the freight and a sent invoice date change. */
  lines?: (PurchaseLineInput & LineMoney)[]
  refund_carrier_source_type?: MoneySourceType | null
  refund_carrier_source_id?: number | null
}

export interface PurchaseReceivePayload extends Keyed {
  received_by: string
  /** Now, unless given. */
  received_at?: string | null
}

interface Payment {
  source_type: MoneySourceType
  source_id: number
  amount: number
  notes?: string | null
}

export interface PurchasePaymentPayload extends Payment, Keyed {}

/** Applied in this order, all or none. */
export interface BulkPurchasePaymentsPayload extends Keyed {
  payments: (Payment & { purchase_id: number })[]
}
