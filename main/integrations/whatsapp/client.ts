import { createDecipheriv } from "node:crypto"
import { mkdir } from "node:fs/promises"
import { setTimeout as wait } from "node:timers/promises"
import type { AnyMessageContent, CacheStore, SignalKeyStore, WAMessage, WAMessageContent } from "baileys"
import { RecentMap } from "./recent-map.ts"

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
  readVoiceNote(message: ReceivedMessage, signal: AbortSignal): AsyncIterable<Buffer>
  /** Removes this device from the phone. */
  unlink(): Promise<void>
  /** Resolves when the credentials are on disk as they were last, whether or not WhatsApp answers. */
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

/**
 * In place of the library's own caches: each of those keeps a timer that outlives its connection, and a machine without
 * internet makes a new set every few seconds.
 */
function cacheFor(minutes: number): CacheStore {
  const entries = new RecentMap<string, { value: unknown; at: number }>()
  return {
    get: <Value>(key: string) => {
      const entry = entries.get(key)
      // After a wrong clock was corrected, an entry may lie in the future.
      const isFresh = entry && Math.abs(Date.now() - entry.at) < minutes * 60_000
      return isFresh ? (entry.value as Value) : undefined
    },
    set: (key, value) => void entries.set(key, { value, at: Date.now() }),
    del: (key) => void entries.delete(key),
    flushAll: () => entries.clear(),
  }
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
    const writes = new Set<Promise<void>>()
    // A folder that was deleted or belongs to a newer connection by then must not be written by this one.
    const save = async (write: () => Promise<void>) => {
      if (hasEnded) return
      const writing = write()
      writes.add(writing)
      await writing.finally(() => writes.delete(writing))
    }
    const keys: SignalKeyStore = {
      get: state.keys.get,
      set: (data) => save(async () => state.keys.set(data)),
    }
    const socket = library.makeWASocket({
      ...(latest && { version: latest.version }),
      auth: {
        creds: state.creds,
        keys: library.makeCacheableSignalKeyStore(keys, silentLogger, cacheFor(5)),
      },
      userDevicesCache: cacheFor(5),
      callOfferCache: cacheFor(5),
      msgRetryCounterCache: cacheFor(60),
      placeholderResendCache: cacheFor(60),
      logger: silentLogger,
      browser: library.Browsers.appropriate("Tendalix"),
      markOnlineOnConnect: false,
      syncFullHistory: false,
      getMessage: async ({ id }) => (id ? findSent(id) : undefined),
    })

    socket.ev.on("creds.update", () => {
      save(saveCreds).catch((error) => console.error("[whatsapp] no se pudo guardar la sesión:", error))
    })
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
      readVoiceNote,
      unlink: () => socket.logout(),
      async end() {
        hasEnded = true
        // Without a network it would wait half a minute for the other side's farewell.
        void socket.end(undefined)
        await Promise.allSettled(writes)
      },
    }
  }
}

/** A signature of that many bytes follows what is encrypted. */
const SIGNATURE_LENGTH = 10

/** The library's own download knows no time limit, and waits for ever once its source has broken off. */
export async function* readVoiceNote(
  { message }: ReceivedMessage,
  signal: AbortSignal,
): AsyncGenerator<Buffer> {
  const library = await import("baileys")
  const { directPath, url, mediaKey } = library.extractMessageContent(message)?.audioMessage ?? {}
  const { cipherKey, iv } = await library.getMediaKeys(mediaKey, "audio")
  // Whoever wrote the message named the address.
  const address = new URL(directPath ? library.getUrlFromDirectPath(directPath) : (url ?? ""))
  if (!address.hostname.endsWith(".whatsapp.net")) throw new Error(`${address.host} no es de WhatsApp`)
  const response = await fetch(address, { signal, headers: { Origin: library.DEFAULT_ORIGIN } })
  if (!response.ok || !response.body) throw new Error(`HTTP ${response.status}`)

  const decipher = createDecipheriv("aes-256-cbc", cipherKey, iv)
  let held = Buffer.alloc(0)
  for await (const chunk of response.body) {
    const bytes = Buffer.concat([held, chunk])
    const end = Math.max(0, bytes.length - SIGNATURE_LENGTH)
    held = bytes.subarray(end)
    yield decipher.update(bytes.subarray(0, end))
  }
  yield decipher.final()
}
