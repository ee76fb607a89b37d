import { create, type StoreApi } from "zustand"
import { getBaseUrl } from "../../../shell/http/base-url.ts"
import { refresh } from "../../../shell/operations/refresh.ts"
import { getKnownProfile } from "../../../shell/profile/profile.ts"
import { readStored, writeStored } from "../../../shell/window-storage.ts"
import type { AiCard } from "../../cards/ai-card.ts"
import { applyCard, isPreview } from "../../cards/card-lifecycle.ts"
import { refreshAfterCard } from "../../cards/refresh-after-card.ts"
import { type AiAttachment, MAX_ATTACHMENTS_PER_MESSAGE } from "../attachments/ai-attachment.ts"
import { validateDraft } from "../composer/draft-rules.ts"
import type { TimedCredits } from "../protocol/credits.ts"
import { toRequestTurns } from "../protocol/request-turns.ts"
import { streamAiChat } from "../protocol/stream-chat.ts"
import type { AiStreamEvent } from "../protocol/stream-events.ts"
import type { ChatConversation, ChatMessage, ChatToolTrace } from "./conversation.ts"
import { parseStoredState, serializeState } from "./stored-conversation.ts"
import { titleOfQuestion } from "./title.ts"

interface AIChatStore {
  /** The stored conversation has been read. */
  hydrated: boolean
  conversation: ChatConversation | null
  isStreaming: boolean
  /** As last told during an answer. */
  credits: TimedCredits | null
  /** For the page to call whenever it opens; storage is read once for each person. */
  hydrate: () => void
  /** Resolves when the answer has ended, well or badly. */
  sendMessage: (text: string, attachments?: AiAttachment[]) => Promise<void>
  stopStreaming: () => void
  /** Asks the last question again, in place of its failed answer. */
  retryLast: () => Promise<void>
  startNewConversation: () => void
}

const STORAGE_KEY = "ai-chat"

/** Whose conversation this is: the next person at this machine must not read it, nor send it as their own. */
const whoIsHere = () => {
  const { companyProfile, userProfile } = getKnownProfile()
  return [getBaseUrl(), companyProfile?.primary?.id, userProfile?.type, userProfile?.id].join(" ")
}

/** What a tool of such a name began may be done, though the answer never came to say so. */
const isAction = ({ name, status }: ChatToolTrace) => /^(confirm|register)_/.test(name) && status !== "error"

/** Something was done in the business: what shows it stays, and asking again could do it twice. */
const hasActed = ({ cards = [], tools = [] }: ChatMessage) =>
  cards.some((card) => !isPreview(card)) || tools.some(isAction)

/**
 * Whether the next question may be the "sí" to something prepared. Most show a preview that waits; an expense has none.
 */
function awaitsYes(messages: ChatMessage[]) {
  const lastStep = messages.flatMap(({ tools = [] }) => tools.filter(isAction)).at(-1)
  const isPrepared = lastStep && !(lastStep.name.startsWith("confirm_") && lastStep.status === "done")
  const isWaiting = (card: AiCard) => isPreview(card) && card.status === "pending"
  return isPrepared || messages.some(({ cards }) => cards?.some(isWaiting))
}

/** The confirmed work may be done, though its answer was lost: a failed answer would offer to ask again. */
const withUnknownEnd = (answer: ChatMessage): ChatMessage => ({
  ...answer,
  is_streaming: false,
  notice: "No llegó respuesta: revisa los saldos antes de repetirlo.",
})

export const canRetryReply = (message: ChatMessage, isStreaming: boolean, lastAssistantId?: string) =>
  !isStreaming &&
  message.role === "assistant" &&
  message.id === lastAssistantId &&
  Boolean(message.is_error || message.interrupted) &&
  !hasActed(message)

function withTool(tools: ChatToolTrace[] = [], { name, label, status }: ChatToolTrace) {
  const trace = { name, label, status }
  const index = tools.findIndex((tool) => tool.name === name)
  return index < 0 ? [...tools, trace] : tools.with(index, trace)
}

/** What an event makes of the answer that it belongs to. */
function grow(answer: ChatMessage, event: Exclude<AiStreamEvent, { type: "credits" | "card" }>): ChatMessage {
  switch (event.type) {
    case "delta":
      return { ...answer, content: answer.content + event.text }
    case "tool":
      return { ...answer, tools: withTool(answer.tools, event) }
    case "done":
      return { ...answer, is_streaming: false, notice: event.notice }
    case "error":
      return answer.content.trim() || hasActed(answer)
        ? { ...answer, is_streaming: false, interrupted: true, notice: event.message }
        : { ...answer, is_streaming: false, is_error: true, content: event.message }
  }
}

const withoutThumbnails = (conversation: ChatConversation): ChatConversation => ({
  ...conversation,
  messages: conversation.messages.map((message) => ({
    ...message,
    attachments: message.attachments?.map((file) => ({ ...file, thumbnail_data_url: undefined })),
  })),
})

const FRAME_MS = 16

