import { digitsOfId, isPersonalChat, isPhoneChat } from "./chat-ids.ts"
import type { ReceivedMessage } from "./client.ts"

const MAX_VOICE_NOTE_SECONDS = 120
/** What arrives late, after the machine slept, says nothing of who answers now. */
const HUMAN_INTERVENTION_MAX_AGE_MS = 2 * 60_000
const DEFAULT_VOICE_NOTE_TYPE = "audio/ogg; codecs=opus"

/** A customer's message that the sales agent can answer. */
export interface IncomingWhatsappMessage {
  chatId: string
  /** Empty for a voice note. */
  text: string
  senderName?: string
  messageId: string
  /** The sender's digits, when the message tells them. */
  phone?: string
  voiceNote?: { mimeType: string; message: ReceivedMessage }
}

/** The content, also of a disappearing message. */
const contentOf = ({ message }: ReceivedMessage) => message?.ephemeralMessage?.message ?? message ?? {}

export const textOf = (message: ReceivedMessage): string => {
  const { conversation, extendedTextMessage } = contentOf(message)
  return (conversation || extendedTextMessage?.text || "").trim()
}

/** A count may be a number or an object of its own, which only its text tells. */
const toNumber = (value: unknown) => (value == null ? Number.NaN : Number(String(value)))

/** In milliseconds; the present one when the message carries none. */
export const momentOf = (message: ReceivedMessage, now: number): number =>
  toNumber(message.messageTimestamp) * 1000 || now

export function extractIncomingMessage(message: ReceivedMessage): IncomingWhatsappMessage | undefined {
  const { remoteJid: chatId, remoteJidAlt: otherId, id: messageId, fromMe } = message.key ?? {}
  if (fromMe || !chatId || !messageId || !isPersonalChat(chatId)) return undefined
  const phoneId = [chatId, otherId].find((id) => id && isPhoneChat(id))
  const incoming = {
    chatId,
    messageId,
    text: textOf(message),
    senderName: message.pushName?.trim() || undefined,
    phone: phoneId ? digitsOfId(phoneId) : undefined,
  }
  if (incoming.text) return incoming
  const { audioMessage } = contentOf(message)
  if (!audioMessage || toNumber(audioMessage.seconds) > MAX_VOICE_NOTE_SECONDS) return undefined
  const mimeType = audioMessage.mimetype?.trim() || DEFAULT_VOICE_NOTE_TYPE
  return { ...incoming, voiceNote: { mimeType, message } }
}

const ENVELOPE_PARTS = ["messageContextInfo", "senderKeyDistributionMessage"]

/** The chat in which a person has just written from the phone. */
export function detectHumanIntervention(
  message: ReceivedMessage,
  isSystemMessage: (id: string) => boolean,
  now: number,
  maxAge = HUMAN_INTERVENTION_MAX_AGE_MS,
): string | undefined {
  const { remoteJid: chatId, id, fromMe } = message.key ?? {}
  if (!fromMe || !chatId || !id || !isPersonalChat(chatId) || isSystemMessage(id)) return undefined
  const parts = Object.entries(contentOf(message))
    .filter(([name, part]) => part != null && !ENVELOPE_PARTS.includes(name))
    .map(([name]) => name)
  if (parts.every((name) => name === "protocolMessage")) return undefined
  return now - momentOf(message, now) <= maxAge ? chatId : undefined
}
