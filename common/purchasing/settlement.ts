/** The paper that somebody takes along to pay a supplier in person. Printing it records no payment. */
export interface PaymentSettlementRequest {
  supplierName: string
  supplierDoc: string | null
  invoices: { purchaseNumber: string; total: number; balance: number }[]
  balanceTotal: number
  amount: number
  accounts: {
    entityName: string
    accountType: string
    accountNumber: string
    documentType: string
    documentNumber: string
    agreementNumber: string | null
  }[]
  detail: string | null
  createdBy: string | null
}
