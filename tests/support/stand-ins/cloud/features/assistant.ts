/*
 * Questions are answered as a stream of events, after the day's credits are checked and counted.
 * An answer is an iterable of frames, either queued by a test in `answers` or played from a
 * rehearsed line, and `stream` sends it frame by frame. Credits, queue and attachments live in one
 * state object, which the routes change and tests set directly.
 */
import { randomUUID } from "node:crypto"
import { setTimeout as pause } from "node:timers/promises"
import { z } from "zod"
import { invalidInput } from "../../../../../common/business-error.ts"
import { resolveAttachmentMime } from "../../../../../renderer/assistant/chat/attachments/file-checks.ts"
import { Refusal } from "../../refusal.ts"
import type { Cloud } from "../cloud.ts"
import { type Frame, stream } from "../event-stream.ts"
import { type Line, rehearseAssistant } from "../rehearsal.ts"
import { strictly } from "../request.ts"

/**
 * The object is strict, so a turn with any other key is refused. The attachments are left out when
 * there are none, since an empty list does not pass.
 */
const turn = z.strictObject({
  role: z.enum(["user", "assistant"]),
  content: z.string(),
  attachment_ids: z.array(z.string()).min(1).max(5).optional(),
})

type Turn = z.infer<typeof turn>
type Answer = Iterable<Frame>

const DAY_MS = 24 * 60 * 60_000

export const say = (text: string): Frame => ({ event: "delta", data: { text } })
export const show = (card: object): Frame => ({ event: "card", data: { card } })

/**
 * The credits are always the first event, so the screen can show what is left before the text
 * arrives.
 */
function* answering(credits: Frame, answer: Answer): Answer {
  yield credits
  yield* answer
}

/** As a model works and writes: piece by piece. */
function* play({ tool, text, card }: Line): Answer {
  yield { event: "tool", data: { ...tool, status: "running" } }
  // A promise sends nothing and only makes the stream wait. As the generator runs on demand, the
  // timer starts when the stream gets here, and the pauses follow one another.
  yield pause(300)
  yield { event: "tool", data: { ...tool, status: "done" } }
  if (card) yield show(card)
  // It splits after each space and not at it, so "Muy bien" becomes "Muy " and "bien", and the
  // pieces joined give the exact text again.
  for (const word of text.split(/(?<=\s)/)) {
    yield pause(20)
    yield say(word)
  }
  yield { event: "done", data: {} }
}

/** The assistant that answers the owner's questions. It says what its `answers` hold, or else what it has rehearsed. */
export default function assistant(cloud: Cloud) {
  const rehearsed = rehearseAssistant()
  const state = {
    /** Only some businesses have it. */
    isEnabled: false,
    greeting: "",
    credits: { daily_limit: 20, used_today: 0, remaining: 20 },
    /** For the next questions, in their order. */
    answers: [] as Answer[],
    /** The turns of every question that was answered. */
    asked: [] as Turn[][],
    attachments: [] as { id: string; file_name: string }[],
    addSamples() {
      state.isEnabled = true
    },
  }

  cloud.route("GET /ai/status", () => ({
    enabled: state.isEnabled,
    assistantName: "Ixel",
    defaultModel: "gemini-flash-latest",
    tools: [
      { name: "get_daily_summary", label: "Resumen del día", summary: "Ventas, ganancia y gastos de hoy." },
      { name: "get_debtors", label: "Cartera", summary: "Quién te debe y desde cuándo." },
    ],
    credits: state.credits,
  }))

  cloud.route("GET /ai/greeting", () => ({ text: state.greeting }))

  cloud.route("POST /ai/chat", async ({ body, ask }) => {
    const { turns } = strictly(body, { turns: z.array(turn).min(1) })
    // This comes before the counting, so a refused question costs nothing, is not recorded in
    // `asked` and leaves the queued answers for later.
    if (state.credits.remaining === 0) {
      const details = { credits: state.credits }
      throw new Refusal(429, { success: false, payload: { code: "AI_CREDITS_EXHAUSTED", details } })
    }
    state.credits.used_today += 1
    state.credits.remaining -= 1
    state.asked.push(turns)
    // The credits are copied because the stream is read after this handler returns, and another
    // question may have changed the state by then. The first of 20 questions reports 19 left.
    const credits = { event: "credits", data: { ...state.credits } }
    // The schema asks for at least one turn, so there is a last one; it holds the question to be
    // answered.
    const { content, attachment_ids } = turns.at(-1)!
    // A queued answer is taken out and serves once. The rehearsal is consulted only when the queue
    // is empty.
    const answer = state.answers.shift() ?? play(await rehearsed(ask, content, Boolean(attachment_ids)))
    return stream(answering(credits, answer))
  })

  cloud.route(
    "POST /ai/attachments",
    async ({ form }) => {
      const file = (await form()).get("file")
      // A missing field gives null and a plain text field gives a string; both are refused here.
      if (!(file instanceof File)) throw invalidInput("Falta el archivo")
      // A photo from a telephone often declares no type.
      const mime_type = resolveAttachmentMime(file)
      if (!mime_type) throw new Refusal(422, "Solo se aceptan fotos y PDF")
      // Only the description of the file is kept, not its contents.
      const attachment = {
        id: randomUUID(),
        file_name: file.name,
        mime_type,
        size_bytes: file.size,
        expires_at: new Date(Date.now() + DAY_MS).toISOString(),
      }
      state.attachments.push(attachment)
      return attachment
    },
    { status: 201 },
  )
  return state
}
