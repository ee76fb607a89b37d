import { businessToday, startOfDay } from "../../../../common/business-day.ts"
import type { Comanda } from "../../../../common/sales/restaurant.ts"
import type { TicketListRow } from "../../../../common/sales/ticket-list.ts"
import type { TicketDocument, TicketView } from "../../../../common/sales/ticket-view.ts"
import { api, payloadOf } from "../../../shell/http/api.ts"
import { ApiError } from "../../../shell/http/api-error.ts"
import { buildPermissions } from "../../../shell/profile/permissions.ts"
import { getKnownProfile } from "../../../shell/profile/profile.ts"
import { writeStored } from "../../../shell/window-storage.ts"
import { isPutAway, loadKept, loadPutAways, without } from "./put-aways.ts"

/** An order on the kitchen's board. */
export interface KitchenOrder extends Comanda {
  /** Charged before the kitchen was done with it. */
  isPaid?: boolean
}

/** After midnight: what was paid shortly before is still cooked, and the rest of yesterday doesn't fill the new day. */
const PAID_STAYS_MS = 3 * 60 * 60 * 1000
/** A board that was closed for longer doesn't begin with all that has been eaten since. */
const CLOSED_FOR_MS = 30 * 60 * 1000
/** So many of the paid orders that were put away can be brought back. */
const RESTORABLE = 5

/** A sale may be voided or corrected soon after it was paid. A kitchen that puts nothing away has its whole day here. */
const ASKED_AGAIN = 20
let known = new Map<number, KitchenOrder>()

/** What is left to cook of a sale: its order, with what was added or given back since. */
function dishesOf({ lines, documents = [] }: TicketView) {
  const notesOf = (type: TicketDocument["documentType"]) =>
    documents.flatMap(({ documentType, lines }) => (documentType === type ? lines : []))
  return without([...lines, ...notesOf("DEBIT_NOTE")], notesOf("CREDIT_NOTE"), ({ name }) => name)
}

/** The order as a paid one; nothing if it was voided, or still waits on an older day's board. */
async function readPaid(id: number): Promise<KitchenOrder | undefined> {
  const ticket = await payloadOf(api.get<TicketView>(`/sales/${id}`, { isRepeated: true })).catch(
    (failure) => {
      // Only a server that answers knows that the ticket is gone.
      if (failure instanceof ApiError && failure.status >= 400 && failure.status < 500) return undefined
      throw failure
    },
  )
  if (!ticket || ticket.isDeleted || ticket.ticketType !== "SALE") return
  const { ticketNumber, customerName, createdAt, tableName = null, salonName = null } = ticket
  const lines = dishesOf(ticket).map(({ name, quantity, note }) => ({ name, quantity, note }))
  return { id, ticketNumber, customerName, createdAt, tableName, salonName, lines, isPaid: true }
}

/** What the board keeps of its last read. */
interface Shown {
  ids: number[]
  /** The latest ticket that there was. */
  last: number
}

/** Today's latest sales, for whoever may see them. */
async function readSales(): Promise<TicketListRow[]> {
  const { canAccessPOS, canAccessSalesReport } = buildPermissions(getKnownProfile().userProfile)
  if (!canAccessPOS && !canAccessSalesReport) return []
  const params = { mode: "sales_only", limit: 50 }
  return payloadOf(api.get<TicketListRow[]>("/sales", { params, isRepeated: true }))
}

/**
 * Adds the orders that were charged before the kitchen was done with them: take-aways, deliveries, a last round. The
 * service lists only what waits to be charged, so the board remembers what it has shown, and asks what became of the rest.
 * What was ordered and paid between two reads, or while the board was closed for a moment, is among the latest sales.
 */
export async function addPaid(open: Comanda[]): Promise<KitchenOrder[]> {
  const companyId = getKnownProfile().companyProfile?.primary?.id
  if (!companyId) return open
  const key = `comandas-shown::${companyId}`
  const sales = await readSales()
  const latest = Math.max(0, ...[...open, ...sales].map(({ id }) => id))
  const { ids, last } = (loadKept(key) ?? { ids: [], last: latest }) as Shown
  const missed = sales
    .filter(({ id, createdAt }) => id > last && Date.parse(createdAt) >= Date.now() - CLOSED_FOR_MS)
    .map(({ id }) => id)
  const left = [...new Set([...ids, ...missed])].filter((id) => !open.some((comanda) => comanda.id === id))
  const oldest = Math.min(startOfDay(businessToday()).getTime(), Date.now() - PAID_STAYS_MS)
  const read = left.map((id, index) => (index < left.length - ASKED_AGAIN && known.get(id)) || readPaid(id))
  const paid = (await Promise.all(read)).filter(
    (order) => order !== undefined && Date.parse(order.createdAt) >= oldest,
  ) as KitchenOrder[]
  known = new Map(paid.map((order) => [order.id, order]))
  const putAways = loadPutAways(companyId)
  const done = paid.filter((order) => isPutAway(order, putAways))
  const forgotten = new Set(done.slice(0, -RESTORABLE))
  const board = [...paid.filter((order) => !forgotten.has(order)), ...open]
  const shown: Shown = { ids: board.map(({ id }) => id), last: Math.max(last, latest) }
  writeStored(key, JSON.stringify(shown))
  return board.sort((one, other) => Date.parse(one.createdAt) - Date.parse(other.createdAt))
}
