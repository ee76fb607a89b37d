import { useEffect, useState } from "react"
import { bridge } from "../../shell/bridge.ts"

/** WhatsApp blocks numbers that send in bursts. */
export const WHATSAPP_BLOCK_SECONDS = 15

async function readStatus() {
  const { app, whatsapp } = bridge()
  return (await app.hasChannel("whatsapp:get-state")) ? (await whatsapp.getState()).status : undefined
}

/** Follows the WhatsApp link of this machine, if it has one to offer. */
export function useWhatsappConnection() {
  const [status, setStatus] = useState<string>()
  useEffect(() => {
    const { whatsapp } = bridge()
    let isAwaited = true
    readStatus().then(
      (status) => isAwaited && setStatus(status),
      () => {},
    )
    const unsubscribe = whatsapp.onStatus((state) => {
      isAwaited = false
      setStatus(state.status)
    })
    return () => {
      isAwaited = false
      unsubscribe()
    }
  }, [])
  return { available: status !== undefined, connected: status === "connected" }
}

const REFUSALS = {
  "no-customer": "Este ticket no tiene un cliente asociado.",
  "no-phone": "El cliente no tiene un número de teléfono válido guardado.",
  "not-connected": "Conecta WhatsApp en Configuraciones para enviar el ticket.",
}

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
  const digits = (given.phone ?? "").replace(/\D/g, "")
  if (!given.customerId) return refuse("no-customer")
  if (digits.length < 10) return refuse("no-phone")
  return given.connected ? { canShare: true, phone: digits } : refuse("not-connected")
}
