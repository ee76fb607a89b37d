/*
 * Checks sendMessage against a local server that plays the webhook: which text it picks from an
 * answer, and which refusal each kind of failure yields.
 */
import type { RequestListener } from "node:http"
import { json } from "node:stream/consumers"
import { expect, test, vi } from "vitest"
import { serveLocally } from "../../../tests/support/stand-ins/local-server.ts"
import { sendMessage } from "./assistant-webhook.ts"

/**
 * A new server for each call; sendMessage sees it at once because it reads the variable anew for
 * each message.
 */
const webhook = async (answer: RequestListener) =>
  vi.stubEnv("TENDALIX_ASSISTANT_WEBHOOK_URL", await serveLocally(answer))
const refused = (error: string) => ({ success: false, payload: null, error })
const said = (message: string) => ({ success: true, payload: { message } })

// In the second case message holds a number, so the search goes on to text.
test.each([
  ["application/json", '[{"output":"Hola"}]', said("Hola")],
  ["application/json; charset=utf-8", '{"message":5,"text":"Hola"}', said("Hola")],
  ["text/plain", "Buenas", said("Buenas")],
  ["text/plain", "", refused("El asistente devolvió una respuesta sin contenido.")],
  ["application/json", '{"other":"Hola"}', refused("El asistente devolvió una respuesta sin contenido.")],
])("an answer in %s: %s", async (type, body, reply) => {
  vi.spyOn(console, "warn").mockImplementation(() => {})
  let asked: unknown
  await webhook(async (request, response) => {
    asked = await json(request)
    response.setHeader("content-type", type).end(body)
  })
  // The elements are evaluated in order, so asked is read after the request has arrived. It also
  // shows that the message is sent trimmed.
  expect([await sendMessage(" ¿Qué vendí? "), asked]).toEqual([reply, { message: "¿Qué vendí?" }])
})

test("whatever goes wrong is told in Spanish", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {})
  vi.stubEnv("TENDALIX_ASSISTANT_WEBHOOK_URL", "")
  expect(await sendMessage("  ")).toEqual(refused("El mensaje está vacío."))
  expect(await sendMessage("hola")).toEqual(refused("El asistente no está configurado."))
  await webhook((_request, response) => void response.writeHead(500).end("roto"))
  expect(await sendMessage("hola")).toEqual(refused("El asistente respondió con código 500."))
  // This one never answers, so the 50 ms given below end the wait.
  await webhook(() => {})
  expect(await sendMessage("hola", 50)).toEqual(
    refused("La solicitud al asistente excedió el tiempo de espera."),
  )
})
