import { bridge } from "../../../shell/bridge.ts"
import { getBaseUrl } from "../../../shell/http/base-url.ts"
import { splitSseFrames } from "./event-frames.ts"
import { describeHttpError, NOT_REACHED, readCreditsExhausted } from "./refusals.ts"
import type { ChatTurn } from "./request-turns.ts"
import { type AiStreamEvent, parseStreamFrame } from "./stream-events.ts"

const OFFLINE = "No hay conexión con el servidor. Revisa tu internet e intenta de nuevo."
const EMPTY = "El servidor no devolvió ninguna respuesta."
const CUT_OFF = "Se perdió la conexión mientras se generaba la respuesta."

type Listener = (event: AiStreamEvent) => void

/** Not through `api`, which waits for the whole answer and signs the user out on a 401. */
async function post(turns: ChatTurn[], signal: AbortSignal): Promise<Response> {
  const token = await bridge()
    .auth.getToken()
    .catch(() => null)
  return fetch(`${getBaseUrl()}/ai/chat`, {
    method: "POST",
    headers: {
      "Content-Type": "application/json",
      Accept: "text/event-stream",
      ...(token && { Authorization: `Bearer ${token}` }),
    },
    body: JSON.stringify({ turns }),
    signal,
  })
}

async function readEvents(body: ReadableStream<Uint8Array>, onEvent: Listener) {
  const reader = body.getReader()
  const decoder = new TextDecoder()
  let buffer = ""
  try {
    for (let piece = await reader.read(); !piece.done; piece = await reader.read()) {
      const { frames, rest } = splitSseFrames(buffer + decoder.decode(piece.value, { stream: true }))
      buffer = rest
      for (const frame of frames) {
        const event = parseStreamFrame(frame)
        if (event) onEvent(event)
      }
    }
  } finally {
    reader.cancel().catch(() => {})
  }
}

/** Asks one question and hands on its answer while it is written. Never rejects: a failure is an event too. */
export async function streamAiChat(turns: ChatTurn[], signal: AbortSignal, onEvent: Listener): Promise<void> {
  const fail = (message: string) => {
    if (!signal.aborted) onEvent({ type: "error", message })
  }

  let response: Response
  try {
    response = await post(turns, signal)
  } catch (failure) {
    return fail(failure instanceof TypeError ? OFFLINE : NOT_REACHED)
  }
  if (!response.ok) {
    const exhausted = response.status === 429 ? await readCreditsExhausted(response) : null
    if (exhausted) onEvent({ type: "credits", credits: exhausted.credits })
    return fail(exhausted?.message ?? (await describeHttpError(response)))
  }
  if (!response.body) return fail(EMPTY)
  try {
    await readEvents(response.body, onEvent)
  } catch {
    fail(CUT_OFF)
  }
}
