/** WhatsApp blocks numbers that send in bursts. */
export const WHATSAPP_BLOCK_SECONDS = 15

const REFUSALS = {
  "no-customer": "Este ticket no tiene un cliente asociado.",
  "no-phone": "El cliente no tiene un número de teléfono válido guardado.",
  "not-connected": "Conecta WhatsApp en Configuraciones para enviar el ticket.",
}

/**
 * The phone exists only on the positive branch, so a caller must check canShare before reading it.
 */
type Verdict =
  { canShare: true; phone: string } | { canShare: false; reason: keyof typeof REFUSALS; message: string }

export function evaluateWhatsappShare(given: {
  customerId: number | null
  phone: string | null | undefined
  connected: boolean
}): Verdict {
  const refuse = (reason: keyof typeof REFUSALS): Verdict => ({
    canShare: false,
    reason,
    message: REFUSALS[reason],
  })
  // Only digits count: "+57 310 555 0172" becomes "573105550172" and passes, while "+(31)
  // 555-0172" leaves nine digits and is refused. Null and undefined become no digits at all.
  const digits = (given.phone ?? "").replace(/\D/g, "")
  if (!given.customerId) return refuse("no-customer")
  if (digits.length < 10) return refuse("no-phone")
  // Asked last, so a customer or phone problem is told even while disconnected.
  return given.connected ? { canShare: true, phone: digits } : refuse("not-connected")
}
