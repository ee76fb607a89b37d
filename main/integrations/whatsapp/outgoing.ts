/*
 * Sends three kinds of message: receipts, follow-ups and a test text. Receipts are written to disk
 * and wait in a queue that sends them one by one with a random pause, while the two texts leave at
 * once and are held back by cooldowns. Each entry point checks the connection first and answers
 * with a refusal in Spanish, which also carries most failures of a sending. The queue, the count
 * of arriving tickets and the cooldowns live in memory only.
 */
import { randomInt } from "node:crypto"
import { mkdir, readFile, rm, writeFile } from "node:fs/promises"
import { join } from "node:path"
import { setTimeout as wait } from "node:timers/promises"
import {
  toWhatsappNumber,
  type WhatsappFollowUpReply,
  type WhatsappTestReply,
  type WhatsappTicket,
  type WhatsappTicketReply,
} from "../../../common/whatsapp.ts"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { broadcast } from "../../service-access/bridge/channels.ts"
import { digitsOfId, isPhoneChat } from "./chat-ids.ts"
import { Cooldown } from "./cooldown.ts"
import { JobQueue } from "./job-queue.ts"
import { openConnection, sendTracked } from "./session.ts"

const MAX_QUEUE_SIZE = 20
/** WhatsApp blocks a number that sends in bursts, or in a steady beat. */
const QUEUE_PAUSE_MS = { from: 4000, to: 12_000 }
const COOLDOWN_MS = 60_000
const MAX_FOLLOW_UP_LENGTH = 1000
const TICKET_CAPTION = "Gracias por su compra"
const TEST_MESSAGE = "Hola, este es un mensaje de prueba de Tendalix."

interface TicketJob {
  chatId: string
  filePath: string
}

const refuse = (error: string) => ({ success: false as const, error })
const ticketsFolder = () => join(getDataFolder(), "whatsapp-tickets")
/**
 * A file that is already gone, or cannot be deleted, must not stop the queue.
 */
const deleteFile = (path: string) => rm(path, { force: true }).catch(() => {})
const tellQueue = () => broadcast("whatsapp:queue-status", { pending: tickets.length })

/**
 * The timer does not keep the process alive by itself. The pause comes before every ticket, also
 * the first.
 */
const tickets = new JobQueue<TicketJob>(sendTicket, () =>
  wait(randomInt(QUEUE_PAUSE_MS.from, QUEUE_PAUSE_MS.to), undefined, { ref: false }),
)
/** Tickets that have their place in the queue and are not in it yet. */
let arriving = 0
const tests = new Cooldown(COOLDOWN_MS)
const followUps = new Cooldown(COOLDOWN_MS)

/** What an earlier run has left would never be sent. */
export const deleteOldTickets = (): Promise<void> => rm(ticketsFolder(), { recursive: true, force: true })

/** A look-up that fails counts as a number without WhatsApp. */
const findChat = async (number: string) =>
  openConnection()
    ?.findChat(number)
    .catch(() => undefined)

/** Answers once the picture waits to be sent, not when it has left. */
export async function enqueueTicketSend({
  number = "",
  imageBase64,
}: Partial<WhatsappTicket>): Promise<WhatsappTicketReply> {
  if (!openConnection()) return refuse("WhatsApp no está conectado.")
  // Counts the tickets still being looked up or written: with 15 waiting and 5 arriving, the next
  // is refused. Nothing may be awaited between this check and the increment below, or several
  // calls could pass on the same count.
  if (tickets.length + arriving >= MAX_QUEUE_SIZE) {
    return refuse("Hay demasiados envíos en cola. Espera a que se vacíen antes de enviar más.")
  }
  const phone = toWhatsappNumber(number)
  if (!phone) return refuse("El cliente no tiene un número de teléfono válido.")
  if (!imageBase64) return refuse("No se pudo generar la imagen del ticket.")

  const filePath = join(ticketsFolder(), `ticket-${Date.now()}-${randomInt(1e9)}.png`)
  arriving++
  try {
    const chatId = await findChat(phone)
    if (!chatId) return refuse("El número del cliente no tiene WhatsApp.")
    await mkdir(ticketsFolder(), { recursive: true, mode: 0o700 })
    await writeFile(filePath, Buffer.from(imageBase64, "base64"), { mode: 0o600 })
    // From here the queue owns the file: it is deleted after the attempt to send, or when the
    // queue is drained.
    tickets.add({ chatId, filePath })
    tellQueue()
    return { success: true, pending: tickets.length }
  } catch (error) {
    await deleteFile(filePath)
    console.error("[whatsapp] error al encolar ticket:", error)
    return refuse((error as Error).message || "No se pudo encolar el ticket.")
  } finally {
    // Runs on refusal and failure too, so that no place stays taken. After a success the ticket is
    // already counted by the queue, with no gap between the two counts.
    arriving--
  }
}

