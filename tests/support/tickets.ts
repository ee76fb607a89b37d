import type { TicketDocument, TicketPaymentView, TicketView } from "../../common/sales/ticket-view.ts"

// Tickets as a server tells of them, for tests that have no database or need what only the cloud service says.

/** 6:12 in the evening in Bogota. */
const SOLD_AT = "2026-05-14T23:12:00.000Z"

const LINES = [
  { id: 1, name: "Café molido 500 g", quantity: 2, price: 21_500, total: 43_000, cost: 17_000, note: null },
  { id: 2, name: "Panela redonda", quantity: 2.5, price: 2800, total: 7000, cost: 2000, note: "En mitades" },
]

export const paymentView = (values: Partial<TicketPaymentView> = {}): TicketPaymentView => ({
  id: 1,
  paymentMethod: "CASH",
  amountDue: 50_000,
  amountPaid: 60_000,
  changeAmount: 10_000,
  bankId: null,
  bankName: null,
  createdAt: SOLD_AT,
  isVoided: false,
  voidedAt: null,
  ...values,
})

export const ORIGINAL: TicketDocument = {
  id: 1,
  documentType: "ORIGINAL",
  noteType: null,
  operationType: null,
  documentNumber: "VEN-0007",
  total: 50_000,
  reason: null,
  createdBy: "Marcela Ríos",
  createdAt: SOLD_AT,
  correctionSource: null,
  lines: LINES,
}

/** One coffee came back. It has the same id as its ticket. */
export const CREDIT_NOTE: TicketDocument = {
  ...ORIGINAL,
  documentType: "CREDIT_NOTE",
  noteType: "CREDIT",
  operationType: "PARTIAL_VOID",
  documentNumber: "NC-0001",
  total: 21_500,
  createdBy: "Julián Peña",
  createdAt: "2026-05-15T14:05:00.000Z",
  correctionSource: { type: "cash_register", id: 0, name: "Caja de Julián Peña" },
  lines: [{ ...LINES[0]!, quantity: 1, total: 21_500 }],
}

/** A sale of $ 50.000, paid in cash. */
export const ticketView = (values: Partial<TicketView> = {}): TicketView => ({
  id: 1,
  ticketType: "SALE",
  ticketNumber: "PED-0009",
  saleNumber: "VEN-0007",
  total: 50_000,
  cost: 39_000,
  profit: 11_000,
  margin: 22,
  customerName: "Rosalba Muñoz",
  customerId: 4,
  customerAddress: "Cra. 9 # 14-52",
  customerPhone: "310 555 0172",
  customerDocNumber: "31482906",
  createdBy: "Marcela Ríos",
  synced: true,
  isDeleted: false,
  notes: null,
  createdAt: SOLD_AT,
  updatedAt: SOLD_AT,
  lines: LINES,
  payments: [paymentView()],
  credit: null,
  statusHistory: [
    { eventType: "CREATED", amount: null, createdBy: "Marcela Ríos", createdAt: SOLD_AT },
    { eventType: "COLLECTED", amount: 50_000, createdBy: "Marcela Ríos", createdAt: SOLD_AT },
  ],
  voidCreditNote: null,
  documents: [ORIGINAL],
  amountPaid: 50_000,
  balanceDue: 0,
  isPending: false,
  customerPoints: null,
  pointsEnabled: false,
  ...values,
})

/** What makes it a sale that owes everything on credit. */
export const onCredit = (dueDate = "2999-05-30"): Partial<TicketView> => ({
  payments: [],
  amountPaid: 0,
  balanceDue: 50_000,
  isPending: true,
  credit: {
    id: 1,
    totalAmount: 50_000,
    paidAmount: 0,
    balance: 50_000,
    dueDate,
    status: "PENDING",
    createdAt: SOLD_AT,
  },
})

export const AS_ORDER: Partial<TicketView> = {
  ...onCredit(),
  credit: null,
  ticketType: "ORDER",
  saleNumber: null,
}
