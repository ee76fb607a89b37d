/*
 * Runs the chat protocol against a real local HTTP server, so that framing, parsing, refusals and
 * broken connections are tried together through `streamAiChat`. `ask` puts up a server with the
 * given answer, sends one question and collects the events in the order in which they are heard.
 * The last two tests need no server: they call the pure functions that build the turns to send and
 * choose between two counts of credits. The Spanish texts are compared word for word, so a changed
 * text has to be changed here too.
 */
import type { RequestListener, ServerResponse } from "node:http"
import { json } from "node:stream/consumers"
import { expect, test } from "vitest"
import { removeToken, setToken } from "../../../../main/identity/stored-session.ts"
import { purchaseCreated, saleCreated } from "../../../../tests/support/fixtures/assistant-cards.ts"
import { cloudLine } from "../../../../tests/support/stand-ins/cloud-line.ts"
import { serveLocally } from "../../../../tests/support/stand-ins/local-server.ts"
import { standInWindow } from "../../../../tests/support/stand-ins/window-stand-in.ts"
import type { ChatMessage } from "../store/conversation.ts"
import { CREDITS_EXHAUSTED_MESSAGE, describeRemaining, isOutOfCredits, latestCredits } from "./credits.ts"
import { toRequestTurns } from "./request-turns.ts"
import { streamAiChat } from "./stream-chat.ts"
import type { AiStreamEvent } from "./stream-events.ts"

/** Asks a service that answers so, and gives the events of its answer. */
async function ask(answer: RequestListener, exchange = new AbortController(), heard: AiStreamEvent[] = []) {
  // The server must be listening and the window in place before the question goes out, so both are
  // made anew for each question.
  standInWindow({ cloud: cloudLine(await serveLocally(answer)) })
  await streamAiChat([{ role: "user", content: "¿Cómo vamos?" }], exchange.signal, (event) =>
    heard.push(event),
  )
  // By now the exchange is over, however it ended: `streamAiChat` resolves on failures as well, so
  // a test reads them from the events and needs no catch.
  return heard
}

/** Each byte travels alone. */
async function drip(response: ServerResponse, content: string) {
  // `Buffer.from` gives UTF-8 bytes, so "ñ" goes out in two writes and the llama in four. Pieces
  // therefore end in the middle of a character, a line or a frame.
  for (const byte of Buffer.from(content)) {
    response.write(Uint8Array.of(byte))
    // A turn of the event loop between two bytes lets each be sent by itself; written in one go
    // they could arrive as a single piece.
    await new Promise(setImmediate)
  }
}

/**
 * Lines end in CRLF here, while some frames below are written with a bare LF: both must be read.
 * Byte by byte, a `\r` waits in the rest until its `\n` arrives, and only then do the two become
 * one line end.
 */
const frame = (event: string, data: unknown) => `event: ${event}\r\ndata: ${JSON.stringify(data)}\r\n\r\n`

test("an answer that arrives byte by byte is read whole, and what can't be read is passed over", async () => {
  // 16.9 is cut to 16 by `Math.trunc`. The later copy with -1 fails the schema, and its whole
  // frame is dropped rather than corrected.
  const credits = { daily_limit: 20, used_today: 3, remaining: 16.9 }
  const heard = await ask(async (_, response) => {
    // The comment line has no data and makes no frame. The two `data:` lines are joined by a line
    // break, which JSON allows between a key and its value. The nameless frame counts as
    // "message", which no case handles. The last frame ends in one line break instead of two, so
    // it stays in the rest and is never heard.
    const parts = [
      ": hola\n\n",
      frame("delta", { text: "Vendiste " }),
      frame("delta", { text: "" }),
      frame("delta", { text: " " }),
      'event: delta\ndata: {"text":\ndata:   "1 ñandú 🦙"}\n\n',
      frame("tool", { name: "list_sales", status: "paused" }),
      frame("tool", { name: "list_sales", label: "Ventas", status: "running" }),
      frame("tool", { label: "Sin nombre" }),
      frame("credits", credits),
      frame("credits", { ...credits, remaining: -1 }),
      frame("card", { card: saleCreated }),
      frame("card", { card: { kind: "loan" } }),
      'data: {"text":"sin nombre"}\n\n',
      "event: delta\ndata: {mal\n\n",
      "event: done\ndata: null\n\n",
      frame("error", { message: "  " }),
      frame("done", { notice: "Respuesta recortada" }),
      'event: delta\ndata: {"text":"sin cerrar"}\n',
    ]
    await drip(response, parts.join(""))
    response.end()
  })
  // Nine events remain. The unknown status "paused" becomes "done", the tool without a label shows
  // its name, and the blank error gets the general text. An error does not end the reading: the
  // "done" sent after it is still heard.
  expect(heard).toEqual([
    { type: "delta", text: "Vendiste " },
    { type: "delta", text: " " },
    { type: "delta", text: "1 ñandú 🦙" },
    { type: "tool", name: "list_sales", label: "list_sales", status: "done" },
    { type: "tool", name: "list_sales", label: "Ventas", status: "running" },
    { type: "credits", credits: { ...credits, remaining: 16 } },
    { type: "card", card: expect.objectContaining({ kind: "sale_created" }) },
    { type: "error", message: "Ocurrió un error al generar la respuesta." },
    { type: "done", notice: "Respuesta recortada" },
  ])
})

