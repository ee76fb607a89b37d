import { defaultShouldDehydrateQuery, type Query } from "@tanstack/react-query"
import type { PersistedClient, Persister } from "@tanstack/react-query-persist-client"
import { decodeJwt } from "jose"
import { bridge } from "../bridge.ts"
import { readStored, removeStored, writeStored } from "../window-storage.ts"
import { getBaseUrl } from "./base-url.ts"

/** What the screens read last, kept so that the next window shows figures at once. */
const STORAGE_KEY = "query-snapshot"
/** When a window last read something new, stored at once: the snapshot itself may have to wait for the keys. */
const NEWS_KEY = "query-snapshot:news-at"
const WRITE_EVERY_MS = 1000
/** Each snapshot goes to the disk whole. A large shop's is megabytes: not at every sale, but some 10 MB an hour. */
const CHARACTERS_PER_MS = 3
/** The first ones don't wait: what a till opens with comes in several answers, and the next till needs them all. */
const CHARACTERS_AT_ONCE = 10_000_000
const MAX_AGE_MS = 24 * 60 * 60 * 1000
/** In characters. The storage holds about five million, and the windows keep their preferences there too. */
const MAX_LENGTH = 4_500_000
/** A large snapshot takes tens of milliseconds to write: never in the middle of typing or of a scan. */
const KEYS_AT_REST_MS = 500

/** Whose figures these are. Empty while nobody is signed in: then nothing is kept or restored. */
let owner = ""
let waiting: PersistedClient | undefined
let lastWritten = ""
/** In characters, since the window opened. */
let writtenLength = 0
let isClosed = false
let lastKeyAt = Number.NEGATIVE_INFINITY
/** Results that found no room. A new window reads them from the server, and they are not measured again. */
const leftOut = new Set<string>()

export const digest = async (text: string) =>
  new Uint8Array(await crypto.subtle.digest("SHA-256", new TextEncoder().encode(text))).toHex()

/** A session keeps its name when its token is renewed; other servers' tokens have none, and stay. */
const sessionOf = (token: string) => {
  try {
    return decodeJwt(token).jti ?? token
  } catch {
    return token
  }
}

/** A session is one user's of one company; with the mode and the address it names the data's owner. */
export const identifySnapshot = async (addressKnown: Promise<void>) => {
  const [mode, token] = await Promise.all([bridge().config.getMode(), bridge().auth.getToken(), addressKnown])
  owner = token ? `${mode} ${getBaseUrl()} ${await digest(sessionOf(token))}` : ""
}

function serialize({ buster, timestamp, clientState }: PersistedClient): string {
  const kept: string[] = []
  let room = MAX_LENGTH
  for (const query of clientState.queries) {
    const text = JSON.stringify(query)
    if (text.length > room) leftOut.add(query.queryHash)
    else {
      kept.push(text)
      room -= text.length
    }
  }
  return `{"buster":${JSON.stringify(buster)},"timestamp":${timestamp},"clientState":{"mutations":[],"queries":[${kept}]}}`
}

const write = () => {
  if (performance.now() - lastKeyAt < KEYS_AT_REST_MS) return void setTimeout(write, WRITE_EVERY_MS)
  const snapshot = waiting
  waiting = undefined
  if (!snapshot || isClosed) return
  const text = serialize(snapshot)
  writtenLength += text.length
  if (!writeStored(STORAGE_KEY, text)) removeStored(STORAGE_KEY)
}

const persister: Persister = {
  persistClient: (snapshot) => {
    if (!owner || isClosed) return
    const contents = snapshot.clientState.queries
      .map(({ queryHash, state }) => `${queryHash}${state.dataUpdatedAt}${state.isInvalidated}`)
      .join()
    if (contents === lastWritten) return
    lastWritten = contents
    writeStored(NEWS_KEY, String(snapshot.timestamp))
    // What a new window finds while this one rests is older, and is read again.
    const rest = (writtenLength - CHARACTERS_AT_ONCE) / CHARACTERS_PER_MS - performance.now()
    if (!waiting) setTimeout(write, Math.max(WRITE_EVERY_MS, rest))
    waiting = snapshot
  },
  restoreClient: () => {
    const stored = owner && readStored(STORAGE_KEY)
    if (!stored) return
    const snapshot: PersistedClient = JSON.parse(stored)
    // Figures from before the last news are shown all the same, but never pass for fresh.
    if (snapshot.timestamp < Number(readStored(NEWS_KEY)))
      for (const { state } of snapshot.clientState.queries) state.isInvalidated = true
    return snapshot
  },
  removeClient: () => removeStored(STORAGE_KEY),
}

const isPolled = (query: Query) => Boolean((query.options as { refetchInterval?: unknown }).refetchInterval)

export const persistOptions = {
  persister,
  maxAge: MAX_AGE_MS,
  /** With the address of this file, which is another one in each build: other screens may expect other answers. */
  get buster() {
    return `${owner} ${import.meta.url}`
  },
  dehydrateOptions: {
    shouldDehydrateQuery: (query: Query) =>
      defaultShouldDehydrateQuery(query) &&
      !isPolled(query) &&
      query.meta?.inSnapshot !== false &&
      !leftOut.has(query.queryHash),
    shouldDehydrateMutation: () => false,
  },
}

/** Forgets what was read, at once, and keeps this and every other open window from writing it back. */
export const clearPersistedQueryCache = () => {
  isClosed = true
  removeStored(STORAGE_KEY)
}

/** Hears what holds a write back: keys being pressed, and another window clearing the snapshot. */
export const watchSnapshotWrites = () => {
  window.addEventListener("keydown", () => (lastKeyAt = performance.now()), true)
  window.addEventListener("storage", ({ key, newValue }) => {
    if (key === STORAGE_KEY && newValue === null) isClosed = true
  })
}
