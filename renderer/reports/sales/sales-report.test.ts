/*
 * Drives the reports screen in a real browser page against canned answers, to check what a user
 * sees when readings fail, come late or are large. The answers can be replaced while the screen is
 * open, which is how a test moves from failure to success and back, so the order of the steps
 * matters. Waits are tied to texts on the page or to requests counted, and a check that something
 * is absent comes after a wait for what should be there.
 */
import { expect, test } from "vitest"
import { BUSINESS_TZ, businessToday } from "../../../common/business-day.ts"
import { formatInBogota } from "../../../common/formats/date-time.ts"
import type { SalesReport, SalesReportRow } from "../../../common/reports/sales-report.ts"
import { cashierAt } from "../../../tests/support/drivers/cashier.ts"
import {
  dialogCloses,
  focusedName,
  tabTo,
  textOf,
  waitForText,
} from "../../../tests/support/drivers/keyboard.ts"
import { openScreen, Refusal } from "../../../tests/support/drivers/screen.ts"

/** At eight in the evening of the shop, where it is the next day in UTC. */
const eveningIn = (days: number) =>
  Temporal.PlainDate.from(businessToday())
    .add({ days })
    .toZonedDateTime({ timeZone: BUSINESS_TZ, plainTime: "20:00" })
    .toInstant()
    .toString()

/**
 * Ids start at 0, and the summary agrees with the tickets: 3 tickets make a revenue of 3000, a
 * cost of 2700 and a profit of 300.
 */
const report = (count: number): SalesReport => ({
  tickets: Array.from(
    { length: count },
    (_, id) =>
      ({
        ...{ id, rowType: "INVOICE", ticketType: "SALE", ticketNumber: `PED-${id}`, saleNumber: `VEN-${id}` },
        ...{ consolidatedTotal: 1000, profit: 100, margin: 10, customerName: "Marta Gil", notesCount: 0 },
        ...{ createdAt: eveningIn(0), paymentType: "CASH" },
      }) as SalesReportRow,
  ),
  summary: {
    ...{ total_sales_count: count, total_orders_count: 0, total_voided_count: 0, total_notes_count: 0 },
    ...{ total_partial_void_count: 0, total_debit_note_count: 0, include_orders_in_reports: false },
    ...{
      total_revenue: 1000 * count,
      total_cost: 900 * count,
      total_profit: 100 * count,
      average_margin: 10,
    },
  },
})

/**
 * A function, so that each request gets a rejection of its own at the moment it asks.
 */
const fails = () => Promise.reject(new Refusal(500, "La base de datos no responde."))
const REPORT = "GET /pos-reports/sales"
const MONTHS = "GET /pos-reports/sales/months"

test("what could not be read is never shown as no sales, and can be asked for again", async () => {
  // Collects the alerts as "title: message", so that the test can read them without a native
  // window opening.
  const boxes: string[] = []
  await using screen = await openScreen("/dashboard/reports", {
    answers: { [REPORT]: fails, [MONTHS]: fails, "GET /categories": fails },
    channels: {
      "ticket:get": () => ({ success: false, ticket: null, message: "Ticket no encontrado" }),
      "dialog:alert": (message, _, title) => void boxes.push(`${title}: ${message}`),
    },
  })
  const { page, answers } = screen
  const { seesIn, press } = cashierAt(page)
  const retry = () => page.locator("button::-p-text(Reintentar)").click()

  await waitForText(page, "No se pudo cargar el reporte de ventas. La base de datos no responde.")
  // The error is on screen by now. Even an amount of zero would be wrong here, so no currency sign
  // may appear at all.
  expect(await textOf(page)).not.toMatch(/No hay ventas|registros|\$/)
  // The answer is swapped before the retry, so the same button now leads to the report.
  answers[REPORT] = report(1)
  await retry()
  await seesIn(".summary .lead dd", [expect.stringMatching(/^\$ 1\.000 /)])

  // A later failure leaves the figures that are there.
  answers[REPORT] = fails
  await page.locator("button::-p-text(Actualizar)").click()
  await waitForText(page, "No se pudo cargar el reporte de ventas.")
  // The number and the total of the ticket are still in the table, although the latest reading
  // failed.
  await seesIn("tbody .font-semibold", ["VEN VEN-0", "$ 1.000"])

  // The ticket cannot be read, which must end in an alert and not in an empty ticket.
  await page.locator("tbody tr").click()
  await expect.poll(() => boxes).toEqual(["Error: Ticket no encontrado"])

  await page.locator("button::-p-text(Filtros)").click()
  await waitForText(page, "No se pudieron cargar las categorías.")
  // The chips obey the same rule as the report: a list that was not read must not pass for an
  // empty one.
  expect(await textOf(page)).not.toContain("No hay categorías")
  await press("Escape")
  await dialogCloses(page)

  // The dialog for statements reads the months on its own, so it fails and recovers apart from the
  // report behind it.
  await page.locator("button::-p-text(Descargar extracto)").click()
  await waitForText(page, "No se pudo cargar la lista de meses.")
  expect(await textOf(page)).not.toContain("Todavía no hay ventas")
  answers[MONTHS] = {
    months: [
      { month: "2025-02", salesCount: 1 },
      { month: "2025-03", salesCount: 1 },
    ],
  }
  await page.locator(".dialog button::-p-text(Reintentar)").click()
  // The retry button that had the focus is gone, so the focus must land on the download. Its label
  // names no number, as one month is chosen at first.
  await expect.poll(() => focusedName(page)).toBe("Descargar PDF")

  // The second month fails: nothing is saved, and what was chosen stays.
  await page.locator("button::-p-text(Seleccionar todos)").click()
  // The first request takes the one report out of the list; the second finds it empty and is
  // refused.
  const replies = [report(1)]
  answers[REPORT] = () => replies.pop() ?? fails()
  await page.locator("button::-p-text(Descargar 2 meses)").click()
  // The reason is given inside the dialog, which stays open.
  await seesIn(".dialog .notice.bad", ["La base de datos no responde."])
  await seesIn(".dialog [aria-pressed=true]", ["Febrero 2025 1", "Marzo 2025 1"])
  // With both months answered, the same button finishes the download and the dialog closes.
  answers[REPORT] = report(1)
  await page.locator("button::-p-text(Descargar 2 meses)").click()
  await dialogCloses(page)
})

