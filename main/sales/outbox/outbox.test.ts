import { randomUUID } from "node:crypto"
import { EventEmitter } from "node:events"
import { mkdirSync, readFileSync, rmSync, statSync, truncateSync, writeFileSync } from "node:fs"
import { UnsecuredJWT } from "jose"
import { beforeEach, expect, test, vi } from "vitest"
import type { UserType } from "../../../common/enumerations.ts"
import type { ConsolidatedInvoice } from "../../../common/sales/consolidated-invoice.ts"
import { getDataFolder } from "../../../platform/storage/data-folder.ts"
import { showErrorBox } from "../../../platform/windows/message-box.ts"
import { type AppWindow, getWindows } from "../../../platform/windows/window.ts"
import { useFreshDataFolder } from "../../../tests/support/data-folder.ts"
import { type LanAnswer, startLanServer } from "../../../tests/support/stand-ins/lan-server.ts"
import { setToken } from "../../identity/stored-session.ts"
import { broadcast, type Handler, handle, sendTo } from "../../service-access/bridge/channels.ts"
import { setAppMode, setServerUrl } from "../../service-access/machine/machine-settings.ts"
import { revisionOf } from "./cloud-edits.ts"
import { flushOutbox, registerOutboxController, submitSaleMutation } from "./outbox.ts"
import {
  findLastWaiting,
  findWaitingChange,
  getOutboxStatus,
  listOutbox,
  listRefused,
  listRefusedForCurrentUser,
} from "./outbox-store.ts"

// Vitest lifts these mocks above the imports, so the outbox modules get them too. `handle` has to
// be a mock because `channel` digs the registered handlers out of its calls.
vi.mock("../../service-access/bridge/channels.ts", () => ({
  broadcast: vi.fn(),
  sendTo: vi.fn(),
  handle: vi.fn(),
}))
vi.mock("../../../platform/windows/window.ts", () => ({ getWindows: vi.fn(() => []) }))
// It has to return a promise: the store calls `.catch` on the result when a file is damaged.
vi.mock("../../../platform/windows/message-box.ts", () => ({ showErrorBox: vi.fn(async () => {}) }))
useFreshDataFolder()

const TAKEN: LanAnswer = [201, { success: true, payload: { invoice_id: 9, ticket_number: "P-9" } }]
/**
 * Stands for a key that the server has already dealt with. The outbox has to take it as success,
 * although it comes with a 422.
 */
const DUPLICATE = { success: false, error: "Repetida", payload: { code: "DUPLICATE_OPERATION" } }
/**
 * The table below compares with this very object by `===`, so a row that expects queueing must use
 * the constant and not an equal copy.
 */
const QUEUED = { success: true, queued: true, data: null }

let lan: Awaited<ReturnType<typeof startLanServer>>
let luis: string
beforeEach(async () => {
  // This forgets recorded calls but not what a mock was told to return: a window list set by
  // `openWindows` is not emptied here.
  vi.clearAllMocks()
  lan = await startLanServer(() => TAKEN)
  setAppMode("client")
  setServerUrl(lan.url)
  vi.stubEnv("TENDALIX_CLOUD_API_URL", "")
  luis = signIn(2, "Luis")
})

/**
 * Replaces the person who is signed in and returns the token, so that a test can check under which
 * one a change was sent.
 */
function signIn(
  user_id: number,
  name: string,
  { company_id = 1, books, type = "employee" }: { company_id?: number; books?: string; type?: UserType } = {},
) {
  // The random id makes two sign-ins of one person give different tokens. Without `books`, the
  // field drops out of the token, and the server's address and the company decide whose data it
  // is.
  const token = new UnsecuredJWT({ user_id, name, company_id, books, type }).setJti(randomUUID()).encode()
  setToken(token)
  return token
}

const order = (key?: string) =>
  submitSaleMutation("order:create", { method: "POST", path: "/sales" }, { client_operation_id: key })
/**
 * The names travel beside the payload, not in it: the server doesn't get them, but a refusal can
 * show them to the cashier.
 */
const pay = (invoice_id: number, key: string) =>
  submitSaleMutation(
    "payment:process",
    { method: "POST", path: "/payments" },
    { invoice_id, amount_due: 8100, client_operation_id: key },
    { names: { ticket_number: `P-${invoice_id}`, customer_name: "Rosalba" } },
  )
/** As a window asks for it: what it is told it has to confirm. */
const payFrom = (window: AppWindow, invoice_id: number, key: string) =>
  submitSaleMutation(
    "payment:process",
    { method: "POST", path: "/payments" },
    { invoice_id, client_operation_id: key },
    { window },
  )
/**
 * The ticket's id stands only in the path, where the store reads it from the last segment.
 */
