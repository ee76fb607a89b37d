import { mkdirSync, writeFileSync } from "node:fs"
import { join } from "node:path"
import type {
  ClientEvent,
  ClientOptions,
  OutgoingContent,
  Presence,
  WhatsappConnection,
} from "../../../main/integrations/whatsapp/client.ts"

// WhatsApp without WhatsApp: events in, sendings recorded.
//
//   vi.mock("./client.ts", () => import("../../../tests/support/stand-ins/whatsapp-client.ts"))

export const ACCOUNT = { id: "573001234567:12@s.whatsapp.net", name: "Mercado El Laurel" }

interface Sent {
  chatId: string
  content: OutgoingContent
}

class ScriptedConnection implements WhatsappConnection {
  readonly #options: ClientOptions
  readonly sent: Sent[] = []
  readonly presences: [string, Presence][] = []
  hasEnded = false
  isUnlinked = false
  /** Numbers without a WhatsApp account. */
  readonly unknown = new Set<string>()
  /** What it throws at the next sending. */
  failure: Error | undefined
  /** What a voice note holds. */
  media: Iterable<Buffer> = [Buffer.from("voz")]

  constructor(options: ClientOptions) {
    this.#options = options
  }

  tell = (event: ClientEvent) => this.#options.onEvent(event)
  findSent = (id: string) => this.#options.findSent(id)

  account = () => ACCOUNT
  newMessageId = () => `S${this.sent.length}`
  async send(chatId: string, content: OutgoingContent, id: string) {
    await undefined
    const { failure } = this
    this.failure = undefined
    if (failure) throw failure
    this.sent.push({ chatId, content })
    return { id, content: { conversation: "text" in content ? content.text : "" } }
  }
  findChat = async (number: string) => (this.unknown.has(number) ? undefined : `${number}@s.whatsapp.net`)
  showPresence = async (chatId: string, presence: Presence) => void this.presences.push([chatId, presence])
  findPhoneChat = async (hiddenId: string) => (hiddenId === "77@lid" ? "573007777777@s.whatsapp.net" : null)
  async *readVoiceNote() {
    yield* this.media
  }
  /** The real one, too, reports the close that it causes. */
  async unlink() {
    this.isUnlinked = true
    this.tell({ kind: "close", isUnlinked: true })
  }
  async end() {
    if (this.hasEnded) return
    this.hasEnded = true
    this.tell({ kind: "close", isUnlinked: false })
  }
}

/** Every connection that was made, the newest last. */
export const connections: ScriptedConnection[] = []
export const latest = () => connections.at(-1)!

/** Keeps each start waiting before it connects, until resolved. */
export const script: { ready: Promise<unknown> } = { ready: Promise.resolve() }

export async function prepareClient(folder: string) {
  await script.ready
  mkdirSync(folder, { recursive: true })
  return (options: ClientOptions) => {
    writeFileSync(join(folder, "creds.json"), "{}")
    const connection = new ScriptedConnection(options)
    connections.push(connection)
    return connection
  }
}
