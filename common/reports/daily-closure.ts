/** The credits that customers still owe, whatever their date. */
export interface PendingCreditsTotals {
  count: number
  totalAmount: number
  paidAmount: number
  balance: number
}
