/*
 * Changes the customer of a stored order by reading it, rebuilding its goods as a sale and sending
 * them back as an edit with the new customer. Pending changes are checked twice: before the read,
 * and after the edit is accepted. Each way out that isn't a success ends as false, whether it was
 * refused, couldn't be read or threw.
 */
import type { PosCustomer } from "../../../common/treasury/till-data.ts"
import { bridge } from "../../shell/bridge.ts"
import { isDone } from "../../shell/operations/is-done.ts"
import { useRefreshPOSData } from "../../shell/operations/refresh.ts"
import { readTicketNews } from "../caches/ticket-news.ts"
import { readCartOf } from "./load-ticket.ts"
import { useOperationKeys } from "./operation-keys.ts"
import { refuseWhileChangeIsPending } from "./pending-changes.ts"
import { saleSchema } from "./sale-schema.ts"
import { complain, NOT_SENT, termsOfOrder } from "./save-edit.ts"

/**
 * Gives an order to a customer, by an edit that leaves its goods as they are. Those are read first, so it needs the
 * server. Answers whether the order can be collected for that customer now; if not, the cashier knows why.
 */
export function useSetOrderCustomer() {
  const { ensureOperationId, rotateOperationId } = useOperationKeys<number>()
  const refreshTill = useRefreshPOSData()

  async function send(id: number, { id: customer_id, name: customer_name }: PosCustomer) {
    if (await refuseWhileChangeIsPending(id, "cambiar su cliente")) return false
    const { tickets } = bridge()
    const { invoice, message } = await tickets.getConsolidated(id)
    // The void makes this undefined, which the caller turns into false.
    if (!invoice) return void (await complain(message || "No se pudo cargar el ticket"))
    // The news is read just for a ticket that is deleted or no longer an order; without any news
    // the edit still goes ahead.
    const news = (invoice.isDeleted || invoice.ticketType !== "ORDER") && (await readTicketNews(id))?.news
    if (news) return void (await complain(news))

    const sale = saleSchema.parse(await readCartOf(invoice))
    // The customer fields stand after both spreads, so they win over any customer that these might
    // carry.
    const reply = await tickets.edit(id, {
      ...sale,
      ...termsOfOrder(invoice),
      customer_id,
      customer_name,
      names: { ticket_number: invoice.ticketNumber },
      client_operation_id: ensureOperationId(id, [customer_id, invoice.revision]),
    })
    if (!isDone(reply)) {
      await complain(reply.message)
      if (reply.refusalId) await bridge().outbox.confirmRefusal(reply.refusalId)
      return false
    }
    // Reached after a done reply only: a failed attempt leaves the key unrotated for the retry.
    rotateOperationId(id)
    refreshTill()
    // An accepted edit may still be pending, and then the order can't be collected yet, so the
    // answer is false.
    return !(await refuseWhileChangeIsPending(id, "cobrarla"))
  }

  return async (id: number, customer: PosCustomer): Promise<boolean> => {
    try {
      return Boolean(await send(id, customer))
    } catch (failure) {
      console.error("Error de red al cambiar el cliente:", failure)
      await complain(NOT_SENT)
      return false
    }
  }
}
