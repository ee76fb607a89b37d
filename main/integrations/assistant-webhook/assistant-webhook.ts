/*
 * Passes a user's chat message to a webhook and turns its answer into an AssistantReply. The
 * bridge channel hands the message to sendMessage, which checks it and the address, posts it as
 * JSON, and lets extractTextFromResponse look for the answer in the body. Refusals take the same
 * shape as answers, so a caller looks at success rather than catching errors.
 */
import type { AssistantReply } from "../../../common/integrations/assistant-webhook.ts"
import { handle } from "../../service-access/bridge/channels.ts"
import { guarded } from "../guarded.ts"

const REQUEST_TIMEOUT_MS = 60_000
/** Workflows differ in where they put their answer. */
const TEXT_FIELDS = ["output", "message", "text", "reply", "response"]

const refuse = (error: string): AssistantReply => ({ success: false, payload: null, error })

export function registerAIChatController(): void {
  handle(
    "ai-chat:send-message",
    guarded("signed-in", (input) => sendMessage(input?.message)),
  )
}

/** Read at each message: the settings files join the environment during start-up. */
const getWebhookUrl = () => process.env.TENDALIX_ASSISTANT_WEBHOOK_URL?.trim()

/** Asks an outside assistant. Never fails: whatever went wrong is its answer. */
export async function sendMessage(written: unknown, timeoutMs = REQUEST_TIMEOUT_MS): Promise<AssistantReply> {
  // Anything but a string counts as empty, so a call without input gets the same refusal as blank
  // text.
  const message = typeof written === "string" ? written.trim() : ""
  if (!message) return refuse("El mensaje está vacío.")
  const url = getWebhookUrl()
  if (!url) return refuse("El asistente no está configurado.")
  try {
    // The time limit covers reading the body as well, not just the wait for the headers.
    const response = await fetch(url, {
      method: "POST",
      headers: { "Content-Type": "application/json", Accept: "application/json" },
      body: JSON.stringify({ message }),
      signal: AbortSignal.timeout(timeoutMs),
    })
    if (!response.ok) {
      // The body serves the log alone; when it can't be read, the status is still reported.
      const body = await response.text().catch(() => "")
      console.error("[ai-chat] Webhook respondió con error:", response.status, body)
      return refuse(`El asistente respondió con código ${response.status}.`)
    }
    const isJson = response.headers.get("content-type")?.includes("application/json")
    const body: unknown = isJson ? await response.json() : await response.text()
    const text = extractTextFromResponse(body)
    if (text) return { success: true, payload: { message: text } }
    console.warn("[ai-chat] Respuesta sin texto reconocible:", body)
    return refuse("El asistente devolvió una respuesta sin contenido.")
  } catch (error) {
    console.error("[ai-chat] Error al llamar al webhook:", error)
    const { name, message: reason } = error as Error
    if (name === "TimeoutError") return refuse("La solicitud al asistente excedió el tiempo de espera.")
    return refuse(reason || "Error desconocido al contactar al asistente.")
  }
}

function extractTextFromResponse(body: unknown): string | undefined {
  if (typeof body === "string") return body
  if (typeof body !== "object" || body === null) return undefined
  const fields = body as Record<string, unknown>
  // The order of TEXT_FIELDS decides, not that of the body, and values that aren't strings are
  // passed over.
  const found = TEXT_FIELDS.map((field) => fields[field]).find((value) => typeof value === "string")
  // A list is searched in its first element only: [{"output":"Hola"}] gives "Hola", and an empty
  // list nothing.
  return (found as string | undefined) ?? (Array.isArray(body) ? extractTextFromResponse(body[0]) : undefined)
}
