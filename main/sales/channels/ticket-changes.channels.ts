/*
 * Registers the channels through which a window changes tickets: orders, payments, edits, voids,
 * reversals, re-collections, instalments and notes. A handler turns its positional arguments into
 * a route call on the sales, payments or credits routes and hands that on. Orders, payments and
 * edits go through changeOrQueue, which also gets a text for the queued case; voids, reversals,
 * re-collections and instalments go through change, which gets none. The free note takes neither
 * way and asks its route directly.
 */
import type { TicketEditOutcome, TicketVoidOutcome } from "../../../common/sales/edits.ts"
import type { OrderOutcome } from "../../../common/sales/orders.ts"
import type { PaymentOutcome } from "../../../common/sales/payments.ts"
import type {
  CreditPaymentOutcome,
  PaymentReversalOutcome,
  SaleCollectOutcome,
} from "../../../common/sales/settlement.ts"
import { handle } from "../../service-access/bridge/channels.ts"
import { ask, routeCall } from "../../service-access/bridge/route-calls.ts"
import { NO_NOTES } from "../corrections/edits.ts"
import { credits, payments, sales } from "../sales.routes.ts"
import { change, changeOrQueue, hasCashTender, NO_PAYMENT } from "./change-replies.ts"

/**
 * The two settlement fields that the blanks of a reversal and of a re-collection have in common.
 */
const NO_SETTLEMENT = { sale_balance: null, credit_status: null }

export function registerTicketChangeChannels(): void {
  handle("order:create", {
    access: "by-route",
    // ticket_type stands after the spread, so "ORDER" wins over whatever type the incoming order
    // carries.
    run: async ([order]) => {
      const call = routeCall(sales, "POST /", { body: { ...order, ticket_type: "ORDER" } })
      const reply = await changeOrQueue<OrderOutcome>("order:create", call, {
        blank: { invoice_id: null, ticket_number: null },
        failure: "Error al procesar el pedido",
        queued: "Pedido registrado",
        movesCash: false,
      })
      // Without a ticket number the reply keeps its own message. Only a numbered one is reworded:
      // P-7 gives "El pedido P-7 se registró exitosamente."
      if (!reply.ticket_number) return reply
      return { ...reply, message: `El pedido ${reply.ticket_number} se registró exitosamente.` }
    },
  })

  handle("payment:process", {
    access: "by-route",
    // names is split off here so that it doesn't travel in the request body; it goes to
    // changeOrQueue beside the window.
    run: ([{ names, ...payment }], window) =>
      changeOrQueue<PaymentOutcome>("payment:process", routeCall(payments, "POST /", { body: payment }), {
        blank: NO_PAYMENT,
        failure: "Error al procesar el pago",
        queued: "Pago registrado",
        names,
        window,
        movesCash: hasCashTender(payment),
      }),
  })

  handle("ticket:edit", {
    access: "by-route",
    // movesCash is true for any edit here: the accounts that the body names for the correction are
    // not looked at.
    run: ([id, { names, ...body }], window) =>
      changeOrQueue<TicketEditOutcome>(
        "ticket:edit",
        routeCall(sales, "PUT /:id", { params: { id }, body }),
        {
          blank: NO_NOTES,
          failure: "Error al editar el ticket",
          queued: "Edición registrada",
          names,
          window,
          movesCash: true,
        },
      ),
  })

  handle("ticket:void", {
    access: "by-route",
    run: ([id, reason, client_operation_id = null, ticket_type]) => {
      const call = routeCall(sales, "POST /:id/void", {
        params: { id },
        body: { reason, client_operation_id, ticket_type },
      })
      return change<TicketVoidOutcome>("ticket:void", call, {
        blank: { creditNoteId: null, creditNoteNumber: null, giveBack: undefined },
        failure: "Error al anular el ticket",
        movesCash: true,
      })
    },
  })

  handle("ticket:deletePayment", {
    access: "by-route",
    // The operation id comes before the reason here, while ticket:void takes the reason first.
    // Both are strings, so mixing them up could go unnoticed by the compiler.
    run: ([id, paymentId, client_operation_id = null, reason = null]) => {
      const call = routeCall(sales, "DELETE /:id/payments/:paymentId", {
        params: { id, paymentId },
        body: { reason, client_operation_id },
      })
      return change<PaymentReversalOutcome>("ticket:deletePayment", call, {
        blank: { payment_id: null, reversed_amount: null, ...NO_SETTLEMENT },
        failure: "Error al reversar el pago",
        movesCash: true,
      })
    },
  })

  handle("ticket:collect", {
    access: "by-route",
    run: ([id, tenders, client_operation_id = null]) => {
      const body = { payments: tenders, client_operation_id }
      const call = routeCall(sales, "POST /:id/collect", { params: { id }, body })
      return change<SaleCollectOutcome>("ticket:collect", call, {
        blank: { payment_ids: [], ...NO_SETTLEMENT },
        failure: "Error al re-cobrar la venta",
        movesCash: true,
      })
    },
  })

  handle("credit-payment:process", {
    access: "by-route",
    // Only an instalment paid with "CASH" counts as moving cash; the route is called the same way
    // for the other methods.
    run: ([body]) =>
      change<CreditPaymentOutcome>("credit-payment:process", routeCall(credits, "POST /", { body }), {
        blank: { payment_id: null, credit_status: null, credit_balance: null },
        failure: "Error al procesar el abono",
        movesCash: body.payment_method === "CASH",
      }),
  })

  handle("ticket:updateNote", {
    access: "by-route",
    run: async ([id, notes = null]) => {
      const call = routeCall(sales, "PATCH /:id/note", { params: { id }, body: { notes } })
      // Success is judged by the payload object, not by the note in it: a cleared note comes back
      // as { notes: null } and is still a success.
      const { payload, error } = await ask<{ notes: string | null }>("ticket:updateNote", call)
      return payload
        ? { success: true as const, notes: payload.notes }
        : { success: false as const, message: error || "Error al actualizar la nota del ticket" }
    },
  })
}
