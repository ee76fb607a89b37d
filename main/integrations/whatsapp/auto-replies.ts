/*
 * Recognises messages that a phone sends by itself, by two signs: the text is a known template, or
 * it left within five seconds of the chat's last incoming message. A text becomes a template once
 * it has been seen in enough different chats. The two functions at the end carry the templates to
 * and from disk, so that they outlast a restart; a failure there is logged and goes no further.
 */
import { join } from "node:path"
import { readPrivateJson, writePrivateFile } from "../../../platform/storage/atomic-file.ts"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { RecentMap } from "./recent-map.ts"

const AUTO_REPLY_WINDOW_MS = 5000
const TEMPLATE_MIN_CHATS = 3
const MAX_TEMPLATES = 50
/** A person's "ok" in three chats must not count as automatic for ever. */
const MIN_TEMPLATE_LENGTH = 20

function normalizeTemplate(text: string): string {
  const normalized = text.toLowerCase().replace(/\s+/g, " ").trim()
  // The empty string means too short to judge. It never enters the known templates, so a short
  // text can only count as automatic by its timing.
  return normalized.length < MIN_TEMPLATE_LENGTH ? "" : normalized
}

/** Tells the greetings that the phone sends by itself from what a person writes. */
export class AutoReplyDetector {
  readonly #lastIncoming = new RecentMap<string, number>()
  readonly #seenIn = new RecentMap<string, Set<string>>()
  #known: string[]

  constructor(texts: string[] = []) {
    this.#known = texts
      .map(normalizeTemplate)
      .filter((text) => text)
      .slice(-MAX_TEMPLATES)
  }

  /** The texts that count as automatic wherever they appear, oldest first. */
  get templates(): string[] {
    return [...this.#known]
  }

  noteIncoming(chatId: string, at: number): void {
    // Messages may come out of order, so an older one must not move the moment back.
    if (at > (this.#lastIncoming.get(chatId) ?? 0)) this.#lastIncoming.set(chatId, at)
  }

  isAutomated(chatId: string, text: string, at: number): boolean {
    if (this.#known.includes(normalizeTemplate(text))) return true
    // NaN makes both comparisons false, so a chat without a noted incoming message is not
    // automatic by timing. With one noted at 10000, a text at 14000 counts and one at 16000 does
    // not.
    const since = at - (this.#lastIncoming.get(chatId) ?? Number.NaN)
    return since >= 0 && since <= AUTO_REPLY_WINDOW_MS
  }

  /** True when the text has just become a template. */
  learn(chatId: string, text: string): boolean {
    const template = normalizeTemplate(text)
    if (!template || this.#known.includes(template)) return false
    // A set, so repeats in one chat add nothing: the third different chat makes the template.
    const chats = (this.#seenIn.get(template) ?? new Set()).add(chatId)
    this.#seenIn.set(template, chats)
    if (chats.size < TEMPLATE_MIN_CHATS) return false
    this.#known = [...this.#known, template].slice(-MAX_TEMPLATES)
    this.#seenIn.delete(template)
    return true
  }
}

const templatesFile = () => join(getDataFolder(), "whatsapp-auto-replies.json")

export function readAutoReplyTemplates(): string[] {
  try {
    const texts = (readPrivateJson(templatesFile(), Array.isArray) ?? []) as unknown[]
    return texts.filter((text) => typeof text === "string")
  } catch (error) {
    console.error("[whatsapp] no se pudieron leer las plantillas automáticas:", (error as Error).message)
    return []
  }
}

export function saveAutoReplyTemplates({ templates }: AutoReplyDetector): void {
  try {
    writePrivateFile(templatesFile(), JSON.stringify(templates))
  } catch (error) {
    console.error("[whatsapp] no se pudieron guardar las plantillas automáticas:", (error as Error).message)
  }
}
