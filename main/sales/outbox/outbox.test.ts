import { randomUUID } from "node:crypto"
import { EventEmitter } from "node:events"
import { statSync } from "node:fs"
import { UnsecuredJWT } from "jose"
import { beforeEach, expect, test, vi } from "vitest"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { type AppWindow, getWindows } from "../../../platform/windows/window.ts"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { type LanAnswer, startLanServer } from "../../../tests/support/stand-ins/lan-server.ts"
import { setToken } from "../../identity/stored-session.ts"
import { broadcast, type Handler, handle, sendTo } from "../../service-access/bridge/channels.ts"
import { setAppMode, setServerUrl } from "../../service-access/machine/machine-settings.ts"
import { flushOutbox, registerOutboxController, submitSaleMutation } from "./outbox.ts"
import { getOutboxStatus, listOutbox, listRefused } from "./outbox-store.ts"

vi.mock("../../service-access/bridge/channels.ts", () => ({
  broadcast: vi.fn(),
  sendTo: vi.fn(),
  handle: vi.fn(),
}))
vi.mock("../../../platform/windows/window.ts", () => ({ getWindows: vi.fn(() => []) }))
useFreshDataFolder()

const TAKEN: LanAnswer = [201, { success: true, payload: { invoice_id: 9, ticket_number: "P-9" } }]
const DUPLICATE = { success: false, error: "Repetida", payload: { code: "DUPLICATE_OPERATION" } }
const QUEUED = { success: true, queued: true, data: null }

let lan: Awaited<ReturnType<typeof startLanServer>>
let luis: string
beforeEach(async () => {
  vi.clearAllMocks()
  lan = await startLanServer(() => TAKEN)
  setAppMode("client")
  setServerUrl(lan.url)
  luis = signIn(2, "Luis")
})

function signIn(user_id: number, name: string, company_id = 1, books?: string) {
  const token = new UnsecuredJWT({ user_id, name, company_id, books }).setJti(randomUUID()).encode()
  setToken(token)
  return token
}

const order = (key?: string) =>
  submitSaleMutation("order:create", { method: "POST", path: "/sales" }, { client_operation_id: key })
const pay = (invoice_id: number, key: string) =>
  submitSaleMutation(
    "payment:process",
    { method: "POST", path: "/payments" },
    { invoice_id, amount_due: 8100, client_operation_id: key },
    { names: { ticket_number: `P-${invoice_id}`, customer_name: "Rosalba" } },
  )
const edit = (id: number, key: string) =>
  submitSaleMutation("ticket:edit", { method: "PUT", path: `/sales/${id}` }, { client_operation_id: key })

async function whileAway(sell: () => Promise<unknown>) {
  await lan.goAway()
  await sell()
  await lan.comeBack()
}
const keysHeard = () => lan.heard.splice(0).map(({ body }) => body?.client_operation_id)

function channel(name: string) {
  registerOutboxController()
  return vi.mocked(handle).mock.calls.findLast(([registered]) => registered === name)![1] as Handler
}

/** The first one is in front. */
function openWindows(...urls: string[]) {
  const windows = urls.map(
    (url) => Object.assign(new EventEmitter(), { options: { url } }) as unknown as AppWindow,
  )
  vi.mocked(getWindows).mockReturnValue(windows)
  return windows
}

test.each<[LanAnswer, object]>([
  [TAKEN, { success: true, queued: false, data: { invoice_id: 9 } }],
  [[422, DUPLICATE], { success: true, queued: false, code: "DUPLICATE_OPERATION" }],
  [[409, { code: "DUPLICATE_OPERATION" }], { success: true, queued: false, code: "DUPLICATE_OPERATION" }],
  [[422, { error: "Sin stock", payload: { code: "X" } }], { success: false, error: "Sin stock", code: "X" }],
  ["reset", QUEUED],
  [[503, { success: false, error: "Restaurando" }], QUEUED],
  [[200, "<html>Wi-Fi</html>"], QUEUED],
  [[200, { captive: true }], QUEUED],
  [[200], QUEUED],
  [[403, "<html>Proxy</html>"], QUEUED],
  [[403, { captive: true }], QUEUED],
  [[404, { error: { reason: "Another device has that address now" } }], QUEUED],
])("an order that meets %j is %j", async (answer, result) => {
  lan.answer = () => answer
  expect(await order("a")).toMatchObject(result)
  expect(listOutbox()).toHaveLength(result === QUEUED ? 1 : 0)
})

