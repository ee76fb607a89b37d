import type { TicketListRow } from "../../../common/sales/ticket-list.ts"
import { queryClient } from "../../shell/http/query-client.ts"
import { markLazyStale, refresh, TICKETS_KEY, useRefreshPOSData } from "../../shell/operations/refresh.ts"

/** Provisional rows belong to this window alone, and must outlast the hours that the server may be away. */
export const TICKETS_KEEPING = { gcTime: Number.POSITIVE_INFINITY, meta: { inSnapshot: false } }

export const cachedTickets = () => queryClient.getQueryData<TicketListRow[]>(TICKETS_KEY) ?? []

/** What undoes the patch of one row. */
export interface TicketReversal {
  previousTicket: TicketListRow | undefined
}

const replaceRow = (next: TicketListRow) =>
  queryClient.setQueryData<TicketListRow[]>(TICKETS_KEY, (rows) =>
    rows?.map((row) => (row.id === next.id ? next : row)),
  )

/** Shows a change in today's tickets before the server has confirmed it. */
export function patchTicket(id: number, changes: Partial<TicketListRow>): TicketReversal {
  const previousTicket = cachedTickets().find((row) => row.id === id)
  if (previousTicket) replaceRow({ ...previousTicket, ...changes, synced: false })
  return { previousTicket }
}

export function restoreTicket({ previousTicket }: TicketReversal) {
  if (previousTicket) replaceRow(previousTicket)
}

type EditPatch = { invoiceId: number } & Pick<
  TicketListRow,
  "total" | "cost" | "profit" | "margin" | "customerName"
>

export const useEditOptimisticCache = () => ({
  applyEdit: ({ invoiceId, ...changes }: EditPatch) => patchTicket(invoiceId, changes),
  rollbackTickets: restoreTicket,
  reconcileAfterEdit: useRefreshPOSData(),
})

function insertQueuedOrder(row: TicketListRow) {
  queryClient.setQueryDefaults(TICKETS_KEY, TICKETS_KEEPING)
  queryClient.setQueryData(TICKETS_KEY, [row, ...cachedTickets().filter(({ id }) => id !== row.id)])
  markLazyStale(queryClient)
}

function insertCreatedOrder(row: TicketListRow) {
  insertQueuedOrder(row)
  refresh(TICKETS_KEY)
}

/** For an order that waits in the outbox: no read would bring it. */
export const useQueuedOrderInsert = () => insertQueuedOrder

export const useAfterOrderCreate = () => insertCreatedOrder
