/*
 * Plays whole conversations through the chat store, with `Answer` in the place of the service. A
 * test asks with `ask`, lets the answer speak piece by piece, ends it, refuses it or breaks it
 * off, and then looks at the store, the storage and whether a retry is offered. The store and the
 * query client are shared by all tests, so `beforeEach` gives each one a new window and an empty
 * conversation. `reopen` loads the modules afresh to see what survives a restart.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest"
import type { CloudChange } from "../../../../common/machine/cloud-change.ts"
import {
  salePreview,
  transferDone,
  transferPreview,
} from "../../../../tests/support/fixtures/assistant-cards.ts"
import { type Person, profileOf } from "../../../../tests/support/fixtures/people.ts"
import { standInWindow } from "../../../../tests/support/stand-ins/window-stand-in.ts"
import { initApiUrl } from "../../../shell/http/base-url.ts"
import { queryClient } from "../../../shell/http/query-client.ts"
import { getKnownProfile, PROFILE_QUERY } from "../../../shell/profile/profile.ts"
import type { AiAttachment } from "../attachments/ai-attachment.ts"
import { canRetryReply, useAIChatStore } from "./chat-store.ts"
import type { ChatMessage } from "./conversation.ts"

/** What the assistant is asked and how it answers, piece by piece, as the test says. */
class Answer {
  /**
   * Grows from test to test and is not emptied, so tests look at the latest entry or at the
   * growth, not at the total.
   */
  static all: Answer[] = []
  turns: { role: string; content: string }[]
  #id: string
  /**
   * Pieces go to the listeners, while this promise is the end of the exchange. It stays open until
   * `end`, `refuse` or `breakOff` settles it.
   */
  #reply = Promise.withResolvers<Reply | null>()

