import { existsSync, rmSync } from "node:fs"
import { join } from "node:path"
import type { WhatsappStatus } from "../../../common/whatsapp.ts"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { broadcast } from "../../service-access/bridge/channels.ts"
import { digitsOfId } from "./chat-ids.ts"
import {
  type ClientEvent,
  type OutgoingContent,
  prepareClient,
  type ReceivedMessage,
  type SentContent,
  type WhatsappConnection,
} from "./client.ts"
import { applyConsoleFilter } from "./console-filter.ts"
import { RecentMap } from "./recent-map.ts"

type OnMessages = (messages: ReceivedMessage[], isLive: boolean) => void

const RESTART_DELAY_MS = 3000

let status: WhatsappStatus = { status: "disconnected" }
/** What an earlier connection still reports is not heeded: only this one's events are. */
let connection: WhatsappConnection | undefined
/** Stands for the start that is under way. One that finds another here, or none, was overtaken. */
let starting: symbol | undefined
let unlinking: Promise<void> | undefined
let restart: NodeJS.Timeout | undefined
const sentMessages = new RecentMap<string, SentContent>()
const systemMessageIds = new RecentMap<string, true>()

const authFolder = () => join(getDataFolder(), "whatsapp-auth")

/** Whether a phone was linked and has not been unlinked since. */
export const hasWhatsappSession = (): boolean => existsSync(join(authFolder(), "creds.json"))

export const getWhatsappState = (): WhatsappStatus => status

/** The open connection; undefined while nothing can be sent. */
export const openConnection = (): WhatsappConnection | undefined =>
  status.status === "connected" ? connection : undefined

/** Whether the link itself sent that message, rather than a person from the phone. */
export const isSystemMessage = (id: string): boolean => systemMessageIds.has(id)

function tell(next: WhatsappStatus): void {
  status = next
  broadcast("whatsapp:status", next)
}

function clearAuthFolder(): void {
  try {
    rmSync(authFolder(), { recursive: true, force: true, maxRetries: 5 })
  } catch (error) {
    console.error("[whatsapp] no se pudo limpiar la carpeta de sesión:", error)
  }
}

/** Does nothing while a connection stands or is being made. A failure is told to the windows. */
export async function startSession(onMessages: OnMessages): Promise<void> {
  applyConsoleFilter()
  if (connection || starting || unlinking) return
  clearTimeout(restart)
  const start = Symbol()
  starting = start
  tell({ status: "connecting" })
  try {
    const connect = await prepareClient(authFolder())
    if (starting !== start) return
    let heeded: Promise<unknown> = Promise.resolve()
    const opened = connect({
      findSent: (id) => sentMessages.get(id),
      // One after the other: the picture of a code takes a moment, and must not appear over what came after it.
      onEvent: (event) => {
        heeded = heeded
          .then(() => (opened === connection ? heed(event, opened, onMessages) : undefined))
          .catch((error) => console.error("[whatsapp]", error))
      },
    })
    connection = opened
  } catch (error) {
    console.error("[whatsapp] error al conectar:", error)
    if (starting !== start) return
    tell({ status: "error", message: (error as Error).message || "No se pudo iniciar WhatsApp." })
  } finally {
    if (starting === start) starting = undefined
  }
}

async function heed(event: ClientEvent, from: WhatsappConnection, onMessages: OnMessages): Promise<void> {
  switch (event.kind) {
    case "messages":
      return onMessages(event.messages, event.isLive)
    case "code": {
      const shown = await pictureOf(event.code)
      if (from === connection) tell(shown)
      return
    }
    case "open": {
      const { id = "", name } = from.account() ?? {}
      return tell({ status: "connected", phone: digitsOfId(id), ...(name && { name }) })
    }
    case "close":
      connection = undefined
      if (event.isUnlinked) {
        void from.end()
        clearAuthFolder()
        return tell({ status: "disconnected" })
      }
      tell({ status: "connecting" })
      restart = setTimeout(startSession, RESTART_DELAY_MS, onMessages)
  }
}

async function pictureOf(code: string): Promise<WhatsappStatus> {
  try {
    const { toDataURL } = await import("qrcode")
    return { status: "qr", qr: await toDataURL(code, { margin: 1, width: 320 }) }
  } catch (error) {
    console.error("[whatsapp] error generando QR:", error)
    return { status: "error", message: "No se pudo generar el código QR." }
  }
}

/** From here on nothing that the present connection or start still does is heeded. */
function letGo(): WhatsappConnection | undefined {
  const left = connection
  clearTimeout(restart)
  connection = starting = undefined
  sentMessages.clear()
  return left
}

/** Takes this device off the phone and forgets the link, also when the phone cannot be told. */
export function unlinkSession(): Promise<void> {
  unlinking ??= unlink().finally(() => {
    unlinking = undefined
  })
  return unlinking
}

async function unlink(): Promise<void> {
  const left = letGo()
  await left?.unlink().catch(() => {})
  await left?.end().catch(() => {})
  clearAuthFolder()
  tell({ status: "disconnected" })
}

/** Ends the connection and keeps the link for the next start. */
export async function endSession(): Promise<void> {
  await letGo()
    ?.end()
    .catch(() => {})
}

/** The one road by which the link sends anything. */
export async function sendTracked(
  chatId: string,
  content: OutgoingContent,
): Promise<Awaited<ReturnType<WhatsappConnection["send"]>>> {
  if (!connection) throw new Error("WhatsApp no está conectado.")
  // Known beforehand: the message can come back as the account's own before the sending has ended.
  const messageId = connection.newMessageId()
  systemMessageIds.set(messageId, true)
  const sent = await connection.send(chatId, content, messageId)
  if (sent.id) {
    systemMessageIds.set(sent.id, true)
    if (sent.content) sentMessages.set(sent.id, sent.content)
  }
  return sent
}