const edit = (id: number, key: string) =>
  submitSaleMutation("ticket:edit", { method: "PUT", path: `/sales/${id}` }, { client_operation_id: key })

/**
 * What is sold in between finds no server and has to wait. The server is back when this returns,
 * but nothing in here flushes.
 */
async function whileAway(sell: () => Promise<unknown>) {
  await lan.goAway()
  await sell()
  await lan.comeBack()
}
/**
 * Reading also empties the record, so each call gives only what came since the last one. A request
 * without a body shows as undefined.
 */
const keysHeard = () => lan.heard.splice(0).map(({ body }) => body?.client_operation_id)

/**
 * Counts each refusal that the current person has to read. The reply of `outbox:get-status` may
 * count fewer, because it leaves out those that a till on screen already explains.
 */
const status = () => ({ ...getOutboxStatus(), refused: listRefusedForCurrentUser().length })

/**
 * Registers again each time, since the calls recorded before were wiped between tests, and takes
 * the newest handler of that name.
 */
function channel(name: string) {
  registerOutboxController()
  return vi.mocked(handle).mock.calls.findLast(([registered]) => registered === name)![1] as Handler
}

/** The first one is in front. */
function openWindows(...urls: string[]) {
  // A bare emitter with a URL is enough: tests close a window by emitting "closed" themselves.
  const windows = urls.map(
    (url) => Object.assign(new EventEmitter(), { options: { url } }) as unknown as AppWindow,
  )
  vi.mocked(getWindows).mockReturnValue(windows)
  return windows
}

// The status alone doesn't decide. A 500 is final only with the `Refused` header, and a 200 or 403
// that doesn't look like the server's own answer, such as a Wi-Fi login page, leaves the order
// waiting.
test.each<[LanAnswer, object]>([
  [TAKEN, { success: true, queued: false, data: { invoice_id: 9 } }],
  [[422, DUPLICATE], { success: true, queued: false, code: "DUPLICATE_OPERATION" }],
  [[409, { code: "DUPLICATE_OPERATION" }], { success: true, queued: false, code: "DUPLICATE_OPERATION" }],
  [[422, { error: "Sin stock", payload: { code: "X" } }], { success: false, error: "Sin stock", code: "X" }],
  [
    [500, { success: false, error: "Ya fue cobrada" }, { Refused: "true" }],
    { success: false, queued: false, error: "Ya fue cobrada" },
  ],
  [[500, { success: false, error: "Error interno" }], QUEUED],
  ["reset", QUEUED],
  [[503, { success: false, error: "Restaurando" }], QUEUED],
  [[429, { success: false, error: "Demasiadas solicitudes" }], QUEUED],
  [[200, "<html>Wi-Fi</html>"], QUEUED],
  [[200, { captive: true }], QUEUED],
  [[200], QUEUED],
  [[403, "<html>Proxy</html>"], QUEUED],
  [[403, { captive: true }], QUEUED],
  [[404, { error: { reason: "Another device has that address now" } }], QUEUED],
])("an order that meets %j is %j", async (answer, result) => {
  lan.answer = () => answer
  expect(await order("a")).toMatchObject(result)
  // One item is left exactly where the row expects `QUEUED`; a refused order goes back to its
  // caller and isn't kept among what waits.
  expect(listOutbox()).toHaveLength(result === QUEUED ? 1 : 0)
})

test("what has no key is never queued", async () => {
  await lan.goAway()
  expect(await order()).toMatchObject({ success: false, error: expect.stringContaining("falta la llave") })
  // Without a key the server couldn't tell a replay from a second sale, so an error is better than
  // a place in the queue.
  expect(listOutbox()).toEqual([])
})

test("what waits is counted, kept private, and replayed in order up to the first that does not arrive", async () => {
  await whileAway(async () => [await order("a"), await edit(42, "b"), await pay(7, "c")])
  expect(status()).toMatchObject({
    pending: 3,
    pendingEditInvoiceIds: [42],
    pendingOrderCreateCount: 1,
  })
  // The mask drops the file type and keeps the permission bits: only the owner may read and write.
  expect(statSync(`${getDataFolder()}/outbox.json`).mode & 0o777).toBe(0o600)

  // The connection breaks on the second of three changes, so the third must not be tried.
  lan.answer = ({ what }) => (what === "PUT /sales/42" ? "reset" : TAKEN)
  // Two flushes at once must not send anything twice: the server hears "a" and "b" one time each.
  await Promise.all([flushOutbox(), flushOutbox()])
  expect(keysHeard()).toEqual(["a", "b"])
  // "a" is gone, "b" was tried once, and "c" not at all, which gives 1 and 0.
  expect(listOutbox().map((item) => item.attempts)).toEqual([1, 0])

  // Both that are left count as delivered by an earlier try, so they leave the outbox.
  lan.answer = () => [422, DUPLICATE]
  await flushOutbox()
  expect(listOutbox()).toEqual([])
  // The events of both flushes. A duplicate's answer carries no ticket, so its `invoiceId` is
  // null.
  expect(vi.mocked(broadcast).mock.calls.map(([, event]) => event)).toMatchObject([
    { kind: "order:create", clientOperationId: "a", invoiceId: 9, ticketNumber: "P-9", saleNumber: null },
    { clientOperationId: "b", invoiceId: null },
    { clientOperationId: "c", invoiceId: null },
  ])
})

