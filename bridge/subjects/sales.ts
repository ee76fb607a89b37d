/*
 * Describes the lines for selling: the till window, tickets and their changes, orders, credit
 * payments, loans and the outbox. Writes to sales mostly answer with a `SaleReply` around their
 * own outcome, and reads of tickets with a `ReadReply` that names the field holding the result.
 * Several ticket methods have a `pack` that fills in defaults, so the handler gets its values in a
 * fixed order even when the window gives fewer. Outbox results arrive as events, apart from the
 * reply to `flush`, which tells just how many are pending.
 */
import type { PrintResult } from "../../common/printing/printers.ts"
import type { ConsolidatedInvoice } from "../../common/sales/consolidated-invoice.ts"
import type { TicketEditOutcome, TicketEditRequest, TicketVoidOutcome } from "../../common/sales/edits.ts"
import type { LoanOutcome, LoanProcessRequest } from "../../common/sales/loans.ts"
import type { OrderCreateRequest, OrderOutcome } from "../../common/sales/orders.ts"
import type { OutboxFailed, OutboxStatus, OutboxSynced } from "../../common/sales/outbox.ts"
import type { PaymentOutcome, PaymentProcessRequest } from "../../common/sales/payments.ts"
import type { ReadReply, SaleReply, TicketNoteReply } from "../../common/sales/replies.ts"
import type {
  CreditPaymentOutcome,
  CreditPaymentRequest,
  PaymentReversalOutcome,
  SaleCollectOutcome,
} from "../../common/sales/settlement.ts"
import type { Tender } from "../../common/sales/tender.ts"
import type { TicketListRow, TicketsListMode } from "../../common/sales/ticket-list.ts"
import type { CreditNoteSummary, TicketKind, TicketView } from "../../common/sales/ticket-view.ts"
import { type ActionReply, event, type Open, request, takes } from "../lines.ts"

/**
 * One message serves two methods on `pos:open-window`: `openWindow(8)` gives `{ editTicketId: 8 }`
 * and `openWithAgentOrder(8)` gives `{ agentOrderId: 8 }`. `openWindow()` leaves the id undefined,
 * so the handler has to treat a message with neither id as an ordinary opening.
 */
type PosWindow = Open<{ editTicketId?: number | undefined; agentOrderId?: number | undefined }>

/**
 * Values travel by position, so `pack` has to keep the order of the carried signature. `print(12)`
 * becomes `[12, false, false]` and `print(12, true, false, 3)` becomes `[12, true, false, 3]`. The
 * last value is a rest tuple so that, when it is not given, the list stays at three instead of
 * ending in undefined; `void` does the same with the ticket type. A missing operation id becomes
 * null: `void(5, "x")` sends `[5, "x", null]` and `deletePayment(5, 9)` sends `[5, 9, null,
 * null]`. The defaults replace undefined as well as a left-out value.
 */
