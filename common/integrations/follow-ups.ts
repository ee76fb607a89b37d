// The greetings that the sales agent writes for a business's customers: only the cloud service has them.

/** Whether the agent can write greetings now. */
export interface FollowUpAvailability {
  enabled: boolean
  /** Why not. */
  reason?: "agent_not_ready" | "whatsapp_disabled"
}

export interface NamedProduct {
  id: number
  name: string
}

export interface FollowUpDraft {
  /** The number that the greeting goes to. */
  customer: { phone: string }
  /** Paragraphs are parted by blank lines; words between two asterisks are bold. */
  message: string
  recalled: NamedProduct[]
  suggested: NamedProduct[]
  /** How many of the customer's purchases were read. */
  analyzed_sales: number
  /** The agent did not answer in time: a general greeting, without products. */
  is_fallback: boolean
}

export interface FollowUpRecord {
  customer_id: number
  message: string
  /** The chat that it was sent to. */
  chat_id: string
  phone: string
  recalled_product_ids: number[]
  suggested_product_ids: number[]
}

export interface LastFollowUp {
  customer_id: number
  /** ISO text in UTC. */
  sent_at: string
}
