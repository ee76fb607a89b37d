import { readdirSync } from "node:fs"
import { join } from "node:path"
import { beforeEach, expect, test, vi } from "vitest"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { connections, latest } from "../../../tests/support/stand-ins/whatsapp-client.ts"
import { enqueueTicketSend, sendFollowUpMessage, sendTestMessage } from "./outgoing.ts"
import { getWhatsappState } from "./session.ts"
import { connectWhatsapp, logoutWhatsapp } from "./whatsapp-service.ts"

vi.mock("./client.ts", () => import("../../../tests/support/stand-ins/whatsapp-client.ts"))
// The pause before a receipt, by hand.
const pauses = vi.hoisted(() => [] as (() => void)[])
// Each wait leaves its resolver in the list and stays pending until a test calls it.
vi.mock("node:timers/promises", () => ({
  setTimeout: () => new Promise<void>((resolve) => pauses.push(resolve)),
}))

useFreshDataFolder()

beforeEach(async () => {
  // Only the date is faked; real timers must go on, or the polling below would hang.
  vi.useFakeTimers({ toFake: ["Date"] })
  // Emptied in place, since the mocks hold on to these same arrays.
  pauses.length = connections.length = 0
  await connectWhatsapp()
  latest().tell({ kind: "open" })
  await expect.poll(() => getWhatsappState().status).toBe("connected")
  // Vitest runs the returned function after each test.
  return async () => {
    await logoutWhatsapp()
    // A worker that still waits would take the next test's receipts.
    for (const end of pauses) end()
    vi.useRealTimers()
  }
})

const CUSTOMER = "3001112233"
const CHAT = "573001112233@s.whatsapp.net"
const ticket = (text: string, number = CUSTOMER) => ({
  number,
  imageBase64: Buffer.from(text).toString("base64"),
})
const files = () => readdirSync(join(getDataFolder(), "whatsapp-tickets"))
/**
 * The worker may not have reached its pause yet, so this waits for one before ending the oldest.
 */
const endPause = async () => {
  await expect.poll(() => pauses.length).toBeGreaterThan(0)
  pauses.shift()!()
}

test("receipts leave one at a time, each after its own pause, and their files go with them", async () => {
  // A job stays in the queue during its pause, so the first still counts when the third arrives.
  for (const pending of [1, 2, 3]) {
    expect(await enqueueTicketSend(ticket(`recibo ${pending}`))).toEqual({ success: true, pending })
  }
  expect([files().length, latest().sent]).toEqual([3, []])
  for (const count of [1, 2]) {
    await endPause()
    await expect.poll(() => latest().sent.length).toBe(count)
  }
  expect(latest().sent[1]).toEqual({
    chatId: CHAT,
    content: { image: Buffer.from("recibo 2"), caption: "Gracias por su compra" },
  })
  // The file goes only after the sending, hence the poll.
  await expect.poll(files).toHaveLength(1)

  // In the middle of the third's pause.
  await expect.poll(() => pauses.length).toBe(1)
  await logoutWhatsapp()
  expect(files()).toEqual([])
  // The worker wakes to an empty queue, finds no job to take and sends nothing.
  await endPause()
  expect(latest().sent).toHaveLength(2)
})

test("the queue takes 20, also when they all arrive at once, and no refusal keeps a place", async () => {
  // This number is valid but has no account, so its refusal comes after a place was taken and
  // shows that the place is given back.
  latest().unknown.add("573009999999")
  const refused = [
    [ticket("x", "12345"), "El cliente no tiene un número de teléfono válido."],
    [ticket("", CUSTOMER), "No se pudo generar la imagen del ticket."],
    [ticket("x", "3009999999"), "El número del cliente no tiene WhatsApp."],
  ] as const
  for (const [given, error] of refused) {
    expect(await enqueueTicketSend(given)).toEqual({ success: false, error })
  }
  // All 25 calls start before any look-up answers. The first 20 take their places at once, so the
  // last five are refused even though nothing is in the queue yet.
  const replies = await Promise.all(Array.from({ length: 25 }, () => enqueueTicketSend(ticket("x"))))
  expect(replies.filter(({ success }) => success)).toHaveLength(20)
  expect(replies.at(-1)).toEqual({
    success: false,
    error: "Hay demasiados envíos en cola. Espera a que se vacíen antes de enviar más.",
  })
  expect(files()).toHaveLength(20)
})

test("two greetings to one customer at once: one leaves; a failed one may be sent again", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {})
  latest().failure = new Error("sin red")
  // The failure must give the customer's pause back, or the first greeting of the pair below would
  // be refused.
  expect(await sendFollowUpMessage(CUSTOMER, "Hola, Marta")).toEqual({ success: false, error: "sin red" })

  // Three spellings of one number in this test share a single pause, because the key is the
  // normalised number. The clock stands still, so the full 60 s are left.
  const replies = await Promise.all([
    sendFollowUpMessage("300 111 2233", " Hola, Marta "),
    sendFollowUpMessage("+57 300 111 2233", "Hola, Marta"),
  ])
  expect(replies).toEqual([
    { success: true, chat_id: CHAT, phone: "573001112233" },
    { success: false, error: "Ya le enviaste un mensaje a este cliente. Espera 60 s." },
  ])
  expect(latest().sent).toEqual([{ chatId: CHAT, content: { text: "Hola, Marta" } }])
  expect(await sendFollowUpMessage("3004445566", "Hola")).toMatchObject({ success: true })
  // This customer is still in the pause, yet the answer is about the length: the text is checked
  // first and does not touch the pause.
  expect(await sendFollowUpMessage(CUSTOMER, "x".repeat(1001))).toMatchObject({
    error: "El mensaje está vacío o es demasiado largo.",
  })
})

test("a test message has one pause for all numbers, which only a success begins and a logout ends", async () => {
  // An invalid number gives the pause back, so the next call can succeed at once.
  expect(await sendTestMessage("12")).toMatchObject({ error: "El número ingresado no es válido." })
  expect(await sendTestMessage(CUSTOMER)).toEqual({ success: true, retryAfterMs: 60_000 })
  // 20 of the 60 seconds have passed, so 40 are left, for another number too.
  vi.setSystemTime(Date.now() + 20_000)
  expect(await sendTestMessage("3004445566")).toEqual({
    success: false,
    error: "Espera 40 s antes de enviar otro mensaje de prueba.",
    retryAfterMs: 40_000,
  })
  await logoutWhatsapp()
  expect(await sendTestMessage(CUSTOMER)).toEqual({
    success: false,
    error: "WhatsApp no está conectado. Escanea el QR primero.",
  })
  await connectWhatsapp()
  latest().tell({ kind: "open" })
  await expect.poll(() => getWhatsappState().status).toBe("connected")
  // No time has passed since the refusal, so only the logout can have ended the pause.
  expect(await sendTestMessage(CUSTOMER)).toMatchObject({ success: true })
  // A clock that ran 40 days ahead is put right.
  vi.setSystemTime(Date.now() - 40 * 86_400_000)
  // The last start now lies 40 days ahead. Its distance from the present is far more than 60 s, so
  // the pause counts as over.
  expect(await sendTestMessage(CUSTOMER)).toMatchObject({ success: true })
})
