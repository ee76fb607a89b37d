export const ACCOUNT_DOCUMENT_TYPES = ["CC", "NIT"] as const

/** Where a supplier is paid. */
export interface SupplierPaymentAccount {
  entity_name: string
  account_type: string
  account_number: string
  /** This and the number are the holder's. */
  document_type: (typeof ACCOUNT_DOCUMENT_TYPES)[number]
  document_number: string
  agreement_number: string | null
}

/** What the form sends. The server clears what a change leaves out, so nothing here is optional. */
export interface SupplierPayload {
  legal_name: string
  /** The sales agent who serves the shop. */
  broker: string | null
  address: string | null
  phone: string | null
  doc_number: string | null
  email: string | null
  payment_accounts: SupplierPaymentAccount[]
}

export interface SupplierView extends SupplierPayload {
  id: number
  /** What the business owes over all its purchases, without freight. */
  accumulated_debt: number
  credit_balance: number
  is_archived: boolean
  created_by: string | null
  created_at: string
}

/** Of the suppliers in use. */
export interface SupplierAnalytics {
  suppliers_count: number
  new_suppliers: number
  /** This month's new ones against last month's, in whole per cent; from the cloud service, last month's count. */
  evolution: number | { month_previous: number }
  total_debt: number
  total_credit_balance: number
}
