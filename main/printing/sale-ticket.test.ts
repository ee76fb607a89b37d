/*
 * Prints tickets through the `ticket:print` channel and compares the paper, or in places the raw
 * bytes, with what a customer should get. `tillWith` sets up a client till with its own server and
 * printer, and its `paper` and `job` helpers print ticket 1 and hand back the result. Machine
 * settings are shared, so the latest `tillWith` decides which server and printer are in use. The
 * later tests cover consolidated totals, changes that haven't reached the server yet, and the
 * message for each kind of failure.
 */
import { randomUUID } from "node:crypto"
import { setTimeout } from "node:timers/promises"
import { beforeAll, describe, expect, test } from "vitest"
import type { OutboxKind } from "../../common/sales/outbox.ts"
import type { TicketView } from "../../common/sales/ticket-view.ts"
import { useFreshDataFolder } from "../../tests/support/data-folder.ts"
import { ask } from "../../tests/support/drivers/bridge.ts"
import { profileOf } from "../../tests/support/fixtures/people.ts"
import {
  AS_ORDER,
  CREDIT_NOTE,
  ORIGINAL,
  onCredit,
  ticketView,
} from "../../tests/support/fixtures/tickets.ts"
import { type LanAnswer, startLanServer } from "../../tests/support/stand-ins/lan-server.ts"
import { paperOf, startPrinter } from "../../tests/support/stand-ins/printer.ts"
import { submitSaleMutation } from "../sales/outbox/outbox.ts"
import type { SaleMutation } from "../sales/outbox/outbox-store.ts"
import { setAppMode, setServerUrl } from "../service-access/machine/machine-settings.ts"
import { setThermalPrinterConfig } from "./printer-settings.ts"
import { registerTicketPrintChannels } from "./ticket-print.channels.ts"

useFreshDataFolder()
beforeAll(registerTicketPrintChannels)

/**
 * The status and body of a successful reply, in the shape the till expects from its server.
 */
const ok = (payload: unknown): LanAnswer => [200, { success: true, payload }]

/** A till with a printer, whose server knows one ticket and the given paths. */
async function tillWith(ticket: Partial<TicketView> = {}, paths: Record<string, LanAnswer> = {}) {
  // The given paths come last, so a test can replace a default, for example to make the company
  // fail with a 500.
  const answers: Record<string, LanAnswer> = {
    "GET /sales/1": ok(ticketView(ticket)),
    "GET /companies": ok(profileOf("owner").company_profile.primary),
    ...paths,
  }
  // A path that isn't listed answers 404. This is how the tests ask for a ticket that doesn't
  // exist.
  const server = await startLanServer(
    ({ what }) => answers[what] ?? [404, { success: false, error: "Ticket no encontrado" }],
  )
  const printer = await startPrinter()
  setAppMode("client")
  setServerUrl(server.url)
  setThermalPrinterConfig(printer.config)
  // Fails at once if the print is refused. A test that expects a refusal therefore calls `ask`
  // itself.
  const job = async ({
    consolidated = false,
    notes = false,
    upTo = undefined as number | undefined,
  } = {}) => {
    expect(await ask("ticket:print", 1, consolidated, notes, upTo)).toEqual({ success: true })
    return printer.nextJob()
  }
  const paper = async (options?: Parameters<typeof job>[0]) => paperOf(await job(options))
  return { server, printer, job, paper }
}

