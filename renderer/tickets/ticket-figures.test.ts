/*
 * Checks the rules that decide what a ticket shows, owes and allows, mostly on plain functions fed
 * with fixtures. Each test changes only the fields its rule depends on. The PDF test goes
 * furthest: it renders a real document and reads the positions of its lines back.
 */
import { describe, expect, test } from "vitest"
import type { EmployeeRecord } from "../../common/access/staff.ts"
import type { TicketDocument, TicketView } from "../../common/sales/ticket-view.ts"
import {
  AS_ORDER,
  CREDIT_NOTE,
  ORIGINAL,
  onCredit,
  paymentView,
  ticketView,
} from "../../tests/support/fixtures/tickets.ts"
import { readPdf } from "../../tests/support/pdf-lines.ts"
import { displayOf, documentKey } from "./displayed-ticket.ts"
import { candidatesAmong } from "./info-panel/assignment.ts"
import { movementsOf } from "./info-panel/movements.ts"
import { receiptContent } from "./receipt/receipt-content.ts"
import { receiptPdf } from "./share/receipt-files.ts"
import { evaluateWhatsappShare } from "./share/whatsapp-share.ts"
import { formatDateTime, formatDay, formatHeaderMoment } from "./ticket-dates.ts"
import { hasPendingCredit, isAssignedViewer, isCreditOverdue } from "./ticket-standing.ts"

describe("the displayed document", () => {
  const live = ticketView({ documents: [ORIGINAL, CREDIT_NOTE] })
  // The ticket after its credit note: 50,000 - 21,500 = 28,500.
  const withNotes = { ...live, total: 28_500, profit: 6500, lines: [] }

  test("tells ticket 1 from note 1, and is never the ticket as sold before its notes are read", () => {
    const totalOf = (key: string | null) => displayOf(live, withNotes, key)?.ticket.total
    // The last key belongs to no document of this ticket. Like null, it falls back to the ticket
    // with its notes applied.
    const keys = [documentKey(ORIGINAL), documentKey(CREDIT_NOTE), null, "DEBIT_NOTE:9"]
    expect(keys.map(totalOf)).toEqual([50_000, 21_500, 28_500, 28_500])
    // With nothing selected and the notes unread there is no answer, rather than the original
    // total.
    expect(displayOf(live, undefined, null)).toBeUndefined()
  })

  test("a note keeps the ticket's customer and seller on its receipt, and has figures of its own", () => {
    // The notes reading is left undefined on purpose: a selected document can be displayed without
    // it.
    const { ticket, figures } = displayOf(live, undefined, documentKey(CREDIT_NOTE))!
    expect(ticket).toMatchObject({ customerName: "Rosalba Muñoz", createdBy: "Marcela Ríos" })
    expect(receiptContent({ ticket, companyInfo: null })).toMatchObject({
      title: "TICKET DE AJUSTE",
      number: "NC-0001",
    })
    // The margin is 4,500 / 21,500, or about 20.93 percent. The author in the figures is the
    // note's own, while the receipt above keeps the ticket's seller.
    expect(figures).toMatchObject({ profit: 4500, margin: expect.closeTo(20.93), createdBy: "Julián Peña" })
  })

  // A line without cost counts wholly as profit, so 21,500 gives a margin of 100. A total of zero
  // must give 0 and not the NaN of a division by zero.
  test.each<[Partial<TicketDocument>, number, number]>([
    [{ lines: [{ id: 1, name: "Café", quantity: 1, price: 21_500, total: 21_500 }] }, 21_500, 100],
    [{ total: 0, lines: [] }, 0, 0],
  ])("a note without cost or total: %j", (values, profit, margin) => {
    const note = { ...CREDIT_NOTE, ...values }
    const { figures } = displayOf(ticketView({ documents: [ORIGINAL, note] }), undefined, documentKey(note))!
    expect(figures).toMatchObject({ profit, margin })
  })
})

test("a receipt leaves out what a ticket lacks", () => {
  // Null and the empty string are both used for missing values, since both must read as missing.
  const ticket = ticketView({
    ticketType: "LOAN",
    customerAddress: null,
    customerPhone: "",
    customerDocNumber: null,
    createdBy: null,
    pointsEnabled: true,
    customerPoints: 0,
    salonName: "Terraza",
    tableName: "Mesa 4",
  })
  const receipt = receiptContent({ ticket, companyInfo: null })
  expect(receipt).toMatchObject({
    companyName: "Sin nombre de empresa",
    companyLines: [],
    number: "PED-0009",
    footer: null,
  })
  // The whole list is compared, so an extra fact fails too. Address and phone keep their line with
  // a dash, document number and seller lose theirs, and zero points still show because points are
  // enabled.
  expect(receipt.facts.map(({ label, value }) => label + value)).toEqual([
    "Fecha: 14/05/2026 6:12 p. m.",
    "Cliente: Rosalba Muñoz",
    "Dirección: -",
    "Teléfono: -",
    "Puntos acumulados: 0",
    "Mesa: Terraza · Mesa 4",
  ])
})

