/*
 * Opens the viewer's window once in a browser page, with its channels and web requests answered
 * from variables and fixed values in this module. Each test calls `show`, which swaps the ticket,
 * the queued replies and the profile, reloads the page and empties the record of calls. The test
 * then works the screen mostly by keyboard and checks the page's text, its buttons or the calls
 * recorded in `screen.asked`. Page and variables are shared, so the tests can't run side by side,
 * and whatever `show` doesn't set, such as `whatsapp` or an added web answer, stays for the tests
 * after.
 */
import { mkdtempSync, readFileSync, rmSync, statSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { afterAll, beforeAll, describe, expect, onTestFinished, test } from "vitest"
import type { ProfilePayload } from "../../common/access/profile.ts"
import type { PermissionKey } from "../../common/permission-keys.ts"
import { REPEAT_REFUSED } from "../../common/refusal-codes.ts"
import type { CreditPaymentRequest } from "../../common/sales/settlement.ts"
import type { TicketView } from "../../common/sales/ticket-view.ts"
import type { WhatsappStatus, WhatsappTicket } from "../../common/whatsapp.ts"
import {
  activate,
  fill,
  focusedName,
  tabTo,
  textOf,
  waitForText,
} from "../../tests/support/drivers/keyboard.ts"
import { openScreen, Refusal } from "../../tests/support/drivers/screen.ts"
import { type Person, profileOf } from "../../tests/support/fixtures/people.ts"
import {
  AS_ORDER,
  CREDIT_NOTE,
  ORIGINAL,
  onCredit,
  paymentView,
  ticketView,
} from "../../tests/support/fixtures/tickets.ts"

// The viewer against a server that loses replies, and against what only the cloud service and WhatsApp can say.

const LOST = { success: false, message: "Tiempo de espera agotado", code: "NO_ANSWER" }
/**
 * Has the refusal as its message and no code, unlike `LOST`. The viewer titles it "Aviso" instead
 * of an error, and an instalment that is sent after it gets a new key.
 */
const REPEATED = { success: false, message: REPEAT_REFUSED }

/**
 * What "ticket:get" replies. It is read at the time of the reply, so a test that assigns it while
 * the viewer stands open plays a change made elsewhere.
 */
let ticket = ticketView()
/**
 * "ticket:get" waits for this before it replies. A test puts a pending promise here to look at the
 * screen in the meantime.
 */
let line = Promise.resolve()
/** What the next changes are answered, in turn. */
let replies: object[] = []
/**
 * Starts disconnected and is not reset by `show`: the test that connects it leaves it connected.
 */
let whatsapp: WhatsappStatus = { status: "disconnected" }
let screen: Awaited<ReturnType<typeof openScreen>>

beforeAll(async () => {
  // One queue serves all the channels that are given this function, so `replies` has to stand in
  // the order in which the viewer calls them, whatever the channel. Once the queue is empty the
  // reply is undefined.
  const nextReply = () => replies.shift()
  screen = await openScreen("/sale-ticket-window?saleId=1", {
    answers: { "GET /deliveries/by-invoice/1": null, "GET /customers/4": { phone: "310 555 0172" } },
    channels: {
      "ticket:get": () => line.then(() => ({ success: true, ticket })),
      "ticket:getConsolidated": nextReply,
      "ticket:void": nextReply,
      "ticket:deletePayment": nextReply,
      "credit-payment:process": nextReply,
      "whatsapp:enqueue-ticket": nextReply,
      "whatsapp:get-state": () => whatsapp,
      "dialog:alert": () => {},
    },
  })
})
afterAll(() => screen[Symbol.asyncDispose]())

/**
 * Ticket, replies and profile are set before the reload, because the page asks for them as it
 * loads. The calls are cleared only once the shop's name is on the page, so that a test doesn't
 * count those of the loading. `as` takes a person of the fixtures or a whole profile.
 */
async function show(values: Partial<TicketView>, as: Person | ProfilePayload = "owner", ...given: object[]) {
  ticket = ticketView(values)
  replies = given
  screen.answers["GET /auth/profile"] = typeof as === "string" ? profileOf(as) : as
  await screen.page.reload()
  await waitForText(screen.page, "MERCADO EL LAUREL")
  screen.asked.length = 0
  return screen.page
}

/**
 * The argument lists of the calls on one channel, in the order they were made.
 */
const sent = (channel: string) =>
  screen.asked.filter(({ what }) => what === channel).map(({ values }) => values)
/**
 * The title is the third argument of an alert, after the message and its kind.
 */
const alertTitles = () => sent("dialog:alert").map(([, , title]) => title)
/**
 * Takes the first word of each button, in the order of the page, so "Compartir pedido" is listed
 * as "Compartir".
 */
const actions = () =>
  screen.page.$$eval(".acts button", (buttons) => buttons.map((button) => button.textContent.split(" ")[0]))

// The expected words are complete and in order, so a button too many fails as well as a missing
// one. Voiding takes away "Cobrar" and "Abonar" but leaves the others, and an order made by user 1
// and assigned to user 7 leaves this cashier nothing but printing.
test.each<[string, Person, Partial<TicketView>, string]>([
  ["an order", "cajero", AS_ORDER, "Cobrar Imprimir Editar Anular Compartir"],
  ["an order", "vendedor", AS_ORDER, "Imprimir Editar Anular Compartir"],
  ["a credit", "cajero", onCredit(), "Imprimir Abonar Editar Anular Compartir"],
  ["a credit", "vendedor", onCredit(), "Imprimir Compartir"],
  ["a voided credit", "cajero", { ...onCredit(), isDeleted: true }, "Imprimir Editar Anular Compartir"],
  ["a voided order", "cajero", { ...AS_ORDER, isDeleted: true }, "Imprimir Editar Anular Compartir"],
  ["a loan", "owner", { ...onCredit(), ticketType: "LOAN" }, "Imprimir Anular Compartir"],
  ["an order to prepare", "cajero", { ...AS_ORDER, createdById: 1, assignedToUserId: 7 }, "Imprimir"],
])("the actions on %s for a %s", async (_, person, values, offered) => {
  await show(values, person)
  expect((await actions()).join(" ")).toBe(offered)
})

test.each([
  ["a sale", {}, "Imprimir Compartir"],
  ["an order", AS_ORDER, "Cobrar Imprimir Compartir"],
])("the actions on %s for somebody who takes money, but has no till", async (_, values, offered) => {
  // The cashier's profile stays as it is except for its permissions, which shrink to two. "Cobrar"
  // is still offered on the order with them, while "Editar" and "Anular" are gone.
  const { user_profile, ...rest } = profileOf("cajero")
  const permissions: PermissionKey[] = ["canAccessSalesReport", "canViewAllSales"]
  await show(values, { ...rest, user_profile: { ...user_profile, permissions } })
  expect((await actions()).join(" ")).toBe(offered)
})

// The date is past in both rows, so the void alone turns "Vencido" into "Anulado" and the balance
// of 50.000 into 0. `\s` also matches the non-breaking space that amounts have after their sign.
test.each([
  [false, /Saldo \$\s50\.000Vencido/],
  [true, /Saldo \$\s0Anulado/],
])("a credit past its date, on a sale that is voided: %s", async (isDeleted, standing) => {
  expect(await textOf(await show({ ...onCredit("2020-01-31"), isDeleted }))).toMatch(standing)
})

// The delivery is answered with null in both rows, so the table's name alone decides whether the
// text appears.
test.each([
  ["Mesa 1", false],
  [null, true],
])("an open order at the table %j speaks of its delivery: %s", async (tableName, speaks) => {
  expect((await textOf(await show({ ...AS_ORDER, tableName }))).includes("El domicilio")).toBe(speaks)
})

test("profit, history and reversals are not for every employee", async () => {
  const page = await show({}, "cajero")
  await activate(page, "Abonos y movimientos")
  // Waits until the panel is drawn. Without this the check for absent words would pass on a page
  // that hasn't shown them yet.
  await waitForText(page, "Total consolidado")
  expect(await page.content()).not.toMatch(/Ganancia|Margen|Línea de tiempo|Eliminar pago/)
})

test.each([
  ["a sale that was paid at once", null, true],
  ["a credit", onCredit().credit!, false],
])("who deletes the payment of %s is told where the debt will be missing", async (_, credit, isTold) => {
  const page = await show({ credit })
  await activate(page, "Abonos y movimientos")
  // Read before the button is pressed, to show that the notice comes with the question and wasn't
  // there already.
  expect(await textOf(page)).not.toContain("Queda por cobrar")
  await activate(page, "Eliminar pago")
  await page.waitForSelector('[aria-label="Confirmar eliminación del pago"]')
  expect((await textOf(page)).includes("Queda por cobrar")).toBe(isTold)
})

/**
 * Stands beside the default payment, hence its own id.
 */
const advance = paymentView({ id: 2, paymentMethod: "ADVANCE", amountPaid: 20_000, changeAmount: 0 })

// The offer needs cash that still stands: an advance next to it does no harm, but an advance
// alone, or a sale that is voided, gets no offer.
test.each<[string, boolean, Partial<TicketView>]>([
  ["cash and an advance", true, { payments: [paymentView(), advance] }],
  ["an advance whose cash was reversed", false, { payments: [paymentView({ isVoided: true }), advance] }],
  ["cash that went back with a void", false, { isDeleted: true }],
])("%s can be charged in another way: %s", async (_, isTold, values) => {
  const page = await show(values)
  await activate(page, "Abonos y movimientos")
  await waitForText(page, "Total consolidado")
  expect((await textOf(page)).includes("¿Pagó de otra forma?")).toBe(isTold)
})

test("an edited sale is never shown or shared as it was sold", async () => {
  const edited = { documents: [ORIGINAL, CREDIT_NOTE] }
  // The consolidated invoice has a total of 28.500 where the sale as sold had 50.000, so the
  // figure on the screen tells which of the two is shown.
  const now = { success: true, invoice: { ...ticketView(), total: 28_500 } }
  // The two replies are for reading the notes: the first try fails, and the one after "Reintentar"
  // succeeds. Neither is used while the ticket has no notes.
  const page = await show({}, "owner", { success: false, message: "Sin conexión" }, now)
  const totals = () => page.$$eval(".ticket-total b", (all) => all.map((total) => total.textContent))
  expect(await totals()).toEqual(["$\u00a050.000"])

  // Somebody else edits it while it stands open here.
  ticket = ticketView(edited)
  // Lets the test decide when the new read ends, so that the busy mark can be seen for certain
  // before the reply arrives.
  const { promise: silence, resolve: comeBack } = Promise.withResolvers<void>()
  line = silence
  await activate(page, "Compartir")
  await page.waitForSelector(".acts [aria-busy]")
  comeBack()
  await waitForText(page, "No se pudo cargar la venta con sus ajustes. Sin conexión")
  // While the notes can't be read, neither the sharing choices nor a total may be there: the old
  // 50.000 beside the error would pass for the present one.
  expect([await page.$(".share-choice"), await page.$(".receipt-side .ticket-total")]).toEqual([null, null])
  await activate(page, "Reintentar")
  await page.waitForSelector(".share-choice")
  // With the sharing choices open the page holds two totals instead of one, and both have to
  // follow the notes.
  await expect.poll(totals).toEqual(["$\u00a028.500", "$\u00a028.500"])
})

test("an order that was charged since it was opened is not voided as an order", async () => {
  const page = await show(AS_ORDER)
  // Changes the host's ticket behind the open page, which goes on showing the order until it reads
  // again.
  ticket = ticketView()
  await activate(page, "Anular")
  await activate(page, "Sí, anular")
  await expect.poll(alertTitles).toEqual(["Error al Anular"])
  // The viewer reads the ticket again before it voids, finds a sale, and stops there: the void
  // itself is never sent.
  expect(sent("ticket:void")).toEqual([])
  await waitForText(page, "VEN-")
})

describe("after a lost reply", () => {
  test("an instalment goes again under its key, until it is changed or done", async () => {
    const page = await show(onCredit(), "owner", LOST, LOST, LOST, REPEATED, { success: true })
    // `answered` is the number of alerts so far, this one included. Waiting for it keeps the next
    // step from starting before the reply has been dealt with.
    const pay = async (answered: number) => {
      await page.waitForSelector(".installment .success:enabled")
      await page.keyboard.press("Enter")
      await expect.poll(alertTitles).toHaveLength(answered)
    }
    // Waits for the form before to go and for the focus to reach the amount, since digits typed
    // earlier would be lost. After the refused repeat no Escape is pressed, so this also shows
    // that the form closed by itself.
    const open = async (amount: string) => {
      await page.waitForSelector(".installment", { hidden: true })
      await activate(page, "Abonar")
      await expect.poll(() => focusedName(page)).toBe("Monto del abono")
      await page.keyboard.type(amount)
    }
    await open("100")
    await pay(1)
    await pay(2)
    await page.keyboard.press("Escape")
    await open("200")
    await pay(3)
    await page.keyboard.press("Escape")
    await open("200")
    await pay(4)
    await open("200")
    await pay(5)

    const keys = sent("credit-payment:process").map(
      ([sent]) => (sent as CreditPaymentRequest).client_operation_id,
    )
    // Each key is replaced by the place where it first appeared. The 100 is tried twice under key
    // 0, and the 200 is another amount and gets key 2, which outlives closing and reopening the
    // form. The refused repeat settles that attempt, so the same 200 afterwards starts with key 4.
    expect(keys.map((key) => keys.indexOf(key))).toEqual([0, 0, 2, 2, 4])
    expect(alertTitles()).toEqual(["Error", "Error", "Error", "Aviso", "Abono Registrado"])
  })

  test("a void goes again under the key of its first try, and two quick clicks send one", async () => {
    const page = await show({}, "owner", LOST, LOST, REPEATED)
    const confirm = async (answered: number) => {
      await tabTo(page, "Sí, anular")
      // Both clicks happen within one call in the page, so the second comes before any reply can.
      await page.$eval(".void-question .destructive", (yes) => [1, 2].map(() => (yes as HTMLElement).click()))
      await expect.poll(alertTitles).toHaveLength(answered)
    }
    await activate(page, "Anular")
    await confirm(1)
    // Closing the question doesn't drop the key: the try after it still goes under the first one.
    await activate(page, "Cancelar")
    await activate(page, "Anular")
    await confirm(2)
    await confirm(3)
    const keys = sent("ticket:void").map(([, , key]) => key)
    // Three entries also mean that the six clicks sent three voids, one for each pair.
    expect(keys.map((key) => keys.indexOf(key))).toEqual([0, 0, 0])
    expect(alertTitles()).toEqual(["Error al Anular", "Error al Anular", "Aviso"])
  })

  test("a reversal says how it went, and the ticket is read again", async () => {
    const page = await show({}, "owner", LOST, REPEATED)
    await activate(page, "Abonos y movimientos")
    const titles = ["No se pudo eliminar el pago", "Aviso"]
    for (const answered of [1, 2]) {
      await activate(page, "Eliminar pago")
      await activate(page, "Confirmar eliminación del pago")
      // The titles so far are compared as a whole, so an extra alert fails too.
      await expect.poll(alertTitles).toEqual(titles.slice(0, answered))
      await expect.poll(() => sent("ticket:get").length).toBeGreaterThanOrEqual(answered)
    }
  })
})

test("an order is handed to an employee and taken back, and the assignment locks once it is collected", async () => {
  const assigned = { assignedToUserId: 3, assignedToName: "Diana Mora" }
  const employee = (user_id: number, name: string) => ({ user_id, name, login_enabled: true })
  screen.answers["GET /employees"] = [employee(2, "Camilo Soto"), employee(3, "Diana Mora")]
  // A server without this route answers 404, which the viewer turns into the message about cloud
  // mode instead of showing the server's text.
  screen.answers["PATCH /sales/1/assign"] = () =>
    Promise.reject(new Refusal(404, { error: "Ruta no encontrada" }))
  const page = await show(AS_ORDER)
  await activate(page, "Compartir pedido")
  await activate(page, "Compartir con un empleado")
  // Typed in capitals to show that the search finds "Mora" regardless of case.
  await fill(page, "Buscar empleado...", "MORA")
  await activate(page, "Diana Mora")
  await expect
    .poll(() => sent("dialog:alert"))
    .toEqual([["Compartir pedidos solo está disponible en modo nube.", "error", "Compartir pedido"]])

  // Replaces the refusal while the page is open. Employee 3 gets the assignment back, and any
  // other value, null included, an object without one.
  screen.answers["PATCH /sales/1/assign"] = ({ user_id }: { user_id: number | null }) =>
    user_id === 3 ? assigned : {}
  await activate(page, "Diana Mora")
  await waitForText(page, "Asignado a Diana Mora")
  await activate(page, "Quitar asignación")
  await waitForText(page, "Sin asignar")

  // The default ticket is a sale, not an order, so the same assignment now belongs to something
  // already collected.
  await show(assigned)
  await activate(page, "Compartir pedido")
  await waitForText(page, "El pedido ya fue cobrado: la asignación quedó bloqueada.")
  expect(await page.content()).not.toMatch(/Quitar asignación|Cambiar asignado/)
})

describe("sharing", () => {
  // A PNG begins with 8 bytes of signature, then 4 for the length and 4 for the type of its first
  // chunk. The width follows at byte 16, high byte first.
  const widthOf = (png: Buffer) => png.readUInt32BE(16)

  test("downloads the receipt as a picture and as a document", async () => {
    const folder = mkdtempSync(join(tmpdir(), "tendalix-downloads-"))
    onTestFinished(() => rmSync(folder, { recursive: true }))
    const page = await show({})
    const browser = await page.createCDPSession()
    await browser.send("Browser.setDownloadBehavior", {
      browserContextId: page.browserContext().id,
      behavior: "allow",
      downloadPath: folder,
    })
    const download = async (choice: string, name: string) => {
      await activate(page, "Compartir")
      await tabTo(page, choice)
      await page.keyboard.press("Enter")
      await page.waitForSelector(".share-choice", { hidden: true })
      const file = join(folder, name)
      // The browser puts an empty file in its place, and then the whole one over it.
      await expect.poll(() => statSync(file, { throwIfNoEntry: false })?.size).toBeGreaterThan(0)
      return readFileSync(file)
    }
    expect(widthOf(await download("Descargar como imagen", "ticket-VEN-0007.png"))).toBe(760)
    // Latin-1 makes one character of each byte, so a pattern can search a binary file, and the `s`
    // flag lets it run across line breaks. "/ToUnicode" shows that the document holds text with
    // its characters, not just a picture.
    expect((await download("Descargar como PDF", "ticket-VEN-0007.pdf")).toString("latin1")).toMatch(
      /^%PDF-.*\/ToUnicode/s,
    )
  })

  test("sends the picture once WhatsApp connects, and then makes the next send wait", async () => {
    const page = await show(
      {},
      "owner",
      { success: false, error: "El número del cliente no tiene WhatsApp." },
      { success: true },
    )
    await activate(page, "Compartir")
    await waitForText(page, "Conecta WhatsApp en Configuraciones")
    // Set for whoever asks for the state later, and told to the page that is already open, which
    // must react without a reload.
    whatsapp = { status: "connected", phone: "573001234567", name: "El Laurel" }
    await screen.tell("whatsapp:status", whatsapp)
    for (const outcome of [
      "El número del cliente no tiene WhatsApp.",
      "Ticket en cola de envío por WhatsApp",
    ]) {
      await activate(page, "Envía el ticket con el mensaje")
      await waitForText(page, outcome)
    }
    // The second call is the one that succeeded. The customer's "310 555 0172" has lost its
    // spaces.
    const { number, imageBase64 } = sent("whatsapp:enqueue-ticket")[1]![0] as WhatsappTicket
    expect([number, widthOf(Buffer.from(imageBase64, "base64"))]).toEqual(["3105550172", 760])

    await page.keyboard.press("Escape")
    await page.waitForSelector(".share-choice", { hidden: true })
    await activate(page, "Compartir")
    await activate(page, "s antes de enviar otro ticket.")
    // Pressing the button during the wait has sent nothing: these are still the two calls from
    // above.
    expect(sent("whatsapp:enqueue-ticket")).toHaveLength(2)
  })
})

test("on paper the receipt is 72 mm wide and its columns keep their shares", async () => {
  const page = await show({})
  await page.emulateMediaType("print")
  // The page is shared, so the print styles must not stay on for a later test.
  onTestFinished(() => page.emulateMediaType())
  const [receipt, table, product] = await page.$$eval(
    ".ticket-receipt, .ticket-table, th.ticket-col-product",
    (parts) => parts.map((part) => part.getBoundingClientRect().width),
  )
  // CSS counts 96 pixels to the inch of 25.4 mm, so 72 mm are about 272 pixels. The three widths
  // come in document order, not in that of the selector. Both values may be off by less than 0.05.
  expect([(receipt! / 96) * 25.4, product! / table!]).toEqual([expect.closeTo(72, 1), expect.closeTo(0.5, 1)])
})
