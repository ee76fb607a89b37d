/*
 * Turns a pending order into a loan by taking its goods from stock and noting the ticket in a map,
 * which the other handlers consult. Converting it gives the goods back, pays through the real
 * server and drops the note; voiding it gives them back as well. While the note stands, edits and
 * direct payments are refused, the list of orders leaves the ticket out, and ticket reads show it
 * as a loan.
 */
import { z } from "zod"
import { BusinessError } from "../../../../../common/business-error.ts"
import type { LoanOutcome } from "../../../../../common/sales/loans.ts"
import type { TicketListRow } from "../../../../../common/sales/ticket-list.ts"
import type { TicketHeading, TicketView } from "../../../../../common/sales/ticket-view.ts"
import { inTransaction } from "../../../../../main/database/transaction.ts"
import { getCurrentUser } from "../../../../../main/identity/acting-user.ts"
import { adjustInventory } from "../../../../../main/sales/stock/stock-ledger.ts"
import { freezeOrderUnits } from "../../../../../main/sales/stock/stock-units.ts"
import { addFields, TICKET_READS } from "../added-fields.ts"
import type { Cloud } from "../cloud.ts"
import { strictly } from "../request.ts"
import switches from "./switches.ts"

/**
 * Freezing the units and changing the stock share one transaction, so that neither holds without
 * the other. Stock is overridden unless the caller says otherwise.
 */
const moveGoods = (id: number, direction: "DEDUCT" | "RETURN", overrideStock = true) =>
  inTransaction(async (tx) =>
    adjustInventory(tx, await freezeOrderUnits(tx, id), direction, {
      reason: direction === "DEDUCT" ? "SALE" : "SALE_VOID",
      referenceType: "sale_invoice",
      referenceId: id,
      description: "Préstamo a tercero",
      actor: getCurrentUser(),
      overrideStock,
    }),
  )

/** Goods lent to a third party. To the real server such a ticket stays an order, whose stock was taken here. */
export default function thirdPartyLoans(cloud: Cloud) {
  /** The key of the operation that lent it, by ticket. */
  const lent = new Map<number, string | null | undefined>()

  cloud.route(
    "POST /sales/:id/loan",
    async ({ params, body, ask }): Promise<LoanOutcome> => {
      const { client_operation_id: key, override_stock } = strictly(body, {
        client_operation_id: z.string().nullish(),
        override_stock: z.boolean(),
      })
      if (!cloud.feature(switches)["third-party-loan"]) {
        throw new BusinessError("Los préstamos a terceros están desactivados")
      }
      const { id, ...ticket } = await ask<TicketView>(`GET /sales/${params.id}`)
      const outcome = { invoice_id: id, ticket_number: ticket.ticketNumber, sale_number: null }
      // A repeat with the same key gets the same answer and takes nothing twice; without a key, or
      // with another, it is refused below.
      if (key && lent.get(id) === key) return outcome
      if (ticket.ticketType !== "ORDER" || ticket.isDeleted || lent.has(id)) {
        throw new BusinessError("Solo se pueden prestar pedidos pendientes")
      }
      if (ticket.customerId === null) throw new BusinessError("El préstamo requiere un cliente")
      await moveGoods(id, "DEDUCT", override_stock)
      // Noted only once the stock has moved, so a refused deduction leaves a plain order.
      lent.set(id, key)
      return outcome
    },
    { access: "owner", status: 201 },
  )

  cloud.route("POST /sales/:id/convert-to-sale", async ({ params, body, ask }) => {
    const id = Number(params.id)
    const pay = () => ask("POST /payments", { ...body, invoice_id: id })
    // A repeat of the conversion: the real server knows its key.
    if (!lent.has(id)) return pay()
    // The payment takes the goods again.
    await moveGoods(id, "RETURN")
    // If the payment is refused, the goods go out again and the caller gets the refusal, so the
    // ticket is still a loan.
    const outcome = await pay().catch(async (refusal) => {
      await moveGoods(id, "DEDUCT")
      throw refusal
    })
    lent.delete(id)
    return outcome
  })

  cloud.around("POST /sales/:id/void", async ({ params }, next) => {
    // The real server voids first: if it refuses, the goods stay lent.
    const outcome = await next()
    if (lent.has(Number(params.id))) await moveGoods(Number(params.id), "RETURN")
    return outcome
  })

  for (const signature of ["PUT /sales/:id", "POST /payments"] as const) {
    // An edit names the ticket in its path, a payment in its body. The conversion above pays with
    // ask, which goes past this check.
    cloud.around(signature, ({ params, body }, next) => {
      if (lent.has(Number(params.id ?? body.invoice_id)))
        throw new BusinessError("Este ticket es un préstamo")
      return next()
    })
  }

  cloud.around<TicketListRow[]>("GET /sales", async ({ query }, next) =>
    (await next()).filter(({ id }) => query.mode !== "orders_only" || !lent.has(id)),
  )
  addFields<TicketHeading>(cloud, TICKET_READS, ({ id }) =>
    lent.has(id) ? { ticketType: "LOAN" } : undefined,
  )
  return { lent }
}