test("a sale prints whole, in Bogota's time", async () => {
  const till = await tillWith({ notes: "Timbrar dos veces", pointsEnabled: true, customerPoints: 0 })
  // Rows in the normal font are 48 characters wide and the item rows 64, because those print in
  // the small font. Zero points still get their line, since 0 is a balance and not a missing
  // value.
  expect(await till.paper({ notes: true })).toEqual([
    "Mercado El Laurel",
    "Calle 12 # 4-30, Pasto",
    "Tel: 3001234567",
    "hola@ellaurel.example",
    "NIT: 900123456-7",
    "================================================",
    "TICKET DE VENTA                         VEN-0007",
    "Fecha: 14/05/2026 18:12",
    "Cliente: Rosalba Muñoz",
    "Documento: 31482906",
    "Direccion: Cra. 9 # 14-52",
    "Telefono: 310 555 0172",
    "Puntos acumulados: 0",
    "Vendedor: Marcela Ríos",
    "------------------------------------------------",
    "Producto              Cant     V.Unit    V.Total",
    "================================================",
    "Café molido 500 g                    2     $ 21.500     $ 43.000",
    "Panela redonda                     2,5      $ 2.800      $ 7.000",
    "  * En mitades",
    "----------------------------------------------------------------",
    "TOTAL:                                  $ 50.000",
    "",
    "Nota: Timbrar dos veces",
    "",
    "Gracias por su compra",
  ])
  // Without the option, both the remark under an item and the note of the ticket stay off the
  // paper.
  expect((await till.paper()).join()).not.toMatch(/En mitades|Nota/)
})

test("the printer gets code page 850, the small font for the items, and a cut", async () => {
  // Latin-1 turns each byte into one character, so the job can be compared as text. `ESC t 2`
  // picks the code page, in which ñ is `a4` and é is `82`. `ESC a 1` centres, `ESC E` switches
  // bold, and `ESC M 1` and `ESC M 0` enter and leave the small font around the items. The last
  // five bytes are the cut, `GS V 0`, and the reset, `ESC @`.
  const bytes = (await (await tillWith()).job()).toString("latin1")
  expect(bytes).toContain("\x1bt\x02\x1ba\x01\x1bE\x01Mercado El Laurel\n\x1bE\x00")
  expect(bytes).toContain("Rosalba Mu\xa4oz\n")
  expect(bytes).toContain("=\n\x1bM\x01Caf\x82 molido")
  expect(bytes).toContain("-\n\x1bM\x00\x1bE\x01TOTAL: ")
  expect(bytes.slice(-5)).toBe("\x1dV\x00\x1b@")
})

// `ESC p` is the command that pulses the drawer. The search covers the whole job, so the pair may
// not turn up anywhere in it.
test("a name can't open the cash drawer", async () => {
  const till = await tillWith({ customerName: "Ana\x1bp\x00\x19\xfa" })
  expect((await till.job()).includes("\x1bp")).toBe(false)
})

test("an order without a customer leaves out what it lacks, and a loan the thanks", async () => {
  // Blank text counts as missing. Address and telephone then show a dash, while document and
  // seller lose their line. The 12 points don't print either, because the ticket doesn't have
  // points enabled.
  const bare = { customerAddress: null, customerPhone: " ", customerDocNumber: "  ", createdBy: null }
  const order = await (await tillWith({ ...AS_ORDER, ...bare, customerPoints: 12 })).paper()
  // The company header and its rule take the first six rows, so the ticket's own heading starts at
  // index 6.
  expect(order.slice(6, 12)).toEqual([
    "PEDIDO                                  PED-0009",
    "Fecha: 14/05/2026 18:12",
    "Cliente: Rosalba Muñoz",
    "Direccion: -",
    "Telefono: -",
    "-".repeat(48),
  ])
  const loan = await (await tillWith({ ticketType: "LOAN" })).paper()
  expect([loan[6], loan.at(-1)]).toEqual([
    expect.stringMatching(/^PRÉSTAMO A TERCERO +PED-0009$/),
    expect.stringMatching(/^TOTAL:/),
  ])
})

test("neither a long name nor a large figure is cut or folded", async () => {
  const line = (name: string, price: number) => ({ id: 1, name, quantity: 1, price, total: price })
  // Names of 30 and 31 characters stand on either side of the limit: the first shares a row with
  // its figures, the second gets a row to itself with the figures below. The last price takes 15
  // characters, more than its usual column of 13, and gets them from the empty space after the
  // name.
  const lines = [line("a".repeat(30), 500), line("b".repeat(31), 500), line("Tractor", 250_000_000.5)]
  expect((await (await tillWith({ lines })).paper()).slice(16, 20)).toEqual([
    "aaaaaaaaaaaaaaaaaaaaaaaaaaaaaa       1        $ 500        $ 500",
    "bbbbbbbbbbbbbbbbbbbbbbbbbbbbbbb",
    "                                     1        $ 500        $ 500",
    "Tractor                        1 $ 250.000.000,5 $ 250.000.000,5",
  ])
})

