/*
 * Sends the conversation and turns whatever comes back into events for one listener. Pieces go
 * through `splitSseFrames` and `parseStreamFrame` as they arrive; once the exchange is over, its
 * outcome decides whether an error has to follow.
 */
import { changeInCloud } from "../../../shell/http/cloud-change.ts"
import { unlessSilent } from "../../../shell/http/silence.ts"
import { splitSseFrames } from "./event-frames.ts"
import { describeHttpError, readCreditsExhausted } from "./refusals.ts"
import type { ChatTurn } from "./request-turns.ts"
import { type AiStreamEvent, parseStreamFrame } from "./stream-events.ts"

const OFFLINE = "No hay conexión con el servidor. Revisa tu internet e intenta de nuevo."
const EMPTY = "El servidor no devolvió ninguna respuesta."
const CUT_OFF = "Se perdió la conexión mientras se generaba la respuesta."

type Listener = (event: AiStreamEvent) => void

/**
 * Asks one question, once, and hands on its answer while it is written. Never rejects: a failure is an event too. Not
 * through `api`, which waits for the whole answer and signs the user out on a 401.
 */
export async function streamAiChat(turns: ChatTurn[], signal: AbortSignal, onEvent: Listener): Promise<void> {
  // Holds the unfinished end of the last piece, which the next piece completes.
  let buffer = ""
  let hasBegun = false
  const read = (piece: string) => {
    hasBegun = true
    const { frames, rest } = splitSseFrames(buffer + piece)
    buffer = rest
    for (const frame of frames) {
      const event = parseStreamFrame(frame)
      if (event) onEvent(event)
    }
  }
  const question = { method: "POST", path: "/ai/chat", body: { turns } } as const
  // Either signal ends the exchange. A rejection becomes null, and is then told like a lost
  // connection.
  const reply = await unlessSilent((silence) =>
    changeInCloud(question, AbortSignal.any([signal, silence]), read),
  ).catch(() => null)

  // Must come before the other checks: a stopped exchange also gives no reply, and would be told
  // as a failure.
  if (signal.aborted) return
  if (!reply) return onEvent({ type: "error", message: hasBegun ? CUT_OFF : OFFLINE })
  if (reply.status < 300) {
    if (!hasBegun) onEvent({ type: "error", message: EMPTY })
    return
  }
  // `Response` throws if a status such as 304 comes with a body, even an empty string, so that
  // becomes null.
  const response = new Response(reply.body || null, { status: reply.status })
  const exhausted = reply.status === 429 ? await readCreditsExhausted(response) : null
  if (exhausted) onEvent({ type: "credits", credits: exhausted.credits })
  const message = exhausted?.message ?? (await describeHttpError(response))
  onEvent({ type: "error", message, isRefused: reply.status < 500 })
}
