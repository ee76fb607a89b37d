import { beforeEach, expect, test, vi } from "vitest"
import { setSetting } from "../../../platform/storage/settings-store.ts"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { tokenOf } from "../../../tests/support/fixtures/shop-people.ts"
import { type Cloud, startCloud } from "../../../tests/support/stand-ins/cloud/cloud.ts"
import salesBot from "../../../tests/support/stand-ins/cloud/features/sales-bot.ts"
import { connections, latest } from "../../../tests/support/stand-ins/whatsapp-client.ts"
import { setAppMode, setServerUrl } from "../../service-access/machine/machine-settings.ts"
import type { ReceivedMessage } from "./client.ts"
import { getWhatsappState } from "./session.ts"
import { connectWhatsapp, logoutWhatsapp } from "./whatsapp-service.ts"

vi.mock("./client.ts", () => import("../../../tests/support/stand-ins/whatsapp-client.ts"))

useTestDatabase()
useFreshDataFolder()

let cloud: Cloud
const agent = () => cloud.feature(salesBot)

beforeEach(async () => {
  cloud = await startCloud()
  vi.stubEnv("TENDALIX_CLOUD_API_URL", cloud.url)
  setSetting("access_token", await tokenOf("owner"))
  setAppMode("cloud")
  connections.length = 0
  await connectWhatsapp()
  latest().tell({ kind: "open" })
  // Events are handled in a promise chain, so the status changes a little after the event. A
  // message relayed before that would be dropped, because openConnection gives nothing until then.
  await expect.poll(() => getWhatsappState().status).toBe("connected")
  return async () => {
    await logoutWhatsapp()
    await cloud[Symbol.asyncDispose]()
  }
})

let count = 0
/** Each test has chats of its own, since a takeover lasts for minutes. */
const newChat = () => `5730055500${String(++count).padStart(2, "0")}@s.whatsapp.net`
/**
 * The spreads come last so that a test can replace any default: key sets the sender or id, rest
 * the time, the name or the whole content. The time is in seconds, not milliseconds.
 */
const message = (chatId: string, text: string, key = {}, rest = {}): ReceivedMessage => ({
  key: { remoteJid: chatId, id: `M${++count}`, fromMe: false, ...key },
  message: { conversation: text },
  messageTimestamp: Math.floor(Date.now() / 1000),
  ...rest,
})
const receive = (messages: ReceivedMessage[], isLive = true) =>
  latest().tell({ kind: "messages", messages, isLive })
/**
 * Content without text shows up as false instead of being left out, so an unexpected sending still
 * breaks the comparison.
 */
const texts = () => latest().sent.map(({ chatId, content }) => [chatId, "text" in content && content.text])

test("a customer's message is answered by the sales agent, with its notices to others", async () => {
  const chat = newChat()
  agent().answer = {
    reply: "Con gusto.",
    notifications: [
      { to: "12", text: "a nadie" },
      { to: "300 999 8877", text: "Pedido nuevo" },
    ],
  }
  // The group, the status and the picture without text must not reach the agent. Only the last
  // message does, with the spaces around its text and name removed.
  receive([
    message("123@g.us", "de un grupo"),
    message("status@broadcast", "un estado"),
    message(chat, "", {}, { message: { imageMessage: {} } }),
    message(chat, " ¿Tienen arroz? ", { id: "A1" }, { pushName: " Marta " }),
  ])
  // The notice to "12" yields no usable number and is skipped, while "300 999 8877" gains the
  // country prefix 57 and becomes a chat id.
  await expect.poll(texts).toEqual([
    [chat, "Con gusto."],
    ["573009998877@s.whatsapp.net", "Pedido nuevo"],
  ])
  expect(agent().asked).toEqual([
    {
      chat_id: chat,
      text: "¿Tienen arroz?",
      message_id: "A1",
      sender_name: "Marta",
      business_phone: "573001234567",
      customer_phone: chat.split("@")[0],
    },
  ])
  await expect.poll(() => latest().presences.map(([, presence]) => presence)).toEqual(["composing", "paused"])

  // From a phone's history, or under a hidden identity.
  receive([message(chat, "antes")], false)
  // The first hidden id can be traced to a phone number, the second cannot and is relayed without
  // one. Three questions in all also show that the message from the history was not relayed.
  receive([message("77@lid", "hola"), message("88@lid", "hola")])
  await expect.poll(() => agent().asked.length).toBe(3)
  expect(
    agent()
      .asked.slice(1)
      .map(({ customer_phone }) => customer_phone),
  ).toEqual(["573007777777", undefined])
})

