import type {
  CarrierPaymentMethod,
  CreditStatus,
  MoneySourceType,
  PaymentMethod,
  PurchaseStatus,
} from "../enumerations.ts"
import type { CarrierContact } from "./carriers.ts"
import type { LineAmounts, LineInputs, PurchaseTotals } from "./lines.ts"

export interface PurchaseLineView extends LineInputs, LineAmounts {
  id: number
  purchase_id: number
  /** Always a base product: a line entered for a presentation is stored for its base. */
  product_id: number
  supplier_id: number
  name: string
  packaging_id: number | null
  packaging_name: string | null
  packaging_value: number | null
  created_at: string
}

interface Debt {
  id: number
  purchase_id: number
  /** What stands paid. After an edit that refunded something it is less than the sum of the payments. */
  paid_amount: number
  balance: number
  status: CreditStatus
  created_at: string
  updated_at: string
}

/** What a purchase owes its supplier. */
export interface PurchaseCreditView extends Debt {
  total_amount: number
}

export interface PurchasePaymentView {
  id: number
  purchase_id: number
  payment_number: string
  /** "TRANSFER" from a bank, else "CASH". */
  payment_method: PaymentMethod
  amount: number
  bank_id: number | null
  bank_name: string | null
  /** Null, as its id, on payments from before the source was kept. */
  source_type: MoneySourceType | null
  source_id: number | null
  notes: string | null
  created_by: string | null
  created_by_id: number | null
  created_at: string
}

/** What a purchase owes its carrier. */
export interface CarrierCreditView extends Debt {
  carrier_id: number
  total: number
  /** Oldest first; empty in lists. */
  payments: {
    id: number
    amount: number
    payment_method: CarrierPaymentMethod
    bank_id: number | null
    wallet_id: number | null
    description: string | null
    created_at: string
    created_by: string | null
  }[]
}

export type CarrierSnapshot = Omit<CarrierContact, "notes"> & { id: number }

/** Lists leave `lines`, `payments` and `carrier` empty; that of one supplier the two credits too. */
export interface PurchaseView extends PurchaseTotals {
  id: number
  purchase_number: string
  supplier_id: number
  supplier_name: string
  notes: string | null
  status: PurchaseStatus
  /** Empty until the first edit: read the name from `carrier`. */
  carrier_name: string | null
  carrier_id: number | null
  transport_cost: number
  total_kilos: number | null
  received_by: string | null
  received_at: string | null
  invoice_date: string
  invoice_number: string | null
  /** The end of the payment term; only the cloud service keeps one. */
  payment_due_at?: string | null
  created_by: string | null
  /** Archived. */
  is_deleted: boolean
  /** Changes with the goods, their receipt and the freight. Lists and the cloud service give none. */
  revision?: string
  created_at: string
  updated_at: string
  lines: PurchaseLineView[]
  credit: PurchaseCreditView | null
  /** Oldest first. */
  payments: PurchasePaymentView[]
  carrier: CarrierSnapshot | null
  carrier_credit: CarrierCreditView | null
}

export interface AppliedPurchasePayment {
  purchase_id: number
  payment_id: number
  payment_number: string
  credit_status: CreditStatus
  credit_balance: number
}

export interface BulkPurchasePaymentsResult {
  processed: number
  /** In the order of the request. */
  payments: AppliedPurchasePayment[]
}
