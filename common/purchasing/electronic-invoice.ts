export interface ElectronicInvoiceLine {
  item: string
  price: number
  quantity: number
  /** The rate is not a number where the invoice names none; a window then receives null. */
  tax: { value: number; rate: number } | null
}

export interface ElectronicInvoiceData {
  /** In the order of the document. */
  invoice_lines: ElectronicInvoiceLine[]
}
