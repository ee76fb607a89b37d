/** How this machine's WhatsApp link stands. */
export type WhatsappStatus =
  | { status: "connecting" | "disconnected" }
  /** A picture of the code that the phone scans, as a data URL. */
  | { status: "qr"; qr: string }
  | { status: "connected"; phone: string; name?: string }
  | { status: "error"; message: string }

export interface WhatsappTicket {
  number: string
  /** The receipt as a PNG image. */
  imageBase64: string
}

interface Refused {
  success: false
  error: string
}

export type WhatsappTicketReply = { success: true; pending: number } | Refused
export type WhatsappTestReply =
  { success: true; retryAfterMs: number } | (Refused & { retryAfterMs?: number })
export type WhatsappFollowUpReply = { success: true; chat_id: string; phone: string } | Refused

/** How many receipts wait to be sent. */
export interface WhatsappQueueStatus {
  pending: number
}

/** International digits, as WhatsApp names a number; null when it cannot be one. */
export function toWhatsappNumber(phone: string): string | null {
  const digits = phone.replace(/\D/g, "")
  if (/^3\d{9}$/.test(digits)) return `57${digits}`
  return /^\d{11,15}$/.test(digits) ? digits : null
}