test("the question goes with the token of this moment, or without one", async () => {
  const sent: unknown[] = []
  const answer: RequestListener = async (request, response) => {
    const { accept, authorization } = request.headers
    sent.push([request.method, request.url, accept, authorization, await json(request)])
    // Ending with status 200 and no body makes the exchange succeed without a single piece, which
    // is told as an empty answer.
    response.end()
  }
  const body = { turns: [{ role: "user", content: "¿Cómo vamos?" }] }
  setToken("llave")
  expect(await ask(answer)).toEqual([
    { type: "error", message: "El servidor no devolvió ninguna respuesta." },
  ])
  // Between the two questions only the token changes, so a token remembered from the first one
  // would show up in the second request.
  removeToken()
  await ask(answer)
  expect(sent).toEqual([
    ["POST", "/ai/chat", "text/event-stream", "Bearer llave", body],
    ["POST", "/ai/chat", "text/event-stream", undefined, body],
  ])
})

const used = (daily_limit: number, used_today: number, remaining: number) => ({
  daily_limit,
  used_today,
  remaining,
})
/**
 * The code sits under `payload`, where `readCreditsExhausted` looks for it. Without `details`
 * there are no credits to read, and the counts fall back to zero.
 */
const exhausted = (details?: object) => ({ payload: { code: "AI_CREDITS_EXHAUSTED", details } })

// The row with 3 questions remaining expects 0: the refusal outweighs the count sent with it. A
// 429 without the code gets the text for haste instead. The server's own words are passed on
// untrimmed, hence the space that ends the maintenance text.
test.each<[number, unknown, string, object?]>([
  [401, {}, "Tu sesión expiró. Vuelve a iniciar sesión."],
  [403, {}, "Tu rol no tiene acceso al asistente."],
  [429, "despacio", "Demasiadas solicitudes seguidas. Espera un momento."],
  [429, exhausted({ credits: used(20, 20, 3) }), CREDITS_EXHAUSTED_MESSAGE, used(20, 20, 0)],
  [429, exhausted(), CREDITS_EXHAUSTED_MESSAGE, used(0, 0, 0)],
  [500, { error: "El modelo está en mantenimiento. " }, "El modelo está en mantenimiento. "],
  [500, { error: "  " }, "No se pudo contactar al asistente. Intenta de nuevo."],
  [502, "<html>", "No se pudo contactar al asistente. Intenta de nuevo."],
  [502, null, "No se pudo contactar al asistente. Intenta de nuevo."],
])("a refusal with %d and %j is told in Spanish", async (status, body, message, credits) => {
  const heard = await ask((_, response) => {
    // Strings go out raw, so "despacio" and "<html>" are not JSON; null goes out as the valid JSON
    // `null`. Both kinds must end in a text, not in an exception.
    response.writeHead(status).end(typeof body === "string" ? body : JSON.stringify(body))
  })
  // The credits come before the error. `isRefused` is true for the 4xx rows and false from 500 on,
  // where the question may have had an effect.
  expect(heard).toEqual([
    ...(credits ? [{ type: "credits", credits }] : []),
    { type: "error", message, isRefused: status < 500 },
  ])
})