export const salesMethods = {
  pos: {
    openWindow: request("pos:open-window", takes<PosWindow>, (editTicketId?: number) => [{ editTicketId }]),
    openWithAgentOrder: request("pos:open-window", takes<PosWindow>, (agentOrderId: number) => [
      { agentOrderId },
    ]),
    arrive: request("pos:arrive", takes<(beginsAtTill: boolean) => ActionReply>),
    getWindowCount: request("pos:get-window-count", takes<() => { count: number; max: number }>),
    setMode: request("pos:set-mode", takes<(mode: string) => { mode: string }>),
    onPrintLast: event("pos:print-last", takes<() => void>),
  },

  comandas: {
    openWindow: request("comandas:open-window", takes<() => ActionReply & { reused?: boolean }>),
  },

  saleTicket: {
    openWindow: request("sale-ticket:open-window", takes<Open<{ saleId: number }>>, (saleId: number) => [
      { saleId },
    ]),
    switchToInApp: request("sale-ticket:switch-to-in-app", takes<Open<{ saleId: number }>>),
    onOpenInApp: event("sale-ticket:open-in-app", takes<(message: { saleId: number }) => void>),
  },

  order: {
    create: request("order:create", takes<(order: OrderCreateRequest) => SaleReply<OrderOutcome>>),
  },

  tickets: {
    get: request(
      "tickets:get",
      takes<
        (limit?: number, mode?: TicketsListMode) => ReadReply<"tickets", TicketListRow[], TicketListRow[]>
      >,
    ),
    getById: request("ticket:get", takes<(id: number) => ReadReply<"ticket", TicketView>>),
    getLast: request("ticket:last", takes<(userId?: number) => ReadReply<"ticket", { id: number }>>),
    print: request(
      "ticket:print",
      takes<
        (ticketId: number, consolidated: boolean, includeNotes: boolean, upToNoteId?: number) => PrintResult
      >,
      (ticketId: number, consolidated = false, includeNotes = false, ...note: [upToNoteId?: number]) => [
        ticketId,
        consolidated,
        includeNotes,
        ...note,
      ],
    ),
    printTurn: request("turn:print", takes<(ticketId: number) => PrintResult>),
    void: request(
      "ticket:void",
      takes<
        (
          invoiceId: number,
          reason: string | undefined,
          clientOperationId: string | null,
          /** As what it was shown: an order that was charged since is not voided. */
          ticketType?: TicketKind,
        ) => SaleReply<TicketVoidOutcome>
      >,
      (
        invoiceId: number,
        reason: string | undefined,
        clientOperationId: string | null = null,
        ...shownAs: [ticketType?: TicketKind]
      ) => [invoiceId, reason, clientOperationId, ...shownAs],
    ),
    getCreditNote: request(
      "ticket:getCreditNote",
      takes<(invoiceId: number) => ReadReply<"creditNote", CreditNoteSummary | null>>,
    ),
    edit: request(
      "ticket:edit",
      takes<(invoiceId: number, edit: TicketEditRequest) => SaleReply<TicketEditOutcome>>,
    ),
    getConsolidated: request(
      "ticket:getConsolidated",
      takes<(invoiceId: number) => ReadReply<"invoice", ConsolidatedInvoice>>,
    ),
    getConsolidatedUpTo: request(
      "ticket:getConsolidatedUpTo",
      takes<(invoiceId: number, noteId: number) => ReadReply<"invoice", ConsolidatedInvoice>>,
    ),
    updateNote: request(
      "ticket:updateNote",
      takes<(invoiceId: number, notes: string | null) => TicketNoteReply>,
    ),
    deletePayment: request(
      "ticket:deletePayment",
      takes<
        (
          invoiceId: number,
          paymentId: number,
          clientOperationId: string | null,
          reason: string | null,
        ) => SaleReply<PaymentReversalOutcome>
      >,
      (
        invoiceId: number,
        paymentId: number,
        clientOperationId: string | null = null,
        reason: string | null = null,
      ) => [invoiceId, paymentId, clientOperationId, reason],
    ),
    collect: request(
      "ticket:collect",
      takes<
        (
          invoiceId: number,
          payments: Tender[],
          clientOperationId: string | null,
        ) => SaleReply<SaleCollectOutcome>
      >,
      (invoiceId: number, payments: Tender[], clientOperationId: string | null = null) => [
        invoiceId,
        payments,
        clientOperationId,
      ],
    ),
  },

  creditPayment: {
    process: request(
      "credit-payment:process",
      takes<(instalment: CreditPaymentRequest) => SaleReply<CreditPaymentOutcome>>,
    ),
  },

  outbox: {
    getStatus: request("outbox:get-status", takes<() => OutboxStatus>),
    flush: request("outbox:flush", takes<() => { pending: number }>),
    confirmRefusal: request("outbox:confirm-refusal", takes<(id: string) => void>),
    onSynced: event("outbox:synced", takes<(mutation: OutboxSynced) => void>),
    onFailed: event("outbox:failed", takes<(mutation: OutboxFailed) => void>),
  },
}

/**
 * `payment:process` and `loan:convert-to-sale` carry the same request and reply types, so the
 * channel alone decides whether a loan is converted. The compiler cannot catch a mix-up between
 * them; `loan:process` has a request type of its own.
 */
export const salesRawChannels = [
  request("payment:process", takes<(payment: PaymentProcessRequest) => SaleReply<PaymentOutcome>>),
  request("loan:convert-to-sale", takes<(payment: PaymentProcessRequest) => SaleReply<PaymentOutcome>>),
  request("loan:process", takes<(loan: LoanProcessRequest) => SaleReply<LoanOutcome>>),
]