test("what is queued during a flush goes with it", async () => {
  await whileAway(() => edit(42, "edit"))
  // The payment has to queue behind the edit of its own ticket, and the flush must find it
  // although it wasn't there at the start. No second flush is called.
  await Promise.all([flushOutbox(), pay(42, "pay")])
  expect(keysHeard()).toEqual(["edit", "pay"])
})

test("a payment or an edit is on the disk before it leaves, is sent once, and leaves with its answer", async () => {
  const answer = Promise.withResolvers<LanAnswer>()
  // The edit's answer is held back, so that the test can look at the outbox while the request is
  // under way.
  lan.answer = ({ what }) => (what === "PUT /sales/42" ? answer.promise : TAKEN)
  const edited = edit(42, "edit")
  // Read without an await in between: the file must be written before the submit call gives
  // control back.
  expect(readFileSync(`${getDataFolder()}/outbox.json`, "utf8")).toContain('"edit"')
  expect(await pay(42, "pay")).toEqual(QUEUED)
  // `pending` leaves out what is under way, so only the payment counts: 1. The lists of tickets
  // include both, since neither has an answer yet.
  expect(status()).toMatchObject({
    ...{ pending: 1, pendingEditInvoiceIds: [42], pendingPaymentInvoiceIds: [42] },
  })
  await expect.poll(() => lan.heard).toHaveLength(1)
  // This flush may neither repeat the edit nor send the payment ahead of it.
  await flushOutbox()
  expect(keysHeard()).toEqual(["edit"])

  answer.resolve(TAKEN)
  expect(await edited).toMatchObject({ success: true, queued: false })
  await flushOutbox()
  expect(keysHeard()).toEqual(["pay"])
  expect(readFileSync(`${getDataFolder()}/outbox.json`, "utf8")).toBe("[]")
})

test("a payment whose session ends under way waits for its cashier, and not for the next one", async () => {
  // The session ends while the payment is on its way. That says nothing against the payment
  // itself, so it waits and is not refused.
  lan.answer = () => [401, { success: false, error: "No autorizado" }]
  expect(await pay(42, "pay")).toEqual(QUEUED)
  // The server would now accept it, but only in the name of another cashier, and so it has to
  // stay.
  signIn(3, "Eva")
  lan.answer = () => TAKEN
  await flushOutbox()
  expect(status()).toMatchObject({
    pending: 1,
    awaitingSignIn: ["Luis"],
    ticketsAwaitingSignIn: [{ id: 42, name: "Luis" }],
  })
  // A new token with the same user and company is enough to send it on.
  signIn(2, "Luis")
  await flushOutbox()
  expect(status()).toMatchObject({ pending: 0 })
})

/** A folder in the place of the draft with which each write begins; gives what makes room again. */
function fillDisk() {
  // Must match the name that the writer gives its draft, process id included; otherwise the disk
  // would not count as full and these tests would prove nothing.
  const draft = `${getDataFolder()}/outbox.json.${process.pid}.tmp`
  mkdirSync(draft)
  return () => rmSync(draft, { recursive: true })
}

test("a till whose disk is full goes on collecting, and sends what waits", async () => {
  await whileAway(async () => [await pay(1, "a"), await pay(2, "b")])
  const makeRoom = fillDisk()
  // The change can't be written first, so it is sent at once, and the customer can still pay.
  expect(await pay(42, "pay")).toMatchObject({ success: true, queued: false })
  await flushOutbox()
  // The file still lists both payments, since it can't be rewritten. The second flush must go by
  // what is kept in memory, or they would be sent again.
  await flushOutbox()
  expect(keysHeard()).toEqual(["pay", "a", "b"])
  expect(status()).toMatchObject({ pending: 0 })
  makeRoom()
  await flushOutbox()
  expect(readFileSync(`${getDataFolder()}/outbox.json`, "utf8")).toBe("[]")
})

