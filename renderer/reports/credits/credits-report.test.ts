/*
 * Checks the credit report at two levels. The first tests call the plain functions for due dates,
 * overdue totals, collected share and export subtitle with a fixed day. The later ones open the
 * real screen with canned replies for the report and for the desktop channels, then drive it by
 * clicks and typing. Replies sit in a mutable record, so a test can change what the next read
 * returns while the screen stays open.
 */
import { expect, test } from "vitest"
import type { CreditsReportData, CreditsReportRow } from "../../../common/reports/credits-report.ts"
import { cashierAt } from "../../../tests/support/drivers/cashier.ts"
import { fill, textOf, waitForText } from "../../../tests/support/drivers/keyboard.ts"
import { openScreen, Refusal } from "../../../tests/support/drivers/screen.ts"
import { profileOf } from "../../../tests/support/fixtures/people.ts"
import { dueLabel, dueStatusOf, overdueTotals, recoveredRatio } from "./credit-standing.ts"
import { subtitleOf } from "./use-export-credits.ts"

const TODAY = "2025-03-10"

/**
 * A credit that owes its whole 1000 and has no due date, unless the values say otherwise. Its
 * creation time is 01:00 UTC on 1 April, which is 20:00 on 31 March in Bogota: a date taken from
 * the wrong clock shows up as the wrong day.
 */
const credit = (id: number, values: Partial<CreditsReportRow> = {}): CreditsReportRow => ({
  ...{ id, creditId: id, ticketNumber: `PED-${id}`, saleNumber: `VEN-${id}`, customerName: "Marta Gil" },
  ...{ createdBy: null, synced: true, createdAt: "2025-04-01T01:00:00.000Z", status: "PENDING" },
  ...{ totalAmount: 1000, paidAmount: 0, balance: 1000, dueDate: null },
  ...values,
})

/**
 * The summary is counted from the number of rows alone, as if each were pending with 1000 owed. It
 * does not follow amounts or statuses that a test overrides.
 */
const report = (credits: CreditsReportRow[]): CreditsReportData => ({
  credits,
  summary: {
    ...{
      total_credits_count: credits.length,
      pending_count: credits.length,
      partial_count: 0,
      paid_count: 0,
    },
    ...{ total_amount: 1000 * credits.length, total_paid: 0, total_balance: 1000 * credits.length },
  },
})

// The first two rows are past their date and yet show a dash, because a zero balance or a paid
// status settles a credit whatever its due date. The rest walk across the boundary around 10 March
// and cover singular and plural.
test.each([
  [{ balance: 0, dueDate: "2025-03-01" }, "—"],
  [{ status: "PAID", dueDate: "2025-03-01" }, "—"],
  [{ dueDate: null }, "Sin fecha"],
  [{ dueDate: "2025-03-09" }, "Vencida hace 1 día"],
  [{ dueDate: "2024-03-10" }, "Vencida hace 365 días"],
  [{ dueDate: "2025-03-10" }, "Vence hoy"],
  [{ dueDate: "2025-03-11" }, "Falta 1 día"],
  [{ dueDate: "2025-03-15" }, "Faltan 5 días"],
] as [Partial<CreditsReportRow>, string][])("%o: %s", (values, label) => {
  expect(dueLabel(dueStatusOf(credit(1, values), TODAY))).toBe(label)
})

test("what is overdue adds up to the cent, and more than everything is never collected", () => {
  // Only the first two count. The third is paid, the fourth is due today, which is not yet
  // overdue, and the fifth has no date.
  const credits = [
    credit(1, { dueDate: "2025-03-09", balance: 0.1 }),
    credit(2, { dueDate: "2025-03-01", balance: 0.2 }),
    credit(3, { dueDate: "2025-03-01", status: "PAID" }),
    credit(4, { dueDate: TODAY }),
    credit(5),
  ]
  // Plain addition of 0.1 and 0.2 gives 0.30000000000000004, so this holds only if the sum is
  // rounded to cents.
  expect(overdueTotals(credits, TODAY)).toEqual({ count: 2, balance: 0.3 })
  const { summary } = report([])
  // With a total of zero the share must be 0 and not the NaN of dividing zero by zero.
  expect(recoveredRatio(summary)).toBe(0)
  expect(recoveredRatio({ ...summary, total_amount: 100, total_paid: 150 })).toBe(1)
})

