import { NO_ANSWER, TICKET_CHANGED } from "../../../common/refusal-codes.ts"
import type { ConsolidatedInvoice } from "../../../common/sales/consolidated-invoice.ts"
import { ORDER_CHANGED, SALE_CHANGED, type TicketEditRequest } from "../../../common/sales/edits.ts"
import { calculateLineDifferences, hasNotesOf, noteTotal } from "../../../common/sales/line-differences.ts"
import { type ClassifiedResponse, lanFetchClassified } from "../../service-access/lan/lan-client.ts"
import { TICKET_NOT_FOUND } from "../tickets/ticket-locks.ts"
import type { SaleMutation } from "./outbox-store.ts"

const MAYBE_SAVED = "El ticket cambió, y puede que tu edición ya esté guardada: ábrelo y revisa."

// The cloud service gives its tickets no revision, and of two edits the later one holds. So that the second waiter at a
// table doesn't wipe out the first one's round, the till makes the revision, and compares it right before it sends.

/** Another one after each change to the goods or the customer. */
export function revisionOf({ revision, customerId, lines }: ConsolidatedInvoice): string {
  const goods = lines.map(({ item_id, quantity, price, note }) =>
    JSON.stringify([item_id, quantity, price, note || null]),
  )
  return revision ?? [customerId ?? 0, ...goods.sort()].join()
}

/** Why the edit no longer fits the ticket, if it doesn't. */
function findChange(
  now: ConsolidatedInvoice,
  { made_for, items, customer_id = null }: TicketEditRequest,
  mayBeDone: boolean,
): string | undefined {
  const { removedOrReduced, addedOrIncreased } = calculateLineDifferences(now.lines, items)
  const hasGoods = removedOrReduced.length + addedOrIncreased.length === 0
  // The edit of a sale leaves its notes.
  const hasNotes = made_for?.ticket_type === "SALE" || hasNotesOf(now.lines, items)
  const isAsEdited = hasGoods && hasNotes && (now.customerId ?? null) === customer_id
  // The service knows by the key whether it was this edit.
  if (mayBeDone && isAsEdited) return undefined
  if (made_for?.ticket_type === "ORDER") {
    // The service also lends goods, and such a ticket is edited like an order.
    const isSame = now.ticketType !== "SALE" && revisionOf(now) === made_for.revision
    return isSame ? undefined : ORDER_CHANGED
  }
  const isSame =
    noteTotal(removedOrReduced) === made_for?.credit_amount &&
    noteTotal(addedOrIncreased) === made_for.debit_amount
  return isSame ? undefined : SALE_CHANGED
}

const refusal = (errorDetail: string, code?: string): ClassifiedResponse => ({
  ...{ transportError: false, accepted: false, status: 422 },
  ...{ envelope: { success: false, code }, errorDetail },
})

/** `onSend` is called when nothing stands in the way any more. */
export async function sendEditToCloud(
  { request: { method, path }, payload, destination, mayBeDone = false }: SaleMutation,
  onSend: () => void,
): Promise<ClassifiedResponse> {
  const { made_for, ...edit } = payload as TicketEditRequest
  if (made_for) {
    const read = await lanFetchClassified("GET", `${path}/consolidated`, undefined, { destination })
    if (!read.accepted) return read
    const now = read.envelope.payload as (ConsolidatedInvoice & { message?: string }) | null | undefined
    if (!now?.lines) return refusal(now?.message || TICKET_NOT_FOUND)
    const error = findChange(now, { made_for, ...edit }, mayBeDone)
    if (error) return mayBeDone ? refusal(MAYBE_SAVED, NO_ANSWER) : refusal(error, TICKET_CHANGED)
  }
  onSend()
  return lanFetchClassified(method, path, edit, { destination })
}