describe("a consolidated print", () => {
  const adjusted = { documents: [ORIGINAL, CREDIT_NOTE] }
  // The total differs from the 50.000 of the sale, so the paper shows which of the reads it came
  // from.
  const consolidatedAt = (total: number) =>
    ok({ total, lines: [{ name: "Panela", quantity: 1, price: total, total, note: "En mitades" }] })
  const totalOf = (paper: string[]) =>
    paper
      .find((line) => line.startsWith("TOTAL:"))
      ?.slice(6)
      .trim()

  test("applies all notes, or those up to one", async () => {
    const till = await tillWith(adjusted, {
      "GET /sales/1/consolidated": consolidatedAt(900),
      "GET /sales/1/consolidated-upto/5": consolidatedAt(700),
    })
    const paper = await till.paper({ consolidated: true, notes: true })
    expect([totalOf(paper), paper.includes("  * En mitades")]).toEqual(["$ 900", true])
    // The note id becomes part of the path, so this total can only come from the
    // `consolidated-upto/5` answer.
    expect(totalOf(await till.paper({ consolidated: true, upTo: 5 }))).toBe("$ 700")
    expect(totalOf(await till.paper())).toBe("$ 50.000")
  })

  test("is the ticket as sold when it has no notes, and nothing when they can't be read", async () => {
    // The server would offer 900 here, but a ticket without notes has nothing to apply and keeps
    // its 50.000.
    const plain = await tillWith({}, { "GET /sales/1/consolidated": consolidatedAt(900) })
    expect(totalOf(await plain.paper({ consolidated: true }))).toBe("$ 50.000")

    // The server's own words must reach the user, in place of a receipt with the old total.
    const broken: LanAnswer = [500, { success: false, error: "Base de datos caída" }]
    await tillWith(adjusted, { "GET /sales/1/consolidated": broken })
    expect(await ask("ticket:print", 1, true, false)).toEqual({
      success: false,
      message: "Base de datos caída",
    })
  })

  test("names the price at which its quantity makes the line", async () => {
    const line = (quantity: number, price: number, total: number) => ({
      id: 1,
      name: "Café",
      quantity,
      price,
      total,
    })
    // Three at two prices; 2.000 pesos of ham, whose weight has four decimals; nothing.
    const lines = [line(3, 21_500, 67_000), line(0.1087, 18_400, 2000), line(0, 500, 0)]
    expect((await (await tillWith({ lines })).paper()).slice(16, 19).map((row) => row.slice(30))).toEqual([
      "       3  $ 22.333,33     $ 67.000",
      "  0,1087     $ 18.400      $ 2.000",
      "       0        $ 500          $ 0",
    ])
  })
})

test("the cloud service decides which kinds of ticket leave room for remarks and a signature", async () => {
  const settings = {
    "GET /app-settings/ticket-print": ok({
      observations_enabled: true,
      signature_enabled: true,
      signature_ticket_types: ["CREDIT"],
    }),
  }
  const rule = "_".repeat(44)
  const remarks = ["", "", "Observaciones: ".padEnd(44, "_"), "", rule, "", rule]
  // Index 19 is the TOTAL row of a ticket with two items, so the slice starts right below it and
  // leaves out the closing rows.
  const afterTotal = async (ticket: Partial<TicketView>) =>
    (await (await tillWith(ticket, settings)).paper()).slice(20, -3)
  expect(await afterTotal({})).toEqual(remarks)
  // Remarks are enabled without regard to type, but the signature is listed for CREDIT alone. The
  // plain sale above therefore gets no line to sign.
  expect(await afterTotal(onCredit())).toEqual([...remarks, "", "", "", "_".repeat(30), "Firma"])
})

