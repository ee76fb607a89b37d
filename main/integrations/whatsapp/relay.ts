/*
 * Answers customers' messages through the sales agent, as jobs of one queue. A job downloads the
 * voice note if there is one, shows the customer that an answer is being written, asks the agent,
 * then sends the reply and any notices through sendTracked. The connection can go away during each
 * wait, so it is looked up again before each sending. Failures are logged and end that job only.
 */
import { toWhatsappNumber } from "../../../common/whatsapp.ts"
import { digitsOfId, isHiddenChat, isPhoneChat, phoneChatOf } from "./chat-ids.ts"
import type { Presence, WhatsappConnection } from "./client.ts"
import { JobQueue } from "./job-queue.ts"
import type { IncomingWhatsappMessage } from "./received-messages.ts"
import { askSalesAgent, hasSalesAgent } from "./sales-agent.ts"
import { openConnection, sendTracked } from "./session.ts"
import { reportedRecently } from "./takeover.ts"

const MAX_RELAY_QUEUE = 50
/**
 * Applies twice for a voice note: 60 seconds for the download, then 60 more for the agent's
 * answer.
 */
const RELAY_TIMEOUT_MS = 60_000
/**
 * Exactly 5,242,880 bytes still pass. In base64 that grows by a third, to 6,990,508 characters.
 */
const MAX_VOICE_NOTE_BYTES = 5 * 2 ** 20

const relays = new JobQueue(relayToAssistant)

/** One more than the queue holds is dropped: its answer would come too late. */
export function enqueueRelay(message: IncomingWhatsappMessage): void {
  if (relays.length < MAX_RELAY_QUEUE) relays.add(message)
}

/**
 * What drain returns is dropped, so a logout or stop doesn't wait here for an answer under way.
 */
export const drainRelays = (): void => void relays.drain()

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null

/** Has the sales agent answer a customer. */
async function relayToAssistant(message: IncomingWhatsappMessage): Promise<void> {
  // Looked up when the job runs, not when it was queued: the link or the agent may be gone by
  // then, and the message is dropped.
  const connection = openConnection()
  if (!connection || !hasSalesAgent()) return
  const { chatId, text, senderName, messageId, voiceNote } = message
  // Merely a sign to the customer, so its failure is swallowed and never costs the answer.
  const show = (presence: Presence) =>
    openConnection()
      ?.showPresence(chatId, presence)
      .catch(() => {})
  try {
    const audio = voiceNote && (await downloadVoiceNote(voiceNote, connection))
    // Without its audio a voice note has nothing to ask about, so the agent isn't called; the
    // finally block still runs.
    if (voiceNote && !audio) return
    if (audio) await show("recording")
    await show("composing")
    const answer = await askSalesAgent(
      "/reply",
      {
        chat_id: chatId,
        text,
        sender_name: senderName,
        message_id: messageId,
        business_phone: digitsOfId(connection.account()?.id ?? "") || undefined,
        customer_phone: (await resolveCustomerPhone(message, connection)) || undefined,
        ...audio,
      },
      RELAY_TIMEOUT_MS,
    )
    if (isRecord(answer)) await passOn(answer, chatId)
  } catch (error) {
    console.error("[whatsapp] asistente de ventas: error respondiendo:", (error as Error).message)
  } finally {
    void show("paused")
  }
}

/** The agent's answer, unless a person has taken the chat over meanwhile, and its notices to others. */
async function passOn({ reply, notifications }: Record<string, unknown>, chatId: string): Promise<void> {
  // Checked after the agent has answered, since a person may have written during the wait. Only
  // the reply is held back then; the notices below still go out.
  if (typeof reply === "string" && reply && openConnection() && !reportedRecently(chatId)) {
    await sendTracked(chatId, { text: reply })
  }
  for (const notice of Array.isArray(notifications) ? notifications : []) {
    if (!isRecord(notice) || typeof notice.text !== "string") continue
    const number = toWhatsappNumber(String(notice.to ?? ""))
    if (number && openConnection()) await sendTracked(phoneChatOf(number), { text: notice.text })
  }
}

async function resolveCustomerPhone(
  { phone, chatId }: IncomingWhatsappMessage,
  connection: WhatsappConnection,
): Promise<string> {
  // Only a hidden id needs the lookup. An empty result reaches the agent as undefined, not as an
  // empty number.
  if (phone || !isHiddenChat(chatId)) return phone ?? ""
  const phoneId = await connection.findPhoneChat(chatId).catch(() => null)
  return phoneId && isPhoneChat(phoneId) ? digitsOfId(phoneId) : ""
}

/** Anybody can send one, and not all say how long they are: it is given up as soon as it is too large. */
async function downloadVoiceNote(
  { mimeType, message }: NonNullable<IncomingWhatsappMessage["voiceNote"]>,
  connection: WhatsappConnection,
): Promise<{ audio_base64: string; audio_mime_type: string } | undefined> {
  try {
    const chunks: Buffer[] = []
    let size = 0
    for await (const chunk of connection.readVoiceNote(message, AbortSignal.timeout(RELAY_TIMEOUT_MS))) {
      size += chunk.length
      // Checked before the chunk is kept, so memory stays bounded; leaving the loop also closes
      // the stream.
      if (size > MAX_VOICE_NOTE_BYTES) return undefined
      chunks.push(chunk)
    }
    if (size === 0) return undefined
    return { audio_base64: Buffer.concat(chunks).toString("base64"), audio_mime_type: mimeType }
  } catch (error) {
    console.error("[whatsapp] no se pudo descargar la nota de voz:", (error as Error).message)
    return undefined
  }
}