test("a search asks once the typing rests; a page of a long report draws 25 tickets", async () => {
  const sales = report(1000)
  // Laid over a copy of ticket 0, so the note keeps the id 0 as well and differs in its type, its
  // number and its day.
  const laterNote = {
    rowType: "NOTE",
    noteNumber: "NC-1",
    parentInvoiceId: 0,
    createdAt: eveningIn(1),
  } as const
  // Placed right after its ticket: 1001 rows, of which 1000 are tickets.
  sales.tickets.splice(1, 0, { ...sales.tickets[0]!, ...laterNote })
  await using screen = await openScreen("/dashboard/reports", {
    as: "vendedor",
    answers: { [REPORT]: sales },
  })
  const { page, asked } = screen
  const { seesIn } = cashierAt(page)
  const reads = () => asked.filter(({ what }) => what === REPORT).length
  // 1000 tickets at 25 a page make 40 pages; with the note counted as a row of its own there would
  // be 41.
  await seesIn(".pager > span", ["Mostrando 1–25 de 1000", "Página 1 de 40"])
  // The note counts with its ticket.
  expect(await page.$$("tbody tr")).toHaveLength(26)
  // On the shop's clock, whatever this machine's is; and no profit for a seller.
  await seesIn("tbody tr:first-child td", [
    "VEN VEN-0",
    "Marta Gil Registró —",
    "Contado",
    "Cobrada",
    "8:00 pm",
    "$ 1.000",
  ])
  // Of a note that was made on another day, the time alone would mislead.
  await seesIn("tbody tr:nth-child(2) td:nth-child(5)", [`${formatInBogota(eveningIn(1), "D MMM")} 8:00 pm`])
  // The list is matched whole, so a cell for profit or margin would fail it.
  await seesIn(".summary dt", ["Ingresos del periodo", "Ventas registradas", "Pedidos pendientes"])
  expect(await textOf(page)).not.toContain("Descargar extracto")

  // Opening the screen has already asked for the report, so the search is measured from here.
  const before = reads()
  await tabTo(page, "Buscar por cliente o número de factura")
  // In one go: on a busy machine the keys of a keyboard come too far apart.
  await page.evaluate(() => {
    // Five separate insertions, each an input event for the page, yet they must lead to one
    // request.
    for (const letter of "marta") document.execCommand("insertText", false, letter)
  })
  await expect.poll(reads).toBe(before + 1)
  // The poll above would pass as soon as the first request is out; the quiet time gives a second
  // one the chance to show up before the count is checked again.
  await page.waitForNetworkIdle({ idleTime: 400 })
  expect(reads()).toBe(before + 1)

  // While other days are read, the head says nothing of those that are still on screen.
  const subtitle = () => page.$eval("h1 + p", (text) => text.textContent)
  expect(await subtitle()).toMatch(/ · 1\.000 ventas$/)
  // A promise that the test settles itself holds the reading open for as long as the subtitle is
  // being looked at.
  const { promise, resolve } = Promise.withResolvers<SalesReport>()
  screen.answers[REPORT] = () => promise
  await page.click("text/Ayer")
  // The text now ends with the year: the new days are named, and the count of 1000 that belonged
  // to the old ones is gone.
  await expect.poll(subtitle).toMatch(/ de \d{4}$/)
  // Only now does the reply arrive, and the count returns, in the singular for one sale.
  resolve(report(1))
  await expect.poll(subtitle).toMatch(/ · 1 venta$/)
})