test("a payment that the cashier saw refused is not sent again, though a full disk could not take that", async () => {
  const answer = Promise.withResolvers<LanAnswer>()
  lan.answer = () => answer.promise
  const [till] = openWindows("/#/pos") as [AppWindow]
  const paid = payFrom(till, 42, "pay")
  // The disk fills up only after the payment was written, so the file goes on saying that it
  // waits.
  const makeRoom = fillDisk()
  answer.resolve([422, { error: "Sin stock" }])
  const { refusalId } = await paid
  // Both the refusal and its confirmation exist only in memory by now. Were the file believed, the
  // payment would go out a second time and be taken.
  channel("outbox:confirm-refusal").run([refusalId!], till)
  makeRoom()
  lan.answer = () => TAKEN
  await flushOutbox()
  expect(keysHeard()).toEqual(["pay"])
  expect(status()).toMatchObject({ pending: 0, refused: 0 })
})

test("what waits outlives a damaged file; where nothing of it can be read, somebody is told", async () => {
  await whileAway(() => pay(42, "pay"))
  // Twenty bytes are too few for even one item, so the JSON breaks off in the middle.
  const damage = (name: string) => truncateSync(`${getDataFolder()}/${name}`, 20)
  damage("outbox.json")
  // The main file is unreadable, and the payment comes from the copy.
  expect(status()).toMatchObject({ pending: 1 })
  await flushOutbox()
  expect(keysHeard()).toEqual(["pay"])

  await whileAway(() => pay(43, "lost"))
  expect(showErrorBox).not.toHaveBeenCalled()
  damage("outbox.json")
  damage("outbox-copy.json")
  expect(status()).toMatchObject({ pending: 0 })
  // `status` reads the outbox several times, yet the box must open just once.
  expect(showErrorBox).toHaveBeenCalledExactlyOnceWith("Ventas sin enviar", expect.stringContaining("dañó"))
})

test("what waited is as old as it is, though its till's clock was put right meanwhile", async () => {
  // Only the date is faked, so network timers go on running. The change gets a time of day in
  // 2020.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2020-01-01") })
  await whileAway(() => pay(42, "pay"))
  vi.useRealTimers()
  await flushOutbox()
  // Within one run of the machine the age comes from the uptime, so it is a few moments and not
  // years.
  expect(lan.heard.at(-1)!.body!.waited_ms).toBeLessThan(60_000)
})

test("what waited while its machine was off is older than the machine's new start", async () => {
  await whileAway(() => pay(42, "pay"))
  const file = `${getDataFolder()}/outbox.json`
  const [item] = JSON.parse(readFileSync(file, "utf8"))
  // Another `run` makes the two uptimes incomparable: here their difference would be negative and
  // be cut to 0. The age must come from the time of day, which gives one hour, 3,600,000 ms.
  const before = { run: "before", uptime: item.uptime + 1e6, queuedAt: Date.now() - 3_600_000 }
  writeFileSync(file, JSON.stringify([{ ...item, ...before }]))
  await flushOutbox()
  expect(lan.heard.at(-1)!.body!.waited_ms).toBeGreaterThanOrEqual(3_600_000)
})

test("the cloud service is not told how long a payment has waited, for it doesn't know the field", async () => {
  await whileAway(() => pay(42, "pay"))
  vi.stubEnv("TENDALIX_CLOUD_API_URL", lan.url)
  await flushOutbox()
  expect(lan.heard.at(-1)!.body).toEqual({ invoice_id: 42, amount_due: 8100, client_operation_id: "pay" })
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
  // `pending` counts what waits for any server, but the number of orders covers only the current
  // books. These tokens name no books, so another address means another shop.
  expect(status()).toMatchObject({ pending: 1, pendingOrderCreateCount: 0, otherServers: [lan.url] })

  setAppMode("server")
  await flushOutbox()
  expect(lan.heard).toEqual([])
  setAppMode("client")
  await flushOutbox()
  // The order keeps its first server and first token, though another person and another server are
  // current.
  expect([lan.heard.map(({ token }) => token), other.heard]).toEqual([[luis], []])
})

test.each<[string, LanAnswer]>([
  ["its token has ended", [401, { success: false, error: "No autorizado" }]],
  [
    "its cashier was archived",
    [403, { success: false, error: "Sin permisos", payload: { code: "OUT_OF_SERVICE" } }],
  ],
  ["its cashier may no longer collect", [403, { success: false, error: "Sin permisos" }]],
])("after %s a sale waits for that cashier, and holds back only its own ticket", async (_, refusal) => {
  // Three changes wait: the first cashier's edit of ticket 42, the second one's payment of that
  // ticket, which stands behind it, and a payment of ticket 43, which doesn't.
  await whileAway(async () => {
    await edit(42, "luis")
    signIn(3, "Eva")
    await pay(42, "eva-42")
    await pay(43, "eva-43")
  })
  lan.answer = ({ token }) => (token === luis ? refusal : TAKEN)
  await flushOutbox()
  expect(keysHeard()).toEqual(["luis", "eva-43"])
  expect(status()).toMatchObject({ pending: 2, awaitingSignIn: ["Luis"] })

  // The same user number in another company is another person, so nothing may be sent.
  signIn(2, "Luis", { company_id: 5 })
  await flushOutbox()
  expect(keysHeard()).toEqual([])

  const renewed = signIn(2, "Luis")
  await flushOutbox()
  // The edit goes out under the new token, as the old one would be turned away again.
  expect(lan.heard[0]?.token).toBe(renewed)
  expect(keysHeard()).toEqual(["luis", "eva-42"])
})