/** An answer may grow many times between two frames: whoever draws it hears of that once. */
function tellOncePerFrame(store: StoreApi<AIChatStore>) {
  const { subscribe } = store
  store.subscribe = (listener) => {
    let waiting: ReturnType<typeof setTimeout> | undefined
    const leave = subscribe((_, before) => {
      waiting ??= setTimeout(() => {
        waiting = undefined
        listener(store.getState(), before)
      }, FRAME_MS)
    })
    return () => {
      clearTimeout(waiting)
      leave()
    }
  }
}

export const useAIChatStore = create<AIChatStore>((set, get, store) => {
  tellOncePerFrame(store)
  let owner = ""
  let exchange: AbortController | undefined

  const persist = (conversation = get().conversation) => {
    const write = (kept: ChatConversation | null) => writeStored(STORAGE_KEY, serializeState(kept, owner))
    // The storage is shared with everything else that the windows keep, and may be nearly full.
    if (!write(conversation) && conversation) write(withoutThumbnails(conversation))
  }

  const changeMessages = (change: (messages: ChatMessage[]) => ChatMessage[]) =>
    set(({ conversation }) => ({
      conversation: conversation && {
        ...conversation,
        updated_at: Date.now(),
        messages: change(conversation.messages),
      },
    }))

  return {
    hydrated: false,
    conversation: null,
    isStreaming: false,
    credits: null,

    hydrate: () => {
      const present = whoIsHere()
      if (owner === present) return
      exchange?.abort()
      owner = present
      const conversation = parseStoredState(readStored(STORAGE_KEY), owner)
      set({ hydrated: true, conversation, isStreaming: false, credits: null })
    },

    sendMessage: async (text, attachments = []) => {
      const files = attachments.slice(0, MAX_ATTACHMENTS_PER_MESSAGE)
      const { isValid, value: content } = validateDraft(text, files.length)
      if (!isValid || get().isStreaming) return

      const now = Date.now()
      const question: ChatMessage = {
        ...{ id: crypto.randomUUID(), role: "user", content, created_at: now },
        ...(files.length && { attachments: files }),
      }
      const answer: ChatMessage = {
        ...{ id: crypto.randomUUID(), role: "assistant", content: "", created_at: now + 1 },
        is_streaming: true,
      }
      const { id, created_at, title, messages } = get().conversation ?? {
        ...{ id: crypto.randomUUID(), created_at: now, title: "", messages: [] },
      }
      const asked = [...messages, question]
      const conversation: ChatConversation = {
        ...{ id, created_at, updated_at: now, messages: [...asked, answer] },
        title: messages.length ? title : titleOfQuestion(content, files),
      }
      set({ isStreaming: true, conversation })
      const mayConfirm = awaitsYes(messages)
      // If this window closes before the answer comes, the next one shows this.
      if (mayConfirm) persist({ ...conversation, messages: [...asked, withUnknownEnd(answer)] })

      const changeAnswer = (change: (answer: ChatMessage) => ChatMessage) =>
        changeMessages((current) =>
          current.map((message) => (message.id === answer.id ? change(message) : message)),
        )
      exchange = new AbortController()
      const { signal } = exchange
      await streamAiChat(toRequestTurns(asked), signal, (event) => {
        if (signal.aborted) return
        if (event.type === "credits") return set({ credits: { credits: event.credits, at: Date.now() } })
        if (event.type !== "card") {
          const isUnknown = mayConfirm && event.type === "error" && !event.isRefused
          if (isUnknown) void refresh("everything")
          return changeAnswer((current) =>
            isUnknown && !hasActed(current) ? withUnknownEnd(current) : grow(current, event),
          )
        }
        refreshAfterCard(event.card)
        changeMessages((current) => applyCard(current, answer.id, event.card))
      })
      // Whoever stopped it has put the conversation in order, and another answer may be on its way.
      if (signal.aborted) return
      changeAnswer((current) => ({ ...current, is_streaming: false }))
      persist()
      set({ isStreaming: false })
    },

    stopStreaming: () => {
      exchange?.abort()
      if (!get().isStreaming) return
      const hasCome = (message: ChatMessage) =>
        Boolean(message.content.trim() || message.cards?.length || hasActed(message))
      const mayConfirm = awaitsYes(get().conversation!.messages.slice(0, -1))
      if (mayConfirm) void refresh("everything")
      changeMessages((messages) =>
        messages
          .map((message) => {
            if (!message.is_streaming) return message
            return mayConfirm && !hasCome(message)
              ? withUnknownEnd(message)
              : { ...message, is_streaming: false }
          })
          .filter((message) => message.role === "user" || message.notice || hasCome(message)),
      )
      persist()
      set({ isStreaming: false })
    },

    retryLast: async () => {
      const { conversation, isStreaming } = get()
      const index = conversation?.messages.findLastIndex(({ role }) => role === "user") ?? -1
      const question = conversation?.messages[index]
      if (isStreaming || !question || conversation.messages.slice(index).some(hasActed)) return
      changeMessages((messages) => messages.slice(0, index))
      await get().sendMessage(question.content, question.attachments)
    },

    startNewConversation: () => {
      get().stopStreaming()
      set({ conversation: null })
      persist()
    },
  }
})
