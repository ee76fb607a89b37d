import type { Comanda } from "../../../../common/sales/restaurant.ts"
import type { TicketListRow } from "../../../../common/sales/ticket-list.ts"
import type { TicketDocument, TicketView } from "../../../../common/sales/ticket-view.ts"
import { api, payloadOf } from "../../../shell/http/api.ts"
import { ApiError } from "../../../shell/http/api-error.ts"
import { getKnownPermissions } from "../../../shell/profile/permissions.ts"
import { getKnownProfile } from "../../../shell/profile/profile.ts"
import { writeStored } from "../../../shell/window-storage.ts"
import { toCook } from "../served.ts"
import { isPutAway, loadKept, loadPutAways, without } from "./put-aways.ts"

/** An order on the kitchen's board. */
export interface KitchenOrder extends Comanda {
  /** What it says as a whole, such as where it goes, or an allergy. Only who may see the sales knows it. */
  notes?: string | null
  /** Charged before the kitchen was done with it. */
  isPaid?: boolean
  /** Charged, and still owed. */
  isOnCredit?: boolean
  /** Which of its dishes came after its card did. */
  added?: Comanda["lines"]
  /** What was taken off it since. */
  removed?: Comanda["lines"]
}

/** It is cooked by then, also in a kitchen that puts nothing away: its new orders would stand below all that was paid. */
const PAID_STAYS_MS = 3 * 60 * 60 * 1000
/** A board that was closed for longer doesn't begin with all that has been eaten since. */
const CLOSED_FOR_MS = 30 * 60 * 1000
/** So many of the paid orders that were put away can be brought back. */
const RESTORABLE = 5

/** A sale may be voided or corrected soon after it was paid. Whoever sees no list of the sales asks for the latest again. */
const ASKED_AGAIN = 20
/** By ticket: its order, and the figures that the list of the sales had for it then. */
let known = new Map<number, { order: KitchenOrder; figures?: string }>()

/** Only a server that answers knows that there is nothing for this cook to read. */
const unlessRefused = (failure: unknown) => {
  if (failure instanceof ApiError && [403, 404].includes(failure.status)) return undefined
  throw failure
}

/** What is left to cook of a sale: its order, with what was added or given back since. */
function dishesOf({ lines, documents = [] }: TicketView) {
  const notesOf = (type: TicketDocument["documentType"]) =>
    documents.flatMap(({ documentType, lines }) => (documentType === type ? lines : []))
  return without([...lines, ...notesOf("DEBIT_NOTE")], notesOf("CREDIT_NOTE"), ({ name }) => name)
}

/** The order as a paid one; nothing if it was voided, or still waits on an older day's board. */
async function readPaid(id: number): Promise<KitchenOrder | undefined> {
  const ticket = await payloadOf(api.get<TicketView>(`/sales/${id}`, { isRepeated: true })).catch(
    unlessRefused,
  )
  if (!ticket || ticket.isDeleted || ticket.ticketType !== "SALE") return
  const { ticketNumber, customerName, createdAt, tableName = null, salonName = null } = ticket
  const lines = dishesOf(ticket).map(({ name, quantity, note }) => ({ name, quantity, note }))
  const { notes } = ticket
  const isOnCredit = Number(ticket.credit?.balance) > 0
  const order = { id, ticketNumber, customerName, createdAt, tableName, salonName, lines, notes }
  return toCook({ ...order, isPaid: true, isOnCredit })
}

/** Asks only for what may have changed: the board reads often, and in the evening it has many orders. */
async function readAgain(id: number, figures: string | undefined, isLate: boolean) {
  const before = known.get(id)
  const isAsBefore = before?.figures === figures && (figures !== undefined || !isLate)
  if (before && isAsBefore) return before
  const order = await readPaid(id)
  return order && { order, figures }
}

/** What the board keeps of its last read. Moments are in milliseconds. */
interface Shown {
  /** By ticket: when it was first found paid; null while it waits to be charged. */
  orders: Record<number, number | null>
  /** The latest ticket that there was. */
  last: number
  readAt: number
}

/** The open orders and today's latest sales, for whoever may see them. */
async function readTickets(): Promise<TicketListRow[]> {
  const { canAccessPOS, canAccessSalesReport } = getKnownPermissions()
  if (!canAccessPOS && !canAccessSalesReport) return []
  const params = { mode: "orders_first", limit: 100 }
  const tickets = payloadOf(api.get<TicketListRow[]>("/sales", { params, isRepeated: true }))
  return (await tickets.catch(unlessRefused)) ?? []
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
  const tickets = await readTickets()
  const sales = tickets.filter(({ ticketType }) => ticketType === "SALE")
  const latest = Math.max(0, ...[...open, ...sales].map(({ id }) => id))
  const now = Date.now()
  const kept = loadKept(key) as Shown | null
  const { orders, last, readAt } = kept?.orders ? kept : { orders: {}, last: latest, readAt: now }
  const missed = sales
    .filter(({ id, createdAt }) => id > last && Date.parse(createdAt) >= now - CLOSED_FOR_MS)
    .map(({ id }) => [id, now] as const)
  // While the board was closed they were paid at any time.
  const paidAt = new Map([
    ...missed,
    ...Object.entries(orders).map(([id, moment]) => [Number(id), moment ?? readAt] as const),
  ])
  for (const { id } of open) paidAt.delete(id)
  const left = [...paidAt].filter(([, moment]) => moment > now - PAID_STAYS_MS).map(([id]) => id)
  const figuresOf = new Map(
    sales.map(({ id, total, cost, creditStatus, notes }) => [
      id,
      `${total} ${cost} ${creditStatus} ${notes}`,
    ]),
  )
  const read = left.map((id, index) => readAgain(id, figuresOf.get(id), index >= left.length - ASKED_AGAIN))
  const found = (await Promise.all(read)).filter((each) => each !== undefined)
  known = new Map(found.map((each) => [each.order.id, each]))
  const paid = found.map(({ order }) => order)
  const putAways = loadPutAways(companyId)
  const done = paid.filter((order) => isPutAway(order, putAways))
  const forgotten = new Set(done.slice(0, -RESTORABLE))
  const notesOf = new Map(tickets.map(({ id, notes }) => [id, notes]))
  const waiting = open.map((order) => ({ ...order, notes: notesOf.get(order.id) }))
  const board = [...paid.filter((order) => !forgotten.has(order)), ...waiting]
  const shown: Shown = {
    orders: Object.fromEntries(board.map(({ id }) => [id, paidAt.get(id) ?? null])),
    last: Math.max(last, latest),
    readAt: now,
  }
  writeStored(key, JSON.stringify(shown))
  return board.sort((one, other) => Date.parse(one.createdAt) - Date.parse(other.createdAt))
}
