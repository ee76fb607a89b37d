/*
 * Takes one greeting from draft to sent message. What the dialog shows is in state, while refs
 * hold what must be current between renders: the messages already shown, the request under way and
 * the lock on sending. A draft starts on mount, and a new one replaces the request before it. A
 * send goes out through the bridge, is then recorded, and only after that calls `onSent`.
 */
import { useEffect, useEffectEvent, useRef, useState } from "react"
import type { FollowUpDraft } from "../../../../common/integrations/follow-ups.ts"
import { bridge } from "../../../shell/bridge.ts"
import { failureText } from "../../../shell/http/api-error.ts"
import { refresh } from "../../../shell/operations/refresh.ts"
import { draftFollowUp, FOLLOW_UP_KEYS, recordFollowUp } from "./follow-up-service.ts"

interface Composing {
  status: "drafting" | "ready" | "sending" | "error"
  draft?: FollowUpDraft
  /** How many drafts have arrived. */
  version: number
  error?: string
  errorStage?: "draft" | "send"
}

const UNSENT = "No se pudo enviar el mensaje."

/** Asks the agent for a greeting at once, for others on demand, and sends the one that is shown. */
export function useFollowUpComposer(customerId: number, onSent: () => void) {
  const [state, setState] = useState<Composing>({ status: "drafting", version: 0 })
  const earlier = useRef<string[]>([])
  const running = useRef<AbortController>(null)
  const isSending = useRef(false)
  const { draft } = state
  // Each change drops the previous error unless it brings its own; the draft is kept.
  const change = (changes: Partial<Composing>) =>
    setState((current) => ({ ...current, error: undefined, errorStage: undefined, ...changes }))

  const abort = () => running.current?.abort()

  async function generate() {
    // One draft request at a time: an aborted one returns without touching the state, so a late
    // answer can't overwrite a newer one.
    abort()
    const request = new AbortController()
    const { signal } = request
    running.current = request
    change({ status: "drafting" })
    try {
      const draft = await draftFollowUp(customerId, earlier.current, signal)
      if (signal.aborted) return
      setState(({ version }) => ({ status: "ready", draft, version: version + 1 }))
    } catch (failure) {
      if (signal.aborted) return
      const error = failureText(failure, "El agente no pudo redactar el saludo.")
      change({ status: "error", errorStage: "draft", error })
    }
  }
  // Lets the effect call `generate` without depending on it; as a dependency it would restart the
  // draft on every render.
  const begin = useEffectEvent(generate)
  useEffect(() => {
    void begin()
    return () => running.current?.abort()
  }, [customerId])

  const regenerate = () => {
    // Added before the request, so that the agent is told of the message just turned down.
    if (draft) earlier.current.push(draft.message)
    return generate()
  }

  async function retry() {
    // After a failed send this only returns to the draft; sending again is left to the user.
    if (state.errorStage === "send" && draft) change({ status: "ready" })
    else await generate()
  }

  /** Gives whether the message went out. */
  async function send(): Promise<boolean> {
    // The ref stops a second press that comes before the disabled button is drawn.
    if (!draft || isSending.current) return false
    isSending.current = true
    change({ status: "sending" })
    const { message, customer, recalled, suggested } = draft
    // A rejected call takes the shape of a refused reply, so one branch below handles both.
    const sent = await bridge()
      .whatsapp.sendFollowUp({ number: customer.phone, text: message })
      .catch((failure) => ({ success: false as const, error: failureText(failure, UNSENT) }))
    isSending.current = false
    if (!sent.success || !sent.chat_id) {
      const error = (!sent.success && sent.error) || UNSENT
      change({ status: "error", errorStage: "send", error })
      return false
    }
    const idsOf = (products: FollowUpDraft["recalled"]) => products.map(({ id }) => id)
    // A failure here is only logged: the message is already out, and showing an error would invite
    // sending it twice.
    await recordFollowUp({
      customer_id: customerId,
      ...{ message, chat_id: sent.chat_id, phone: sent.phone || customer.phone },
      recalled_product_ids: idsOf(recalled),
      suggested_product_ids: idsOf(suggested),
    }).catch((failure) => console.error("No se pudo registrar el seguimiento:", failure))
    void refresh(FOLLOW_UP_KEYS.last)
    onSent()
    return true
  }

  return { ...state, regenerate, retry, send, abort }
}