test("a sale that the server keeps failing on stays, and lets the others pass", async () => {
  await whileAway(async () => [await pay(1, "bad"), await pay(2, "good")])
  lan.answer = ({ body }) =>
    body?.invoice_id === 1 ? [500, { success: false, error: "Error interno" }] : TAKEN
  // Enough tries for the good payment to get past the bad one. At which flush that happens is left
  // open.
  for (let flush = 0; flush < 5; flush++) await flushOutbox()
  expect(listOutbox()).toMatchObject([{ payload: { invoice_id: 1 }, attempts: 5 }])
})

test("a sale that waits is its cashier's last one only until a later one has arrived", async () => {
  const last = async () => (await findLastWaiting())?.payload
  await whileAway(async () => [await pay(1, "bad"), await pay(2, "good")])
  expect(await last()).toMatchObject({ invoice_id: 2 })
  lan.answer = ({ body }) => (body?.invoice_id === 1 ? [500, { success: false, error: "Error" }] : TAKEN)
  for (let flush = 0; flush < 5; flush++) await flushOutbox()
  // One payment still waits, but a later one of the same cashier has arrived, so it is no longer
  // the last thing they did.
  expect([listOutbox().length, await last()]).toEqual([1, undefined])

  // Both ways are tried because a change that was not in the file has no place there, and then
  // overtakes everything that its cashier has waiting.
  for (const sellMore of [() => pay(3, "direct"), () => order("order")]) {
    await whileAway(() => pay(4, "waits"))
    expect(await last()).toMatchObject({ invoice_id: 4 })
    signIn(3, "Eva")
    // A colleague's sale arrives first and must not overtake the payment that waits.
    await sellMore()
    signIn(2, "Luis")
    expect(await last()).toMatchObject({ invoice_id: 4 })
    await sellMore()
    expect(await last()).toBeUndefined()
    await flushOutbox()
  }
})

test("only the paper of the same ticket waits for a payment on its way", async () => {
  const answer = Promise.withResolvers<LanAnswer>()
  lan.answer = () => answer.promise
  const paid = pay(42, "pay")
  // The payment's answer is still open here, so this would hang if the search waited for other
  // tickets too.
  expect(await findWaitingChange(43)).toBeUndefined()
  const waiting = findWaitingChange(42)
  answer.resolve(TAKEN)
  // The search gives nothing, because the payment was taken out before its sender heard the
  // answer.
  expect([await waiting, await paid]).toMatchObject([undefined, { queued: false }])
})

test("a refused replay blocks nothing, and is told in the till in front until its cashier has read it", async () => {
  await whileAway(async () => [await pay(1, "refused"), await pay(2, "taken")])
  lan.answer = ({ body }) => (body?.invoice_id === 1 ? [422, { error: "Sin stock", code: "X" }] : TAKEN)
  await flushOutbox()
  expect(listOutbox()).toEqual([])

  const asksForStatus = (window: AppWindow) => channel("outbox:get-status").run([], window)
  const [viewer, front, back] = openWindows("/#/sale-ticket", "/#/pos", "/#/pos")
  // The viewer asks first but is no till. The front till asks twice and must still be told just
  // once.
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
  expect(status()).toMatchObject({ pending: 0, refused: 1 })
  // The till explains it by now, and its foot needn't.
  expect(asksForStatus(back!)).toMatchObject({ pending: 0, refused: 0 })
  // Its first listener closed without confirming, so the same refusal goes to the next till.
  expect(vi.mocked(sendTo).mock.calls[1]).toMatchObject([back, ...told])
  channel("outbox:confirm-refusal").run([listRefused()[0]!.id], back!)
  expect(status()).toMatchObject({ refused: 0 })
})