test("a connection that fails says at which point, and one that was stopped says nothing", async () => {
  const lost = (message: string) => [{ type: "error", message }]
  // The socket closes before any piece has come, so this counts as being offline and not as an
  // answer cut off.
  expect(await ask((request) => request.socket.destroy())).toEqual(
    lost("No hay conexión con el servidor. Revisa tu internet e intenta de nuevo."),
  )
  const half: RequestListener = async (_, response) => {
    await drip(response, frame("delta", { text: "Vendiste" }))
    response.destroy()
  }
  const start = { type: "delta", text: "Vendiste" }
  expect(await ask(half)).toEqual([
    start,
    ...lost("Se perdió la conexión mientras se generaba la respuesta."),
  ])

  const exchange = new AbortController()
  const heard: AiStreamEvent[] = []
  const asked = ask((_, response) => void response.write(frame("delta", start)), exchange, heard)
  // Stopping before the first piece was heard would leave the list empty and prove nothing about
  // what is kept.
  await expect.poll(() => heard).toEqual([start])
  exchange.abort()
  // The answer was left open, so only the stop can end it. What was heard stays, and no error is
  // added.
  expect(await asked).toEqual([start])
  // The signal is already aborted here, so not even the first delta is heard.
  expect(await ask(half, exchange)).toEqual([])
})

test("every question carries the conversation, without failed answers and with a word for each card", () => {
  const message = (
    role: ChatMessage["role"],
    content: string,
    rest: Partial<ChatMessage> = {},
  ): ChatMessage => ({
    ...{ id: "", role, content, created_at: 0 },
    ...rest,
  })
  // Seven files, long expired: the turn carries the first five ids, and the expiry date plays no
  // part in the choice.
  const attachments = Array.from({ length: 7 }, (_, id) => ({
    ...{ id: `f${id}`, file_name: "factura.pdf", mime_type: "application/pdf" as const, size_bytes: 1 },
    expires_at: "2020-01-01T00:00:00Z",
  }))
  const cards = (card: unknown) => ({ cards: [card] as ChatMessage["cards"] })
  // The failed answer is dropped by its flag. The blank one is trimmed to nothing and dropped for
  // having neither text nor files. The interrupted one stays, since its text was shown, and the
  // last question stays for its files alone.
  const turns = toRequestTurns([
    message("user", " Hola "),
    message("assistant", "", cards(saleCreated)),
    message("assistant", "", cards(purchaseCreated)),
    message("assistant", "Sin conexión", { is_error: true }),
    message("assistant", "A medi", { interrupted: true }),
    message("assistant", " "),
    message("user", "", { attachments }),
  ])
  expect(turns).toEqual([
    { role: "user", content: "Hola" },
    { role: "assistant", content: expect.stringMatching(/operación/) },
    { role: "assistant", content: expect.stringMatching(/compra/) },
    { role: "assistant", content: "A medi" },
    { role: "user", content: "", attachment_ids: ["f0", "f1", "f2", "f3", "f4"] },
  ])
})

test("the newer count of questions holds, the status's on a tie, and an unknown one blocks nobody", () => {
  const at = (moment: number, remaining: number) => ({
    at: moment,
    credits: used(20, 20 - remaining, remaining),
  })
  expect(latestCredits(at(1, 20), at(2, 0))).toMatchObject({ remaining: 0 })
  // At the same moment the status wins, because the stream's count must be strictly newer to
  // replace it.
  expect(latestCredits(at(2, 20), at(2, 0))).toMatchObject({ remaining: 20 })
  expect(latestCredits(null, at(2, 1))).toMatchObject({ remaining: 1 })
  expect([null, used(20, 20, 0), used(20, 19, 1)].map(isOutOfCredits)).toEqual([false, true, false])
  expect([null, used(20, 20, 0), used(20, 19, 1), used(2000, 0, 2000)].map(describeRemaining)).toEqual([
    undefined,
    undefined,
    "Te queda 1 consulta hoy",
    "Te quedan 2000 consultas hoy",
  ])
})
