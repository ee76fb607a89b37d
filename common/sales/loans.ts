/** Lends an order's goods to a third party; only the cloud service does. */
export interface LoanProcessRequest {
  invoice_id: number
  client_operation_id?: string | null
  override_stock?: boolean
}

export interface LoanOutcome {
  invoice_id: number
  ticket_number: string
  sale_number: null
}
