import type { AgentOrder } from "../../../common/sales/agent-orders.ts"

export const digitsOf = (text: string | null) => (text ?? "").replace(/\D/g, "")

/** A Colombian mobile as people say it, "+57 300 123 4567" or "300 123 4567"; any other number by its digits. */
export function formatPhone(phone: string | null): string {
  const digits = digitsOf(phone)
  const [, country, ...groups] = /^(57)?(3\d\d)(\d{3})(\d{4})$/.exec(digits) ?? []
  if (groups.length > 0) return `${country ? "+57 " : ""}${groups.join(" ")}`
  return digits.length > 10 ? `+${digits}` : digits
}

export const customerLabel = ({ customer_name, chat_display_name }: AgentOrder) =>
  customer_name || chat_display_name || "Cliente sin nombre"

/** The phone that the customer gave, or else that of the chat. */
export const contactPhone = ({ customer_phone, chat_phone }: AgentOrder) => customer_phone || chat_phone
