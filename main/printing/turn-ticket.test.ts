import { beforeAll, expect, test, vi } from "vitest"
import { useFreshDataFolder } from "../../tests/support/data-folder.ts"
import { ask } from "../../tests/support/drivers/bridge.ts"
import { profileOf } from "../../tests/support/fixtures/people.ts"
import { AS_ORDER, ticketView } from "../../tests/support/fixtures/tickets.ts"
import { type LanAnswer, startLanServer } from "../../tests/support/stand-ins/lan-server.ts"
import { paperOf, startPrinter } from "../../tests/support/stand-ins/printer.ts"
import { setAppMode, setServerUrl } from "../service-access/machine/machine-settings.ts"
import { setThermalPrinterConfig } from "./printer-settings.ts"
import { registerTicketPrintChannels } from "./ticket-print.channels.ts"

useFreshDataFolder()
beforeAll(registerTicketPrintChannels)

const ok = (payload: unknown): LanAnswer => [200, { success: true, payload }]

/** A restaurant's till, whose cloud service answers this for order 1. */
async function tillWith(
  order: LanAnswer,
  company: LanAnswer = ok(profileOf("owner").company_profile.primary),
) {
  // One server plays both roles: whatever isn't the request for the companies gets the order's
  // answer, a wrong path included.
  const cloud = await startLanServer(({ what }) => (what === "GET /companies" ? company : order))
  vi.stubEnv("TENDALIX_CLOUD_API_URL", cloud.url)
  setAppMode("cloud")
  const printer = await startPrinter()
  setThermalPrinterConfig(printer.config)
  return { cloud, printer }
}

/**
 * The blanks around the table's name are there to be trimmed: the paper must read "Mesa: Mesa 4".
 */
const ORDER = { ...AS_ORDER, turnNumber: 27, tableName: " Mesa 4 " }

test("an order's turn prints large, with its table and customer", async () => {
  const { printer } = await tillWith(ok(ticketView(ORDER)))
  expect(await ask("turn:print", 1)).toEqual({ success: true })
  const job = await printer.nextJob()
  expect(paperOf(job)).toEqual([
    "Mercado El Laurel",
    "=".repeat(48),
    "TURNO",
    "",
    "27",
    "",
    "=".repeat(48),
    "Pedido: PED-0009",
    "Mesa: Mesa 4",
    "Cliente: Rosalba Muñoz",
    "Fecha: 14/05/2026 18:12",
  ])
  // The lines compared above carry neither size nor weight, so the large, bold number can be
  // proved from the raw bytes alone.
  expect(job.toString("latin1")).toContain("\x1d!\x44\x1bE\x0127\n")

  // Another brand takes other commands for the same look, while the digits stay 27.
  setThermalPrinterConfig({ ...printer.config, brand: "star" })
  expect(await ask("turn:print", 1)).toEqual({ success: true })
  expect((await printer.nextJob()).toString("latin1")).toContain("\x1bi\x04\x04\x1bE27\n")
})

test("turn 0 is a turn, and what is blank takes no line", async () => {
  // The turn comes as the text "0": it must pass the check for null and become the number 0, which
  // a test for truthiness would have dropped.
  const { printer } = await tillWith(
    ok({ ...ticketView(ORDER), turnNumber: "0", tableName: " ", customerName: " " }),
  )
  await ask("turn:print", 1)
  const paper = paperOf(await printer.nextJob())
  // Index 4 is the turn itself. Seven lines end with the second rule, so slice(7) holds what
  // follows it, with no table or customer between order and date.
  expect([paper[4], ...paper.slice(7)]).toEqual(["0", "Pedido: PED-0009", "Fecha: 14/05/2026 18:12"])
})

test("an order without a turn is done; one that can't be read is a failure", async () => {
  const refused = (status: number, error: string): LanAnswer => [status, { success: false, error }]
  const replyTo = async (...answers: Parameters<typeof tillWith>) => {
    // The printer is off before the request, so a success below also shows that no print was
    // tried.
    const { printer } = await tillWith(...answers)
    // Whatever is sent to it would be a failure.
    await printer.switchOff()
    return ask("turn:print", 1)
  }
  const failure = (message: string) => ({ success: false, message })
  expect(await replyTo(ok(ticketView(AS_ORDER)))).toEqual({ success: true })
  expect(await replyTo(refused(404, "Ticket no encontrado"))).toEqual({ success: true })
  expect(await replyTo(refused(500, "Servicio caído"))).toEqual(failure("Servicio caído"))
  // A 404 without the service's own envelope says nothing about the ticket, so it must not pass
  // for an order without a turn.
  expect(await replyTo([404, "<html>"])).toEqual(failure("Servidor no disponible. Verifica la conexión."))
  expect(await replyTo(ok(ticketView(ORDER)), refused(404, "Sin empresa"))).toEqual(failure("Sin empresa"))
  expect(await replyTo(ok(ticketView(ORDER)))).toEqual(
    failure(expect.stringContaining("Error al imprimir el ticket de turno: La impresora")),
  )
  setThermalPrinterConfig(null)
  expect(await ask("turn:print", 1)).toEqual(failure("Impresora no configurada"))
})

test("without the cloud there are no turns, and nothing is asked", async () => {
  const { cloud } = await tillWith(ok(ticketView(ORDER)))
  setAppMode("client")
  // The client is pointed at the same server, so a request sent in this mode would show up in what
  // it heard.
  setServerUrl(cloud.url)
  expect(await ask("turn:print", 1)).toEqual({ success: true })
  expect(cloud.heard).toEqual([])
})