/**
 * The queue needs a job that does not fail, so errors end here in the log. A ticket gets one
 * attempt: its file is deleted whether it was sent, failed or found no connection.
 */
async function sendTicket({ chatId, filePath }: TicketJob): Promise<void> {
  try {
    if (openConnection()) {
      await sendTracked(chatId, { image: await readFile(filePath), caption: TICKET_CAPTION })
    } else {
      console.warn("[whatsapp] un ticket en cola no se envió: WhatsApp no está conectado.")
    }
  } catch (error) {
    console.error("[whatsapp] error enviando ticket:", error)
  }
  await deleteFile(filePath)
  tellQueue()
}

/** Drops the tickets that wait. */
export async function drainTickets(): Promise<void> {
  // The ticket being sent at this moment has already left the queue, so it is not dropped and
  // deletes its own file.
  const dropped = tickets.drain()
  tellQueue()
  await Promise.all(dropped.map(({ filePath }) => deleteFile(filePath)))
}

/** Sends now, or refuses; gives the chat that it went to. */
async function sendText(
  phone: string,
  text: string,
  what: string,
): Promise<{ chatId: string } | { error: string }> {
  try {
    const chatId = await findChat(phone)
    if (!chatId) return { error: "Ese número no tiene una cuenta de WhatsApp." }
    await sendTracked(chatId, { text })
    return { chatId }
  } catch (error) {
    console.error(`[whatsapp] error al enviar ${what}:`, error)
    return { error: (error as Error).message || "No se pudo enviar el mensaje." }
  }
}

/**
 * Rounded up, so that a wait of 200 ms reads as 1 s and not as 0.
 */
const seconds = (milliseconds: number) => Math.ceil(milliseconds / 1000)

/** A fixed text that only proves that the link works. One pause holds for all numbers. */
export async function sendTestMessage(number = ""): Promise<WhatsappTestReply> {
  if (!openConnection()) return refuse("WhatsApp no está conectado. Escanea el QR primero.")
  // Taken before the number is checked and before anything is awaited, so a second request
  // meanwhile is refused.
  const left = tests.take()
  if (left > 0) {
    const error = `Espera ${seconds(left)} s antes de enviar otro mensaje de prueba.`
    return { ...refuse(error), retryAfterMs: left }
  }
  const phone = toWhatsappNumber(number)
  const sent = phone
    ? await sendText(phone, TEST_MESSAGE, "mensaje")
    : { error: "El número ingresado no es válido." }
  if ("error" in sent) {
    // Only a success may cost a pause, so an invalid number or a failed sending frees it.
    tests.giveBack()
    return refuse(sent.error)
  }
  // Begins the pause anew at the success. If the sending took 3 s, the pause ends 63 s after it
  // was first taken, which agrees with the full minute given back here.
  tests.start()
  return { success: true, retryAfterMs: COOLDOWN_MS }
}

export const forgetLastTest = (): void => tests.giveBack()

/**
 * The limit holds for the trimmed text: 1000 characters between spaces pass, while blanks alone
 * give null.
 */
const followUpTextOrNull = (text: string) => {
  const trimmed = text.trim()
  return trimmed && trimmed.length <= MAX_FOLLOW_UP_LENGTH ? trimmed : null
}

/** A greeting to a customer, with a pause for each number. */
export async function sendFollowUpMessage(number = "", written = ""): Promise<WhatsappFollowUpReply> {
  if (!openConnection()) {
    return refuse("WhatsApp no está conectado. Conéctalo en Configuraciones → WhatsApp.")
  }
  const text = followUpTextOrNull(written)
  if (!text) return refuse("El mensaje está vacío o es demasiado largo.")
  const phone = toWhatsappNumber(number)
  if (!phone) return refuse("El número del cliente no es válido.")
  // The key is the normalised number, so other spellings of it meet the same pause. Unlike the
  // test message, this pause runs from here and not from the success.
  const left = followUps.take(phone)
  if (left > 0) return refuse(`Ya le enviaste un mensaje a este cliente. Espera ${seconds(left)} s.`)

  const sent = await sendText(phone, text, "el seguimiento")
  if ("error" in sent) {
    followUps.giveBack(phone)
    return refuse(sent.error)
  }
  const { chatId } = sent
  // The digits of a hidden chat are no phone number, so the number that was asked for is given
  // instead.
  return { success: true, chat_id: chatId, phone: isPhoneChat(chatId) ? digitsOfId(chatId) : phone }
}