test("an export names a period only where its rows are of one", () => {
  // One date alone filters nothing, so the start date by itself must not appear as a period. The
  // search is quoted without its outer spaces, and one of spaces only is left out.
  const filters = { dateFrom: "2025-03-01", dateTo: "", search: "  Marta ", status: "OWED" } as const
  expect(subtitleOf(filters)).toBe('Estado: Pendientes · Búsqueda: "Marta"')
  expect(subtitleOf({ ...filters, dateTo: "2025-03-31", search: " " })).toBe(
    "Estado: Pendientes · Periodo 01/03/2025 → 31/03/2025",
  )
})

const REPORT = "GET /reports/credits"
/**
 * A function and not a ready rejection, so that each request gets its own and none is left
 * unhandled before the screen asks.
 */
const fails = () => Promise.reject(new Refusal(500, "La base de datos no responde."))

test("credits that could not be read are never shown as none", async () => {
  const boxes: string[] = []
  await using screen = await openScreen("/dashboard/reports/credits", {
    answers: { [REPORT]: fails },
    channels: {
      "ticket:get": () => ({ success: false, ticket: null, message: "Ticket no encontrado" }),
      "dialog:alert": (message, _, title) => void boxes.push(`${title}: ${message}`),
    },
  })
  const { page, answers } = screen
  await waitForText(page, "No se pudo cargar el reporte de cartera. La base de datos no responde.")
  // Besides the empty list and the zero count, no peso sign may appear: an amount would claim
  // knowledge that the failed read did not give.
  expect(await textOf(page)).not.toMatch(/No hay créditos|0 créditos|\$/)
  answers[REPORT] = report([credit(1)])
  await page.locator("button::-p-text(Reintentar)").click()
  // Opening the row after the retry shows that the list is live again. The ticket channel refuses,
  // so the click can be recognised by its alert.
  await page.locator("tbody tr ::-p-text(Marta Gil)").click()
  await expect.poll(() => boxes).toEqual(["Error: Ticket no encontrado"])
})