test.each<[string, OutboxKind, SaleMutation["request"], object, RegExp]>([
  [
    "edit",
    "ticket:edit",
    { method: "PUT", path: "/sales/1" },
    { items: [] },
    /^Hay cambios de esta venta pendientes de sincronizar/,
  ],
  [
    "payment",
    "payment:process",
    { method: "POST", path: "/payments" },
    { invoice_id: 1 },
    /^El cobro de esta venta está pendiente de sincronizar/,
  ],
])("a ticket prints as it is after its %s, or not at all", async (_, kind, request, change, reason) => {
  const till = await tillWith()
  // Kept before `answer` is replaced, because the replacement passes the other requests on to it.
  const { answer } = till.server
  const arrived = Promise.withResolvers<void>()
  const reply = Promise.withResolvers<LanAnswer>()
  // Holds back the reply to the change until the test releases it, and reports when the request
  // has arrived. This keeps the change in flight for as long as the test needs.
  till.server.answer = (heard) => {
    if (heard.what !== `${request.method} ${request.path}`) return answer(heard)
    arrived.resolve()
    return reply.promise
  }
  // A new operation id each time makes the second call a change of its own and not a repeat of the
  // first.
  const send = () => submitSaleMutation(kind, request, { ...change, client_operation_id: randomUUID() })
  const reads = () => till.server.heard.filter(({ what }) => what === "GET /sales/1").length

  // F12 comes while the change is on its way.
  const sent = send()
  await arrived.promise
  // Not awaited yet: the print has to wait for the change, and the change for the reply that is
  // released below.
  const paper = till.paper()
  // Gives the print time to read the ticket too early, if it were going to. Zero reads shows that
  // it is waiting.
  await setTimeout(50)
  expect(reads()).toBe(0)
  reply.resolve(ok({}))
  expect(await sent).toMatchObject({ success: true, queued: false })
  expect(await paper).toContain("TICKET DE VENTA                         VEN-0007")

  // Reads still work, but the change gets a 503 and is queued. The print must now refuse although
  // the server could supply the ticket, as that copy would lack the change.
  till.server.answer = (heard) => (heard.what.startsWith("GET") ? answer(heard) : [503])
  expect(await send()).toMatchObject({ queued: true })
  expect(await ask("ticket:print", 1, true, false)).toEqual({
    success: false,
    message: expect.stringMatching(reason),
  })
  // Still the one read from the first print: the refusal came before the ticket was fetched.
  expect(reads()).toBe(1)
})

test("every failure comes back in words", async () => {
  // Gives the message of a refusal, or false if the print went through, which matches none of the
  // texts below.
  const failure = async (id: unknown = 1) => {
    const reply = await ask("ticket:print", id as number, false, false)
    return !reply.success && reply.message
  }
  const till = await tillWith()
  expect(await failure(2)).toBe("Ticket no encontrado")
  // An id that isn't a number is turned down before it can become part of a path, so the server
  // hears nothing of it.
  expect(await failure("1/../../employees")).toBe("Ticket no encontrado")
  expect(till.server.heard.map(({ what }) => what).join()).not.toContain("employees")
  await till.printer.switchOff()
  expect(await failure()).toMatch(/^Error al imprimir el ticket: La impresora [\d.:]+ no responde\. Revisa/)

  // The printer is still switched off, yet the server is what gets named: the data are gathered
  // before the printer is contacted.
  setServerUrl("http://127.0.0.1:1")
  expect(await failure()).toBe("Servidor no disponible. Verifica la conexión.")

  await tillWith({}, { "GET /companies": [500, { success: false, error: "Base de datos caída" }] })
  expect(await failure()).toBe("Base de datos caída")
  // The company still fails here, but a missing printer is reported before any data are read.
  setThermalPrinterConfig(null)
  expect(await failure()).toMatch(/^Configurá la impresora térmica en Configuración > Impresora/)
})