  constructor({ id, body }: CloudChange) {
    this.#id = id
    this.turns = (body as Answer).turns
    Answer.all.push(this)
  }
  static change = (change: CloudChange) => new Answer(change).#reply.promise
  static listeners = new Set<(id: string, piece: string) => void>()
  static onPiece = (listener: (id: string, piece: string) => void) => {
    Answer.listeners.add(listener)
    return () => void Answer.listeners.delete(listener)
  }
  /** Gives the store time to take it in. */
  async say(event: string, data: object) {
    // Each listener hears every piece together with the id of its exchange. That lets an old
    // answer speak while a newer one is being written.
    for (const listener of Answer.listeners)
      listener(this.#id, `event: ${event}\ndata: ${JSON.stringify(data)}\n\n`)
    // `setImmediate` fires after the waiting promise callbacks, so those have run before the test
    // looks.
    await new Promise(setImmediate)
  }
  end = () => this.#reply.resolve({ status: 200, body: "" })
  refuse = (status: number) => this.#reply.resolve({ status, body: "" })
  /**
   * No reply at all: told as being offline if nothing had come, and as cut off if a piece had.
   */
  breakOff = () => this.#reply.resolve(null)
}
type Reply = { status: number; body: string }

let { stored, storage } = standInWindow({})
const signIn = (person: Person) => {
  const { company_profile, user_profile } = profileOf(person)
  const profile = { companyProfile: company_profile, userProfile: user_profile }
  queryClient.setQueryData(PROFILE_QUERY.queryKey, profile)
}
const chat = () => useAIChatStore.getState()
const messages = () => chat().conversation?.messages ?? []
const lastAnswer = () => messages().findLast(({ role }) => role === "assistant")!
const canRetry = () => canRetryReply(lastAnswer(), chat().isStreaming, lastAnswer().id)
/**
 * Without a stored entry this gives undefined, so a test that expects null also proves that an
 * entry was written.
 */
const saved = () => JSON.parse(stored.get("ai-chat") ?? "{}").conversation
/** As after a restart: the module starts anew, over the same storage. */
const reopen = async () => {
  // The new modules have a query client and a base URL of their own, so both must be set up again
  // before `hydrate`. `chat()` goes on reading the first store, not the reopened one.
  vi.resetModules()
  const again = await import("./chat-store.ts")
  const window = await import("../../../shell/http/query-client.ts")
  const { initApiUrl } = await import("../../../shell/http/base-url.ts")
  await initApiUrl()
  window.queryClient.setQueryData(PROFILE_QUERY.queryKey, getKnownProfile())
  again.useAIChatStore.getState().hydrate()
  return again.useAIChatStore.getState().conversation
}

async function ask(text: string, attachments?: AiAttachment[]) {
  const before = Answer.all.length
  const ended = chat().sendMessage(text, attachments)
  await expect.poll(() => Answer.all.length).toBe(before + 1)
  // `ended` travels inside an object on purpose: returned bare, the promise would be awaited along
  // with `ask`, which could not finish before the answer had.
  return { answer: Answer.all.at(-1)!, ended }
}

/**
 * The preview contains the word "base64", by which the test of the full storage recognises it.
 */
const photo = (id: string): AiAttachment => ({
  ...{
    id,
    file_name: `${id}.jpg`,
    mime_type: "image/jpeg",
    size_bytes: 9,
    expires_at: "2030-01-01T00:00:00Z",
  },
  thumbnail_data_url: "data:image/jpeg;base64,AAAA",
})

// The window comes first, since the steps after it work on it, and the profile is set before
// `hydrate`, which depends on who is signed in. `startNewConversation` then drops what the
// previous test left in the shared store. `stop` does nothing, so a stopped answer can still
// speak.
beforeEach(async () => {
  const getEffectiveUrl = async () => "https://nube.example/api"
  ;({ stored, storage } = standInWindow({
    cloud: { change: Answer.change, onPiece: Answer.onPiece, stop: () => {} },
    config: { getEffectiveUrl, getMode: async () => "cloud" },
  }))
  await initApiUrl()
  signIn("owner")
  chat().hydrate()
  chat().startNewConversation()
})

test("an answer grows in place and is stored once it has ended", async () => {
  const { answer, ended } = await ask(" ## **Ventas** ")
  const question = messages()[0]
  // The second report on `list_sales` updates its entry instead of adding one, which leaves two
  // tools. `get_debtors` never reports its end, yet is stored as "done" once the answer is over.
  await answer.say("tool", { name: "list_sales", label: "Ventas", status: "running" })
  await answer.say("tool", { name: "get_debtors", status: "running" })
  await answer.say("tool", { name: "list_sales", label: "Ventas", status: "done" })
  await answer.say("delta", { text: "Vas " })
  await answer.say("delta", { text: "bien" })
  await answer.say("credits", { daily_limit: 20, used_today: 1, remaining: 19 })
  // A question asked while an answer is being written is ignored: the list below still holds two
  // messages.
  await chat().sendMessage("Otra mientras tanto")

  expect(chat()).toMatchObject({ isStreaming: true, conversation: { title: "Ventas" } })
  expect(chat().credits?.credits.remaining).toBe(19)
  expect(messages()).toMatchObject([
    { role: "user", content: "## **Ventas**" },
    { content: "Vas bien", is_streaming: true, tools: [{ status: "done" }, { name: "get_debtors" }] },
  ])
  // A bubble is drawn again only when its message is another object.
  expect(messages()[0]).toBe(question)
  // Nothing of the exchange is stored while it runs, so the entry still has no conversation.
  expect(saved()).toBeNull()

  answer.end()
  await ended
  expect(chat().isStreaming).toBe(false)
  expect(lastAnswer()).toMatchObject({ content: "Vas bien", is_streaming: false })
  expect(canRetry()).toBe(false)
  expect(await reopen()).toMatchObject({
    title: "Ventas",
    messages: [{}, { content: "Vas bien", tools: [{ status: "done" }, { status: "done" }] }],
  })
})

test("screens hear once in a frame of whatever has come meanwhile", async () => {
  const { answer, ended } = await ask("Hola")
  // Only `setTimeout` is faked. `say` waits for a real `setImmediate`, and would hang if that were
  // faked as well.
  vi.useFakeTimers({ toFake: ["setTimeout"] })
  onTestFinished(() => void vi.useRealTimers())
  const drawn: string[] = []
  onTestFinished(useAIChatStore.subscribe(() => drawn.push(lastAnswer().content)))
  for (const text of ["Todo ", "va ", "bien"]) await answer.say("delta", { text })
  // All three pieces are in, but the subscribers have not been called: that waits for the timer,
  // which then tells them once with the whole text.
  expect(drawn).toEqual([])
  vi.runAllTimers()
  expect(drawn).toEqual(["Todo va bien"])
  answer.end()
  await ended
})

test("an answer that fails says so: in its place when nothing had come, below what had come otherwise", async () => {
  const failed = await ask("Hola", [photo("factura")])
  failed.answer.breakOff()
  await failed.ended
  expect(lastAnswer()).toMatchObject({ is_error: true, content: expect.stringMatching(/^No hay conexión/) })
  expect(canRetry()).toBe(true)

  const retried = chat().retryLast()
  // The retry sends its question a little later, so wait until a new `Answer` has appeared before
  // speaking through it.
  await expect.poll(() => Answer.all.at(-1)).not.toBe(failed.answer)
  // One turn only: the failed answer is not sent, the question isn't repeated, and its file goes
  // along again.
  expect(Answer.all.at(-1)!.turns).toEqual([{ role: "user", content: "Hola", attachment_ids: ["factura"] }])
  await Answer.all.at(-1)!.say("delta", { text: "Buen" })
  Answer.all.at(-1)!.breakOff()
  await retried
  // The new answer took the place of the failed one. Its text had begun, so it is kept and marked
  // as interrupted instead of becoming an error.
  expect(messages()).toHaveLength(2)
  expect(lastAnswer()).toMatchObject({ content: "Buen", interrupted: true, notice: expect.any(String) })
  expect(lastAnswer().is_error).toBeUndefined()
  expect(canRetry()).toBe(true)
  // After a restart it is an answer like any other.
  const [, answer] = (await reopen())!.messages as [ChatMessage, ChatMessage]
  expect(answer).toMatchObject({ content: "Buen", notice: expect.any(String) })
  expect(canRetryReply(answer, false, answer.id)).toBe(false)
})

test("money that has moved is never asked for again, though the answer broke off", async () => {
  // The query must exist beforehand, or there would be no state whose `isInvalidated` could be
  // read.
  queryClient.setQueryData(["banks"], [])
  const preview = await ask("Pasa 200 mil a Bancolombia")
  await preview.answer.say("card", { card: transferPreview })
  preview.answer.end()
  await preview.ended
  // A preview moves no money, so the balances are still good; only the card of the finished
  // transfer makes them stale.
  expect(queryClient.getQueryState(["banks"])?.isInvalidated).toBe(false)

  const confirmed = await ask("sí")
  await confirmed.answer.say("card", { card: transferDone })
  confirmed.answer.breakOff()
  await confirmed.ended
  expect(queryClient.getQueryState(["banks"])?.isInvalidated).toBe(true)
  // The card that changed is in the first answer, at index 1: the later "done" card confirmed the
  // preview shown before it.
  expect(messages()[1]!.cards).toMatchObject([{ status: "confirmed" }])
  expect(lastAnswer()).toMatchObject({ interrupted: true, content: "", cards: [{ kind: "treasury_done" }] })
  expect(canRetry()).toBe(false)
  // `retryLast` keeps the rule itself, not just the button: called directly, it leaves the four
  // messages as they are.
  await chat().retryLast()
  expect(messages()).toHaveLength(4)
  expect(saved().messages[3].cards).toHaveLength(1)
})

test("an expense that was recorded without a card is not recorded again", async () => {
  const preview = await ask("Anota 20 mil de transporte")
  preview.answer.breakOff()
  await preview.ended
  expect(canRetry()).toBe(true)

  const confirm = { name: "confirm_expense_action", label: "Registrar gasto" }
  // Only a confirmation that reported an error may be repeated. One still "running" when the
  // connection broke may have recorded the expense, so it is treated like one that is "done".
  for (const [status, isAskedAgain] of [
    ["error", true],
    ["running", false],
    ["done", false],
  ] as const) {
    const { answer, ended } = await ask("sí")
    await answer.say("tool", { ...confirm, status })
    answer.breakOff()
    await ended
    expect([status, canRetry()]).toEqual([status, isAskedAgain])
    // After the error, the answer is an ordinary failure. In the other two cases it stays, without
    // text, because its tool is the only trace of what was done.
    expect(lastAnswer()).toMatchObject(isAskedAgain ? { is_error: true } : { interrupted: true, content: "" })
  }
  const { length } = messages()
  await chat().retryLast()
  expect(messages()).toHaveLength(length)

  // Stopped, it still stands between its question and an older answer that failed.
  const { answer } = await ask("sí")
  await answer.say("tool", { ...confirm, status: "done" })
  // A stopped answer with nothing in it is removed, but this one has a tool and is kept. Without
  // it, the last answer would be an older one.
  chat().stopStreaming()
  expect(lastAnswer()).toMatchObject({ tools: [confirm], is_streaming: false })
  expect(canRetry()).toBe(false)
})

test("what may have been confirmed is never offered again, unless the service refused the question", async () => {
  const preview = await ask("Pasa 200 mil a Bancolombia")
  await preview.answer.say("card", { card: transferPreview })
  preview.answer.end()
  await preview.ended

  const refused = await ask("sí")
  // A 429 sets `isRefused`: the question had no effect, so even a "sí" to a transfer may be sent
  // again.
  refused.answer.refuse(429)
  await refused.ended
  expect(canRetry()).toBe(true)

  const lost = await ask("sí")
  // The same "sí", but the connection was lost, and nobody knows whether the money moved. The
  // answer carries a warning instead of the offer to retry.
  lost.answer.breakOff()
  await lost.ended
  const unknown = { content: "", notice: "No llegó respuesta: revisa los saldos antes de repetirlo." }
  expect(lastAnswer()).toMatchObject(unknown)
  expect(canRetry()).toBe(false)
  // `stored` is here the list of reopened messages and hides the map of the same name.
  const { messages: stored } = (await reopen())!
  expect(canRetryReply(stored.at(-1)!, false, stored.at(-1)!.id)).toBe(false)

  await ask("dale")
  // The window may close before the answer has come.
  expect((await reopen())!.messages.slice(-2)).toMatchObject([{ content: "dale" }, unknown])
  // Stopping by hand leaves the same doubt as a lost connection, so the warning takes the place of
  // the empty answer.
  chat().stopStreaming()
  expect(messages().slice(-2)).toMatchObject([{ content: "dale" }, unknown])
  expect(canRetry()).toBe(false)
})

test("a stopped answer keeps what had come, and what comes later changes nothing", async () => {
  const empty = await ask("Primera")
  chat().stopStreaming()
  expect(messages()).toMatchObject([{ content: "Primera" }])

  const next = await ask("Segunda")
  // The first answer speaks and ends while the second is open. It must neither add its text nor
  // end the second one's streaming.
  await empty.answer.say("delta", { text: "tarde" })
  empty.answer.end()
  await empty.ended
  expect(chat().isStreaming).toBe(true)
  await next.answer.say("card", { card: salePreview })
  chat().stopStreaming()
  expect(lastAnswer()).toMatchObject({ content: "", is_streaming: false, cards: [{}] })
  // Stopping is the user's choice and not a failure, so the answer isn't marked as interrupted.
  expect(lastAnswer().interrupted).toBeUndefined()
  // Three messages: both questions and the second answer, since the first left nothing behind.
  expect(saved().messages).toHaveLength(3)

  const last = await ask("Tercera")
  // Starting anew also gives up the open answer; its late card must not bring the old conversation
  // back.
  chat().startNewConversation()
  await last.answer.say("card", { card: salePreview })
  last.answer.end()
  await last.ended
  expect(chat()).toMatchObject({ conversation: null, isStreaming: false })
  expect(saved()).toBeNull()
})

test("the next person at this machine doesn't see it, and the one whose it is finds it again", async () => {
  const { answer, ended } = await ask("¿Cuánto gané?")
  await answer.say("delta", { text: "Ganaste $ 2.000.000" })
  await answer.say("credits", { daily_limit: 1, used_today: 1, remaining: 0 })
  answer.end()
  await ended

  signIn("cajero")
  // Tried twice: here after a restart, and below in the store that still held the conversation and
  // the credits in memory.
  expect(await reopen()).toBeNull()
  chat().hydrate()
  expect(chat()).toMatchObject({ conversation: null, credits: null })
  signIn("owner")
  chat().hydrate()
  // Hiding it from the other person did not delete it: the owner's question and answer come back
  // from the storage.
  expect(messages()).toHaveLength(2)
})

test("a full storage keeps the conversation without its previews", async () => {
  // Refuses only values that contain a preview, so the conversation can be stored once the
  // previews are taken out.
  storage.setItem.mockImplementation((key, value) => {
    if (value.includes("base64")) throw new DOMException("full", "QuotaExceededError")
    stored.set(key, value)
  })
  const { answer, ended } = await ask("", [photo("a"), photo("b")])
  answer.end()
  await ended
  // With no text to name it, the conversation takes the first file's name and the number of the
  // others: two photos give "a.jpg y 1 más".
  expect(saved()).toMatchObject({
    title: "a.jpg y 1 más",
    messages: [{ attachments: [{ id: "a" }, {}] }, {}],
  })
  // Only the stored copy loses the previews; the open conversation still shows them.
  expect(messages()[0]!.attachments![0]!.thumbnail_data_url).toBeTruthy()
})
