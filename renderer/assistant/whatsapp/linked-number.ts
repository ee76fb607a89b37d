/*
 * Turns a linked account's phone and name into the line shown for it.
 */
import { digitsOf } from "../../shell/sales-agent/agent-customer.ts"

/** "573001234567" → "+57 300 123 4567"; any other number keeps its digits together. */
export function formatLinkedNumber(phone: string): string {
  const digits = digitsOf(phone)
  // Without a match `groups` is empty: "3001234567" lacks the 57 and becomes "+3001234567", while
  // no digits at all give "".
  const [, ...groups] = /^57(\d{3})(\d{3})(\d{4})$/.exec(digits) ?? []
  if (groups.length > 0) return `+57 ${groups.join(" ")}`
  return digits && `+${digits}`
}

/** "+57 300 123 4567 · Mercado El Laurel" */
export const describeLinkedAccount = ({ phone, name }: { phone: string; name?: string }) =>
  [formatLinkedNumber(phone), name].filter(Boolean).join(" · ")