test("what has no key is never queued", async () => {
  await lan.goAway()
  expect(await order()).toMatchObject({ success: false, error: expect.stringContaining("falta la llave") })
  expect(listOutbox()).toEqual([])
})

test("what waits is counted, kept private, and replayed in order up to the first that does not arrive", async () => {
  await whileAway(async () => [await order("a"), await edit(42, "b"), await pay(7, "c")])
  expect(getOutboxStatus()).toMatchObject({
    pending: 3,
    pendingEditInvoiceIds: [42],
    pendingOrderCreateCount: 1,
  })
  expect(statSync(`${getDataFolder()}/outbox.json`).mode & 0o777).toBe(0o600)

  lan.answer = ({ what }) => (what === "PUT /sales/42" ? "reset" : TAKEN)
  await Promise.all([flushOutbox(), flushOutbox()])
  expect(keysHeard()).toEqual(["a", "b"])
  expect(listOutbox().map((item) => item.attempts)).toEqual([1, 0])

  lan.answer = () => [422, DUPLICATE]
  await flushOutbox()
  expect(listOutbox()).toEqual([])
  expect(vi.mocked(broadcast).mock.calls.map(([, event]) => event)).toMatchObject([
    { kind: "order:create", clientOperationId: "a", invoiceId: 9, ticketNumber: "P-9", saleNumber: null },
    { clientOperationId: "b", invoiceId: null },
    { clientOperationId: "c", invoiceId: null },
  ])
})

test("what is queued during a flush goes with it", async () => {
  await whileAway(() => edit(42, "edit"))
  await Promise.all([flushOutbox(), pay(42, "pay")])
  expect(keysHeard()).toEqual(["edit", "pay"])
})

test("a payment does not overtake the waiting edit of its ticket; other tickets go at once", async () => {
  await whileAway(() => edit(42, "edit"))
  expect(await pay(42, "pay")).toEqual(QUEUED)
  expect(await pay(43, "other")).toMatchObject({ queued: false })
  await flushOutbox()
  expect(keysHeard()).toEqual(["other", "edit", "pay"])
})

test("a sale goes to the server and under the token that it was made for", async () => {
  await whileAway(() => order("a"))
  const other = await startLanServer(() => TAKEN)
  setServerUrl(other.url)
  signIn(3, "Eva")
  expect(getOutboxStatus()).toMatchObject({ pending: 1, pendingOrderCreateCount: 0, otherServers: [lan.url] })

  setAppMode("server")
  await flushOutbox()
  expect(lan.heard).toEqual([])
  setAppMode("client")
  await flushOutbox()
  expect([lan.heard.map(({ token }) => token), other.heard]).toEqual([[luis], []])
})

test.each<[string, LanAnswer]>([
  ["its token has ended", [401, { success: false, error: "No autorizado" }]],
  [
    "its cashier was archived",
    [403, { success: false, error: "Sin permisos", payload: { code: "OUT_OF_SERVICE" } }],
  ],
])("after %s a sale waits for that cashier, and holds back only its own ticket", async (_, refusal) => {
  await whileAway(async () => {
    await edit(42, "luis")
    signIn(3, "Eva")
    await pay(42, "eva-42")
    await pay(43, "eva-43")
  })
  lan.answer = ({ token }) => (token === luis ? refusal : TAKEN)
  await flushOutbox()
  expect(keysHeard()).toEqual(["luis", "eva-43"])
  expect(getOutboxStatus()).toMatchObject({ pending: 2, awaitingSignIn: ["Luis"] })

  signIn(2, "Luis", 5)
  await flushOutbox()
  expect(keysHeard()).toEqual([])

  const renewed = signIn(2, "Luis")
  await flushOutbox()
  expect(lan.heard[0]?.token).toBe(renewed)
  expect(keysHeard()).toEqual(["luis", "eva-42"])
})

