/** A notice for the business, as the bell and its drawer show it. */
export interface AppAlertRecord {
  id: number
  alert_type: string
  /** Beside the text, the keys that lead to what it is about, such as `fixed_expense_id`. */
  payload: { message: string } & Record<string, unknown>
  entity_signature: string
  is_read: boolean
  read_at: string | null
  read_by_id: number | null
  triggered_at: string
  created_at: string
  updated_at: string
}

export interface AppAlertList {
  alerts: AppAlertRecord[]
  /** Of all alerts, however few are listed. */
  unread_count: number
}