test("voice notes travel as they are, and one that is too long or too large is left alone", async () => {
  const note = (seconds: number | undefined) =>
    message(newChat(), "", {}, { message: { audioMessage: { seconds } } })
  let served = 0
  // Yields chunks of 1 MiB. The limit is 5 MiB, so the sixth chunk ends the download; served goes
  // up only when the next chunk is asked for, and so stands at 5 by then.
  const endless = function* () {
    for (; served < 100; served++) yield Buffer.alloc(2 ** 20)
  }
  latest().media = endless()
  receive([note(undefined)])
  // Waits until the large note has been read up to the limit, since the next line swaps the media
  // that the connection serves.
  await expect.poll(() => served).toBeGreaterThan(4)
  latest().media = [Buffer.from("voz")]
  receive([note(121), note(5)])
  await expect.poll(() => agent().asked.length).toBe(1)
  expect(agent().asked[0]).toMatchObject({
    text: "",
    audio_base64: Buffer.from("voz").toString("base64"),
    audio_mime_type: "audio/ogg; codecs=opus",
  })
  expect(served).toBeLessThan(10)
})

test("a person who writes from the phone takes the chat over; an answer on its way is held back", async () => {
  const chat = newChat()
  // Puts the customer's message 30 seconds back, so that what the phone writes now is not taken
  // for an automatic greeting, which follows within moments.
  const old = { messageTimestamp: Math.floor(Date.now() / 1000) - 30 }
  // Set before the message comes in, so that the agent's answer is still pending when the person
  // writes.
  const reply = cloud.hold("POST /sales-bot/whatsapp-web/reply")
  receive([message(chat, "¿Me lo envían?", {}, old)])
  await reply.arrived
  receive([message(chat, "Hola Marta, ya te lo llevo", { fromMe: true })])
  await expect.poll(() => agent().takenOver).toEqual([chat])
  // The answer arrives only now, and passOn finds the chat taken over and sends nothing. The
  // person's second message makes no second report, because the first is still recent.
  reply.release()
  receive([message(chat, "Salgo en diez", { fromMe: true })])
  const other = newChat()
  receive([message(other, "¿Abren hoy?", {}, old)])
  await expect.poll(texts).toEqual([[other, "Con gusto."]])
  expect(agent().takenOver).toEqual([chat])

  // The link's own answer comes back as the account's message.
  receive([message(other, "Con gusto.", { fromMe: true, id: "S0" })])
  // A report that fails is made again by the next message.
  vi.spyOn(console, "error").mockImplementation(() => {})
  // The failed report takes the chat out of the taken-over map again, which is why the next
  // message from the phone reports it anew once the refusal is lifted.
  const allow = cloud.refuse("POST /sales-bot/whatsapp-web/takeover", 500)
  receive([message(other, "Sí, hasta las ocho", { fromMe: true })])
  await expect.poll(() => vi.mocked(console.error).mock.calls.length).toBe(1)
  allow()
  receive([message(other, "Te esperamos", { fromMe: true })])
  await expect.poll(() => agent().takenOver).toEqual([chat, other])
})

test("the phone's automatic greeting is no takeover, also long after once it was seen in three chats", async () => {
  const greeting = "¡Hola! Gracias por escribir a El Laurel."
  const chats = [newChat(), newChat(), newChat()]
  const early = { messageTimestamp: Math.floor(Date.now() / 1000) - 2 }
  // Here the greeting comes 2 seconds after the customer's message in each chat, and none of the
  // three may be reported.
  for (const chat of chats) {
    receive([message(chat, "hola", {}, early), message(chat, greeting, { fromMe: true })])
  }
  const fourth = newChat()
  // Nobody wrote in this chat beforehand, so timing cannot mark the greeting here, only its text,
  // known from the three chats.
  receive([message(fourth, greeting, { fromMe: true }), message(fourth, "Ya voy", { fromMe: true })])
  await expect.poll(() => agent().takenOver).toEqual([fourth])
})

test("outside the cloud nothing is relayed or reported", async () => {
  const [before, after] = [newChat(), newChat()]
  receive([message(before, "hola")])
  // "paused" is the relay's last step, so the first message is done with before the mode changes.
  await expect.poll(() => latest().presences.at(-1)).toEqual([before, "paused"])

  setAppMode("client")
  setServerUrl(cloud.url)
  receive([message(newChat(), "hola"), message(newChat(), "ya voy", { fromMe: true })])
  // The relay has nothing else to do, so it looks at once whether there is an agent.
  await new Promise((resolve) => setImmediate(resolve))

  setAppMode("cloud")
  receive([message(after, "¿Abren hoy?")])
  await expect.poll(texts).toEqual([
    [before, "Con gusto."],
    [after, "Con gusto."],
  ])
  expect([agent().asked.length, agent().takenOver]).toEqual([2, []])
})
