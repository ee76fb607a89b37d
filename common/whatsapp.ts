/** How this machine's WhatsApp link stands. */
export type WhatsappState =
  | { status: "connecting" | "disconnected" }
  | { status: "qr"; qr: string }
  | { status: "connected"; phone: string; name: string }
  | { status: "error"; message: string }

export interface WhatsappTicket {
  /** Digits only. */
  number: string
  /** The receipt as a PNG image. */
  imageBase64: string
}
