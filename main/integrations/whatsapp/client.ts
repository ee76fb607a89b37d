import { mkdir } from "node:fs/promises"
import type { Readable } from "node:stream"
import { setTimeout as wait } from "node:timers/promises"
import type { AnyMessageContent, SignalKeyStore, WAMessage, WAMessageContent } from "baileys"

// The only file that knows the WhatsApp library. An installation that never links a phone never loads it.

export type ReceivedMessage = WAMessage
export type SentContent = WAMessageContent
export type OutgoingContent = Extract<AnyMessageContent, { text: string } | { image: unknown }>
export type Presence = "composing" | "recording" | "paused"

export type ClientEvent =
  | { kind: "code"; code: string }
  | { kind: "open" }
  /** `isUnlinked`: the phone has removed this device. */
  | { kind: "close"; isUnlinked: boolean }
  /** `isLive`: as they arrive, rather than from the phone's history. */
  | { kind: "messages"; messages: ReceivedMessage[]; isLive: boolean }

export interface WhatsappConnection {
  /** The linked account, once the connection is open. */
  account(): { id: string; name?: string } | undefined
  newMessageId(): string
  send(
    chatId: string,
    content: OutgoingContent,
    messageId: string,
  ): Promise<{ id?: string | null; content?: SentContent | null }>
  /** The chat of whoever has that number; none without a WhatsApp account. */
  findChat(number: string): Promise<string | undefined>
  showPresence(chatId: string, presence: Presence): Promise<void>
  /** The chat under its phone number of one that WhatsApp names by a hidden identity. */
  findPhoneChat(hiddenId: string): Promise<string | null>
  openMedia(message: ReceivedMessage, signal: AbortSignal): Promise<Readable>
  /** Removes this device from the phone. */
  unlink(): Promise<void>
  /** Resolves when the credentials are on disk as they were last. */
  end(): Promise<void>
}

export interface ClientOptions {
  onEvent(event: ClientEvent): void
  /** What was sent under an id, to send it again to a phone that could not read it. */
  findSent(id: string): SentContent | undefined
}

const VERSION_TIMEOUT_MS = 5000

const ignore = () => {}
const silentLogger = {
  level: "silent",
  child: () => silentLogger,
  trace: ignore,
  debug: ignore,
  info: ignore,
  warn: ignore,
  error: ignore,
}

/** All that takes time before a connection. What it gives makes one at once, so that none comes to be unasked. */
export async function prepareClient(folder: string): Promise<(options: ClientOptions) => WhatsappConnection> {
  const library = await import("baileys")
  await mkdir(folder, { recursive: true, mode: 0o700 })
  const { state, saveCreds } = await library.useMultiFileAuthState(folder)
  // The look-up has no time limit of its own. Without an answer the library speaks the version it was made for.
  const latest = await Promise.race([
    library.fetchLatestBaileysVersion(),
    wait(VERSION_TIMEOUT_MS, undefined, { ref: false }),
  ])

  return ({ onEvent, findSent }) => {
    let hasEnded = false
    let saved: Promise<unknown> = Promise.resolve()
    // A folder that was deleted or belongs to a newer connection by then must not be written by this one.
    const save = async (write: () => void | Promise<void>) => {
      if (hasEnded) return
      const before = saved
      saved = Promise.allSettled([before, write()])
      await saved
    }
    const keys: SignalKeyStore = {
      get: state.keys.get,
      set: (data) => save(() => state.keys.set(data)),
    }
    const socket = library.makeWASocket({
      ...(latest && { version: latest.version }),
      auth: { creds: state.creds, keys: library.makeCacheableSignalKeyStore(keys, silentLogger) },
      logger: silentLogger,
      browser: library.Browsers.appropriate("Tendalix"),
      markOnlineOnConnect: false,
      syncFullHistory: false,
      getMessage: async ({ id }) => (id ? findSent(id) : undefined),
    })

    socket.ev.on("creds.update", () => void save(saveCreds))
    socket.ev.on("messages.upsert", ({ messages, type }) =>
      onEvent({ kind: "messages", messages, isLive: type === "notify" }),
    )
    socket.ev.on("connection.update", ({ qr, connection, lastDisconnect }) => {
      if (qr) onEvent({ kind: "code", code: qr })
      if (connection === "open") onEvent({ kind: "open" })
      if (connection === "close") {
        const reason = (lastDisconnect?.error as { output?: { statusCode?: number } } | undefined)?.output
        onEvent({ kind: "close", isUnlinked: reason?.statusCode === library.DisconnectReason.loggedOut })
      }
    })

    return {
      account() {
        const { user } = socket
        return user && { id: user.id, name: user.name || user.verifiedName }
      },
      newMessageId: () => library.generateMessageIDV2(socket.user?.id),
      async send(chatId, content, messageId) {
        const sent = await socket.sendMessage(chatId, content, { messageId })
        return { id: sent?.key.id, content: sent?.message }
      },
      async findChat(number) {
        const [found] = (await socket.onWhatsApp(number)) ?? []
        return found?.exists ? found.jid : undefined
      },
      showPresence: (chatId, presence) => socket.sendPresenceUpdate(presence, chatId),
      findPhoneChat: (hiddenId) => socket.signalRepository.lidMapping.getPNForLID(hiddenId),
      openMedia: (message, signal) =>
        library.downloadMediaMessage(
          message,
          "stream",
          { options: { signal } },
          { reuploadRequest: socket.updateMediaMessage, logger: silentLogger },
        ),
      unlink: () => socket.logout(),
      async end() {
        hasEnded = true
        await socket.end(undefined)
        await saved
      },
    }
  }
}