test("a refusal is told to whoever sold it or to an owner, and by the next till where the page that asked is gone", async () => {
  const asksForStatus = (window: AppWindow) => channel("outbox:get-status").run([], window)
  const told = () => vi.mocked(sendTo).mock.calls.map(([window, , refusal]) => [window, refusal])
  const [closed, open] = openWindows("/#/pos", "/#/pos") as [AppWindow, AppWindow]
  const answer = Promise.withResolvers<LanAnswer>()
  lan.answer = () => answer.promise
  const replies = [payFrom(closed, 1, "unheard"), payFrom(open, 2, "heard")]
  // Both payments must have reached the server before one page closes, or the closed page would
  // not be waiting for an answer.
  await expect.poll(() => lan.heard).toHaveLength(2)
  closed.emit("closed")
  answer.resolve([422, { error: "Ya fue cobrada" }])
  const [, { refusalId }] = (await Promise.all(replies)) as [unknown, { refusalId: string }]
  asksForStatus(open)
  // The open page got its own refusal as the reply to its request, so only the closed page's one
  // is told through the channel.
  expect(told()).toEqual([[open, expect.objectContaining({ clientOperationId: "unheard", invoiceId: 1 })]])

  // Both pages go before anybody has read them, and a colleague comes.
  open.emit("closed")
  signIn(3, "Eva")
  const [till] = openWindows("/#/pos") as [AppWindow]
  // A colleague isn't shown the refusals, but sees whose they are.
  expect(asksForStatus(till)).toMatchObject({ refused: 0, refusedToOthers: ["Luis"] })
  expect(told()).toHaveLength(1)

  signIn(1, "Marcela", { type: "owner" })
  expect(asksForStatus(till)).toMatchObject({ refused: 0, refusedToOthers: [] })
  // One message was sent before; the owner gets both refusals, which makes three.
  expect(told()).toHaveLength(3)
  for (const { id } of listRefused()) channel("outbox:confirm-refusal").run([id], till)
  expect(status()).toMatchObject({ refused: 0 })

  // A repeat takes the place of the try that was refused: to confirm that one ends nothing that waits.
  lan.answer = () => [422, { error: "Sin stock" }]
  const refused = await payFrom(till, 3, "again")
  lan.answer = () => "reset"
  expect(await payFrom(till, 3, "again")).toEqual(QUEUED)
  // The retry kept the id but no longer carries a refusal, so confirming the old one finds nothing
  // to remove.
  channel("outbox:confirm-refusal").run([refused.refusalId!], till)
  expect(listOutbox()).toHaveLength(1)
  expect(refusalId).not.toBe(refused.refusalId)
})

test("a refused order stays in the till's foot: its message may wait until the cart is empty", async () => {
  await whileAway(() => order("a"))
  lan.answer = () => [422, { error: "Sin stock" }]
  await flushOutbox()
  const [till] = openWindows("/#/pos") as [AppWindow]
  // For a payment this count drops to 0 once the till has been told; for an order it stays at 1.
  expect(channel("outbox:get-status").run([], till)).toMatchObject({ refused: 1 })
})

test("a repeat that is refused in its turn is told again", async () => {
  const [till] = openWindows("/#/pos") as [AppWindow]
  // The till asks only here. The refusal at the end has to reach it without another request.
  channel("outbox:get-status").run([], till)
  lan.answer = () => [422, { error: "Sin stock" }]
  const { refusalId } = await payFrom(till, 3, "again")
  lan.answer = () => "reset"
  expect(await payFrom(till, 3, "again")).toEqual(QUEUED)
  channel("outbox:confirm-refusal").run([refusalId!], till)

  lan.answer = () => [422, { error: "Ya fue cobrada" }]
  await flushOutbox()
  // The id is that of the first refusal, because a retry with the same key takes over the place of
  // the refused item.
  const refusal = expect.objectContaining({ id: refusalId, reason: "Ya fue cobrada" })
  expect(vi.mocked(sendTo).mock.calls).toEqual([[till, "outbox:failed", refusal]])
})

test("a till that has become the server itself takes in what it kept for the same books", async () => {
  signIn(2, "Luis", { books: "tienda" })
  await whileAway(() => pay(42, "pay"))
  vi.stubEnv("HTTP_SERVER_PORT", new URL(lan.url).port)
  setAppMode("server")
  signIn(1, "Provisional", { books: "vacía", type: "owner" })
  await flushOutbox()
  // Under other books the payment is neither sent nor refused; it waits for its own.
  expect(status()).toMatchObject({ pending: 1, refused: 0 })
  signIn(1, "Marcela", { books: "tienda", type: "owner" })
  await flushOutbox()
  // The owner's token names the payment's books, so it goes in although a different person sold
  // it.
  expect(keysHeard()).toEqual(["pay"])
  expect(status()).toMatchObject({ pending: 0 })
})