test("of a long report a page is drawn; what is selected stays so on the others, and goes with its row", async () => {
  // The ids run from 0 to 999, so page 1 holds 0 to 24. Every third credit has no due date; the
  // others fall on days 10 to 29 by the remainder of their id divided by 20.
  const credits = Array.from({ length: 1000 }, (_, id) =>
    credit(id, { dueDate: id % 3 === 0 ? null : `2025-03-${10 + (id % 20)}` }),
  )
  const keys: unknown[] = []
  const boxes: string[] = []
  await using screen = await openScreen("/dashboard/reports/credits", {
    answers: { [REPORT]: report(credits) },
    channels: {
      "dialog:confirm": () => true,
      "dialog:alert": (message, _, title) => void boxes.push(`${title}: ${message}`),
      "ticket:void": (id, _, key) => {
        // Records sale and operation key of each try, so that the repeat can be compared with the
        // first.
        keys.push(`${id} ${key}`)
        // The reply to the first try was lost on its way.
        if (keys.length === 1) throw new Error("Sin respuesta")
        return { success: false, code: "DUPLICATE_OPERATION", message: "Operación ya procesada" }
      },
    },
  })
  const { page, answers } = screen
  const { seesIn, sees } = cashierAt(page)
  const tick = (label: string) => page.locator(`[aria-label="${label}"]`).click()
  await seesIn(".pager > span", ["Mostrando 1–25 de 1000", "Página 1 de 40"])
  // On the shop's clock, whatever this machine's is.
  await seesIn("tbody tr:first-child td:nth-child(6)", ["31 mar 2025 8:00 pm"])

  // Those without a day stay last in both directions.
  const sortByDue = () => page.locator("th:nth-child(4) button").click()
  // Ascending, day 10 belongs to ids divisible by 20; id 0 has no date, so 20 leads. Descending,
  // day 29 starts with id 19. The third click takes the sort off, which puts VEN-1 back on page 1
  // for the steps below.
  await sortByDue()
  await seesIn("tbody tr:first-child td:nth-child(2)", ["CRD VEN-20"])
  await sortByDue()
  await seesIn("tbody tr:first-child td:nth-child(2)", ["CRD VEN-19"])
  await sortByDue()

  await tick("Seleccionar VEN-1")
  await sees("· 1 seleccionado")
  // One selected row is counted beside the heading, but the bar of bulk actions waits for a
  // second.
  expect(await page.$(".bulk")).toBeNull()
  await tick("Página siguiente")
  await tick("Seleccionar VEN-25")
  await tick("Página anterior")
  await seesIn(".bulk > span", ["2 seleccionados"])

  const voidBoth = () => page.locator(".bulk button::-p-text(Anular)").click()
  await voidBoth()
  // Reading empties the list of alerts, so the next expectation sees only what the second run
  // says. VEN-1 failed with the lost reply, and VEN-25 was answered as a duplicate, which counts
  // as voided.
  await expect
    .poll(() => boxes.splice(0))
    .toEqual(["Resultado de anulación: Se anuló 1 venta. 1 no se pudo anular:\n\n• VEN-1: Sin respuesta"])
  // The first run voided something and so cleared the selection; VEN-1 has to be ticked again.
  await tick("Seleccionar VEN-1")
  await tick("Seleccionar VEN-2")
  await voidBoth()
  await expect.poll(() => boxes).toEqual(["Anulación completada: Se anularon 2 ventas correctamente."])
  // The second try is the same operation, so that the server knows it again.
  expect(keys[2]).toBe(keys[0])

  await tick("Seleccionar VEN-3")
  // Leaves ids 0 to 2. The ticked VEN-3 is no longer among the rows, and its selection must go
  // with it.
  answers[REPORT] = report(credits.slice(0, 3))
  await fill(page, "Buscar por cliente o número de factura", "marta")
  await seesIn(".pager > span", ["Mostrando 1–3 de 3"])
  expect(await textOf(page)).not.toContain("seleccionado")
})

test("whoever reads page 2 stays there while the shop sells, and sees what its columns are", async () => {
  const credits = Array.from({ length: 60 }, (_, id) => credit(id))
  await using screen = await openScreen("/dashboard/reports/credits", {
    answers: { [REPORT]: report(credits) },
  })
  const { page, answers } = screen
  const { seesIn } = cashierAt(page)
  await page.locator('[aria-label="Página siguiente"]').click()
  await seesIn(".pager > span", ["Mostrando 26–50 de 60", "Página 2 de 3"])
  // Asks the browser which element is really on top at a point inside the last header, since a
  // header covered by something else would still be found in the document.
  const isInSight = await page.$eval("thead th:last-child", (head) => {
    const { x, y } = head.getBoundingClientRect()
    return head.contains(document.elementFromPoint(x + 20, y + 10))
  })
  expect(isInSight).toBe(true)

  // A newer credit arrives ahead of the others: the count grows to 61 and the reader stays on page
  // 2. Changing the status filter afterwards does lead back to page 1.
  answers[REPORT] = report([credit(100), ...credits])
  await page.locator("button::-p-text(Actualizar)").click()
  await seesIn(".pager > span", ["Mostrando 26–50 de 61", "Página 2 de 3"])
  await page.locator("button::-p-text(Todos)").click()
  await seesIn(".pager > span", ["Mostrando 1–25 de 61", "Página 1 de 3"])
})

test("only who takes money is offered to void", async () => {
  const { company_profile, user_profile } = profileOf("cajero")
  // May sell but lacks the permission to charge orders, so of the two bulk buttons only printing
  // is left.
  const seller = { ...user_profile, permissions: ["canAccessCreditsReport", "canAccessPOS"] }
  await using screen = await openScreen("/dashboard/reports/credits", {
    answers: {
      [REPORT]: report([credit(1), credit(2)]),
      "GET /auth/profile": { company_profile, user_profile: seller },
    },
  })
  await screen.page.locator('[aria-label="Seleccionar todos los de esta página"]').click()
  await cashierAt(screen.page).seesIn(".bulk button", ["Imprimir"])
})
