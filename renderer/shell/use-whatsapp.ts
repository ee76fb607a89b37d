import { useEffect, useState } from "react"
import type { WhatsappStatus } from "../../common/whatsapp.ts"
import { bridge } from "./bridge.ts"

/**
 * Follows this machine's WhatsApp link. With `autoConnect` it is also started, which shows a code to scan where no
 * phone is linked and changes nothing where one is.
 */
export function useWhatsapp({ autoConnect = true } = {}) {
  const [state, setState] = useState<WhatsappStatus>({ status: "connecting" })
  useEffect(() => {
    const { whatsapp } = bridge()
    let isAwaited = true
    whatsapp.getState().then(
      (state) => isAwaited && setState(state),
      () => {},
    )
    const unsubscribe = whatsapp.onStatus((state) => {
      // Newer than any answer that is still on its way.
      isAwaited = false
      setState(state)
    })
    if (autoConnect) whatsapp.connect().catch(() => {})
    return () => {
      isAwaited = false
      unsubscribe()
    }
  }, [autoConnect])

  const { connect, logout, sendTest } = bridge().whatsapp
  // As a handler it is given the event, which can't travel.
  return { state, connect: () => connect(), logout, sendTest }
}

/** For whoever only sends over the link. */
export const useWhatsappConnection = () => ({
  connected: useWhatsapp({ autoConnect: false }).state.status === "connected",
})