test("an empty shop in the place of a server that died throws nothing away", async () => {
  signIn(2, "Luis", { books: "tienda" })
  await whileAway(() => pay(42, "pay"))
  signIn(1, "Provisional", { books: "vacía", type: "owner" })
  await flushOutbox()
  expect(lan.heard).toEqual([])
  // A refusal because of other books is only marked as read and stays in the file, so it shows up
  // neither as waiting nor as refused.
  channel("outbox:confirm-refusal").run([listRefused()[0]!.id], {} as AppWindow)
  expect(status()).toMatchObject({ pending: 0, refused: 0 })

  signIn(2, "Luis", { books: "tienda" })
  // With the old books back, the refusal is withdrawn and the payment is sent like any other.
  await flushOutbox()
  expect(keysHeard()).toEqual(["pay"])
  expect(status()).toMatchObject({ pending: 0, refused: 0 })
})

test("what waits follows its server to another address, and never enters the books of another shop", async () => {
  luis = signIn(2, "Luis", { books: "tienda" })
  await whileAway(() => order("a"))
  const moved = await startLanServer(() => TAKEN)
  setServerUrl(moved.url)
  signIn(3, "Eva", { books: "tienda" })
  // The books have the same name at the new address, so the order counts as this shop's own.
  expect(status()).toMatchObject({ pendingOrderCreateCount: 1, otherServers: [] })
  await flushOutbox()
  expect([lan.heard, moved.heard.map(({ token }) => token)]).toEqual([[], [luis]])

  await moved.goAway()
  await order("c")
  await moved.comeBack()
  signIn(3, "Eva", { books: "importada" })
  const [till] = openWindows("/#/pos")
  await flushOutbox()
  // Still the one request from before: the second order was refused without being sent.
  expect(moved.heard).toHaveLength(1)
  expect(status()).toMatchObject({ pending: 0, refused: 1 })
  // Its products are others there.
  channel("outbox:get-status").run([], till!)
  expect(vi.mocked(sendTo).mock.calls).toEqual([
    [till, "outbox:failed", expect.not.objectContaining({ order: expect.anything() })],
  ])
})

test("a server that moves to the cloud promises nothing to a new sale, and keeps an older one waiting", async () => {
  await whileAway(() => pay(1, "old"))
  lan.answer = () => [409, { success: false, error: "Mudanza", payload: { code: "SHOP_MOVES" } }]
  // Nothing was promised for this sale yet, so the cashier is told at once. The older payment was
  // already accepted into the queue, and has to stay there.
  expect(await order("new")).toMatchObject({ success: false, queued: false, error: "Mudanza" })
  await flushOutbox()
  expect(status()).toMatchObject({ pending: 1, refused: 0 })
})

const line = (item_id: number, quantity: number) => ({
  item_id,
  quantity,
  price: 1000,
  total: 1000 * quantity,
})

/** A cloud service with one order; `answersTo` decides what becomes of the answer to an edit that it has done. */
function serveOrder(answersTo: (key: unknown) => LanAnswer = () => TAKEN) {
  vi.stubEnv("TENDALIX_CLOUD_API_URL", lan.url)
  setAppMode("cloud")
  // The order has no revision, so the till makes one from customer and goods: "0,[1,2,1000,null]"
  // for this line.
  const order = { ticketType: "ORDER", customerId: null, lines: [line(1, 2)] }
  const done = new Set<unknown>()
  lan.answer = ({ what, body }) => {
    if (what === "GET /sales/42/consolidated") return [200, { success: true, payload: order }]
    if (done.has(body!.client_operation_id)) return [422, DUPLICATE]
    done.add(body!.client_operation_id)
    // The edit replaces all lines, whatever they were meanwhile. This is how a second round would
    // wipe out the first.
    order.lines = body!.items as typeof order.lines
    return answersTo(body!.client_operation_id)
  }
  return order
}
/**
 * Fixes the lines and the revision right now and returns only the sending, so a test can prepare
 * several edits on the same state and send them one after the other.
 */
const addTo = (order: ReturnType<typeof serveOrder>, key: string, ...more: ReturnType<typeof line>[]) => {
  const payload = {
    ...{ client_operation_id: key, customer_id: null, items: [...order.lines, ...more] },
    made_for: { ticket_type: "ORDER", revision: revisionOf(order as unknown as ConsolidatedInvoice) },
  }
  return () => submitSaleMutation("ticket:edit", { method: "PUT", path: "/sales/42" }, payload)
}
const CHANGED = { success: false, code: "TICKET_CHANGED" }