// By the layout's estimate the file-like name, 40 characters without a space, needs 212 points
// where the whole page offers 203. The last name's long word, 17 letters or 90.1 points, depends
// on how much the large figures leave.
test.each([
  ["a link in a note", "Café", `Pedido por ${"https://tienda.example/".padEnd(70, "x")}`, 21_500],
  ["a name like a file's", "Filtro_de_aceite_Mann_W719/30_Volkswagen", null, 21_500],
  ["a long word beside large figures", "PINTURA IMPERMEABILIZANTE", null, 12_345_678.9],
])("%s leaves the prices of a document on its page", async (_, name, note, price) => {
  const lines = [{ id: 1, name, note, quantity: 1, price, total: price }]
  const file = await receiptPdf({ ticket: ticketView({ lines, total: price }), companyInfo: null })
  const page = readPdf(Buffer.from(await file.arrayBuffer()))
  // The page margin is 12 points, so this allows the text's right edge less than one point beyond
  // it.
  expect(Math.max(...page.lines.map(({ right }) => right))).toBeLessThan(page.width - 11)
})

test("movements count what stayed: no change, no reversed payment, no note that moved no money", () => {
  const charge: TicketDocument = {
    ...CREDIT_NOTE,
    id: 2,
    documentType: "DEBIT_NOTE",
    noteType: "DEBIT",
    total: 0.1,
  }
  // The second payment is reversed and the last note has no correction source; neither may enter
  // the totals below.
  const ticket = {
    payments: [paymentView(), paymentView({ id: 2, isVoided: true })],
    documents: [ORIGINAL, CREDIT_NOTE, charge, { ...CREDIT_NOTE, id: 3, correctionSource: null }],
  }
  // What stayed is 50,000 - 21,500 + 0.1 = 28,500.1.
  expect(movementsOf({ ...ticket, isDeleted: false })).toMatchObject({
    count: 4,
    totalPayments: 50_000,
    totalRefunds: 21_500,
    totalCharges: 0.1,
    totalPaid: 28_500.1,
  })
  // Voided, it has given back the rest too.
  expect(movementsOf({ ...ticket, isDeleted: true })).toMatchObject({ totalRefunds: 50_000.1, totalPaid: 0 })
})

// The reversed payment is pending through isPending and its balance of 100, without an open
// credit. The order shows that its type keeps it out.
test.each<[string, Partial<TicketView>, boolean]>([
  ["a paid sale", {}, false],
  ["an open credit", onCredit(), true],
  ["a sale whose payment was reversed", { isPending: true, balanceDue: 100 }, true],
  ["an order", AS_ORDER, false],
])("whether an instalment can be paid on %s", (_, values, pending) => {
  expect(hasPendingCredit(ticketView(values))).toBe(pending)
})

test("only somebody else's order makes its assignee a mere viewer", () => {
  // User 1 made the order and user 7 is to prepare it.
  const order = ticketView({ ...AS_ORDER, createdById: 1, assignedToUserId: 7 })
  expect([7, 1, undefined].map((userId) => isAssignedViewer(order, userId))).toEqual([true, false, false])
  expect(isAssignedViewer({ ...order, createdById: 7 }, 7)).toBe(false)
  // Without a known user nobody is a viewer, even where the ticket has no assignee to compare
  // with.
  expect(isAssignedViewer(ticketView(), undefined)).toBe(false)
})

test("dates are Bogota's, and a credit is overdue from the day after", () => {
  // Bogotá is five hours behind UTC, so 04:05 on the 3rd is still 11:05 at night on the 2nd.
  expect(formatHeaderMoment("2026-09-03T04:05:00Z")).toBe("Mié 2 Sep 2026 · 11:05 Pm")
  // Exactly midnight in Bogotá: the day has already turned, and the hour reads 12 and not 0.
  expect(formatDateTime("2026-01-01T05:00:00Z")).toBe("01/01/2026 12:00 a. m.")
  expect(formatDay("2026-05-30")).toBe("30 may 2026")
  expect(["2026-05-30", "2026-05-31"].map((today) => isCreditOverdue("2026-05-30", today))).toEqual([
    false,
    true,
  ])
})

// The first three cases are all disconnected, yet only the third says so: a missing customer and a
// nine-digit phone are reported before it.
test.each([
  [{ customerId: null, phone: null, connected: false }, { reason: "no-customer" }],
  [{ customerId: 4, phone: "+(31) 555-0172", connected: false }, { reason: "no-phone" }],
  [{ customerId: 4, phone: "310 555 0172", connected: false }, { reason: "not-connected" }],
  [
    { customerId: 4, phone: "+57 310 555 0172", connected: true },
    { canShare: true, phone: "573105550172" },
  ],
])("WhatsApp's first obstacle decides: %j", (given, verdict) => {
  expect(evaluateWhatsappShare(given)).toMatchObject(verdict)
})

test("an order goes only to somebody else who can sign in", () => {
  // Users 2 and 3 may be offered. The others each fail for one reason: excluded by id, no user,
  // login disabled, archived.
  const employees = [
    { user_id: 1 },
    { user_id: 2, name: "Camilo Soto" },
    { user_id: 3 },
    { user_id: null },
    { user_id: 5, login_enabled: false },
    { user_id: 6, is_archived: true },
  ].map(
    (values) =>
      ({ name: "Diana Mora", login_enabled: true, is_archived: false, ...values }) as EmployeeRecord,
  )
  const offered = (search: string) =>
    candidatesAmong(employees, [1, null], search).map(({ userId }) => userId)
  // The search ignores case and the spaces around it.
  expect([offered(""), offered(" SOT ")]).toEqual([[2, 3], [2]])
})