test("a sale that the server keeps failing on stays, and lets the others pass", async () => {
  await whileAway(async () => [await pay(1, "bad"), await pay(2, "good")])
  lan.answer = ({ body }) =>
    body?.invoice_id === 1 ? [500, { success: false, error: "Error interno" }] : TAKEN
  for (let flush = 0; flush < 5; flush++) await flushOutbox()
  expect(listOutbox()).toMatchObject([{ payload: { invoice_id: 1 }, attempts: 5 }])
})

test("a refused replay blocks nothing, and is told in the till in front until its cashier has read it", async () => {
  await whileAway(async () => [await pay(1, "refused"), await pay(2, "taken")])
  lan.answer = ({ body }) => (body?.invoice_id === 1 ? [422, { error: "Sin stock", code: "X" }] : TAKEN)
  await flushOutbox()
  expect(listOutbox()).toEqual([])

  const asksForStatus = (window: AppWindow) => channel("outbox:get-status").run([], window)
  const [viewer, front, back] = openWindows("/#/sale-ticket", "/#/pos", "/#/pos")
  for (const window of [viewer, front, back, front]) asksForStatus(window!)
  const told = [
    "outbox:failed",
    {
      ...{ kind: "payment:process", clientOperationId: "refused", code: "X", reason: "Sin stock" },
      ...{ ticket_number: "P-1", customer_name: "Rosalba", amount: 8100 },
    },
  ]
  expect(vi.mocked(sendTo).mock.calls).toMatchObject([[front, ...told]])

  front!.emit("closed")
  vi.mocked(getWindows).mockReturnValue([back!])
  expect(asksForStatus(back!)).toMatchObject({ pending: 0, refused: 1 })
  expect(vi.mocked(sendTo).mock.calls[1]).toMatchObject([back, ...told])
  channel("outbox:confirm-refusal").run([listRefused()[0]!.id], back!)
  expect(asksForStatus(back!)).toMatchObject({ refused: 0 })
})

test("what waits follows its server to another address, and never enters the books of another shop", async () => {
  luis = signIn(2, "Luis", 1, "tienda")
  await whileAway(() => order("a"))
  const moved = await startLanServer(() => TAKEN)
  setServerUrl(moved.url)
  signIn(3, "Eva", 1, "tienda")
  expect(getOutboxStatus()).toMatchObject({ pendingOrderCreateCount: 1, otherServers: [] })
  await flushOutbox()
  expect([lan.heard, moved.heard.map(({ token }) => token)]).toEqual([[], [luis]])

  await moved.goAway()
  await order("c")
  await moved.comeBack()
  signIn(3, "Eva", 1, "importada")
  const [till] = openWindows("/#/pos")
  await flushOutbox()
  expect(moved.heard).toHaveLength(1)
  expect(getOutboxStatus()).toMatchObject({ pending: 0, refused: 1 })
  // Its products are others there.
  channel("outbox:get-status").run([], till!)
  expect(vi.mocked(sendTo).mock.calls).toEqual([
    [till, "outbox:failed", expect.not.objectContaining({ order: expect.anything() })],
  ])
})

test("a server that moves to the cloud promises nothing to a new sale, and keeps an older one waiting", async () => {
  await whileAway(() => pay(1, "old"))
  lan.answer = () => [409, { success: false, error: "Mudanza", payload: { code: "SHOP_MOVES" } }]
  expect(await order("new")).toMatchObject({ success: false, queued: false, error: "Mudanza" })
  await flushOutbox()
  expect(getOutboxStatus()).toMatchObject({ pending: 1, refused: 0 })
})