test("in the cloud a second waiter's round doesn't wipe out the first one's, also when it had to wait", async () => {
  const order = serveOrder()
  const [juices, beer, late] = [line(2, 2), line(3, 1), line(4, 1)]
  const rounds = [addTo(order, "first", juices), addTo(order, "same", juices), addTo(order, "other", beer)]
  const waiting = addTo(order, "late", late)
  expect(await rounds[0]!()).toMatchObject({ success: true, queued: false })
  // The ticket already looks just like this edit, but the edit was never sent: it is a second
  // waiter's round of the same juices, not a repeat, and must be refused.
  expect(await rounds[1]!()).toMatchObject(CHANGED)
  expect(await rounds[2]!()).toMatchObject(CHANGED)
  await whileAway(waiting)
  await flushOutbox()
  expect(listRefused()).toMatchObject([{}, {}, { refusal: { code: "TICKET_CHANGED" } }])
  expect(order.lines).toEqual([line(1, 2), juices])
  expect(await addTo(order, "next", beer)()).toMatchObject({ success: true })
  // What the edit was made for serves the till's own comparison and is taken off before sending.
  expect(lan.heard.filter(({ what }) => what.startsWith("PUT")).map(({ body }) => body)).not.toContainEqual(
    expect.objectContaining({ made_for: expect.anything() }),
  )
})

test.each([false, true])(
  "in the cloud an edit whose answer was lost goes through once; full disk: %s",
  async (isFull) => {
    await pay(7, "before")
    const makeRoom = isFull ? fillDisk() : () => {}
    const order = serveOrder(() => {
      // The disk has room again only once the edit has reached the server: too late to write it
      // before sending, but in time to note that its answer was lost.
      makeRoom()
      return "reset"
    })
    expect(await addTo(order, "lost", line(2, 1))()).toEqual(QUEUED)
    // The ticket now looks as edited, and the edit may have been done, so it is sent again with
    // its key, and the service answers that it knows it.
    await flushOutbox()
    expect(status()).toMatchObject({ pending: 0, refused: 0 })
    expect(order.lines).toEqual([line(1, 2), line(2, 1)])
  },
)

test("in the cloud an edit whose answer was lost is not called unsaved, though somebody has changed its order since", async () => {
  const order = serveOrder(() => "reset")
  expect(await addTo(order, "lost", line(2, 1))()).toEqual(QUEUED)
  // Now the ticket matches neither the state before the edit nor the one after it, so the till
  // can't say whether the edit was saved.
  order.lines = [...order.lines, line(3, 1)]
  await flushOutbox()
  expect(order.lines).toEqual([line(1, 2), line(2, 1), line(3, 1)])
  expect(listRefused()).toMatchObject([
    {
      refusal: {
        code: "NO_ANSWER",
        reason: expect.stringContaining("puede que tu edición ya esté guardada"),
      },
    },
  ])
})

test("in the cloud an edit that is sent again wipes out no note that a colleague has written since", async () => {
  const order = serveOrder()
  const { answer } = lan
  const noted = (note: string) => [{ ...line(1, 2), note }]
  order.lines = noted("Picante")
  // This time the edit is lost before it changes anything; the order keeps its lines.
  lan.answer = (request) => (request.what.startsWith("PUT") ? "reset" : answer(request))
  expect(await addTo(order, "lost")()).toEqual(QUEUED)
  lan.answer = answer
  // Quantities and prices still fit, only the note differs. That alone must keep the old edit from
  // being sent.
  order.lines = noted("Picante, sin maní")
  const [till] = openWindows("/#/pos")
  channel("outbox:get-status").run([], till!)
  await flushOutbox()
  expect(order.lines).toEqual(noted("Picante, sin maní"))
  const refused = expect.objectContaining({ items: [{ quantity: 2, note: "Picante" }] })
  expect(vi.mocked(sendTo).mock.calls).toContainEqual([till, "outbox:failed", refused])
})

// The first two rows end in a refusal. In the last one the lines can't be compared at all, so the
// edit stays pending, and the payment behind it still gets through.
test.each<[unknown, object]>([
  [null, { refused: 1, reason: "No se encontró el ticket especificado" }],
  [
    { success: false, message: "En mantenimiento" },
    { refused: 1, reason: "En mantenimiento" },
  ],
  [{ lines: [null] }, { pending: 1 }],
])("where the cloud shows a ticket as %j, its edit holds back no other sale", async (payload, outcome) => {
  const order = serveOrder()
  await whileAway(async () => [await addTo(order, "edit", line(2, 1))(), await pay(7, "pay")])
  lan.answer = ({ what }) => (what.startsWith("GET") ? [200, { success: true, payload }] : TAKEN)
  await flushOutbox()
  // The undefined is the reading of the ticket, which has no body. The edit itself was not sent.
  expect(keysHeard()).toEqual([undefined, "pay"])
  expect({ ...status(), reason: listRefused()[0]?.refusal?.reason }).toMatchObject(outcome)
})
