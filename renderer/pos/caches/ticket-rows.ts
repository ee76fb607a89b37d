import { type QueryClient, useQueryClient } from "@tanstack/react-query"
import type { TicketListRow } from "../../../common/sales/ticket-list.ts"
import { markLazyStale, refresh, TICKETS_KEY, useRefreshPOSData } from "../../shell/operations/refresh.ts"

/** Provisional rows belong to this window alone, and must outlast the hours that the server may be away. */
export const TICKETS_KEEPING = { gcTime: Number.POSITIVE_INFINITY, meta: { inSnapshot: false } }

export const cachedTickets = (client: QueryClient) => client.getQueryData<TicketListRow[]>(TICKETS_KEY) ?? []

/** What undoes the patch of one row. */
export interface TicketReversal {
  previousTicket: TicketListRow | undefined
}

const replaceRow = (client: QueryClient, next: TicketListRow) =>
  client.setQueryData<TicketListRow[]>(TICKETS_KEY, (rows) =>
    rows?.map((row) => (row.id === next.id ? next : row)),
  )

/** Shows a change in today's tickets before the server has confirmed it. */
export function patchTicket(
  client: QueryClient,
  id: number,
  changes: Partial<TicketListRow>,
): TicketReversal {
  const previousTicket = cachedTickets(client).find((row) => row.id === id)
  if (previousTicket) replaceRow(client, { ...previousTicket, ...changes, synced: false })
  return { previousTicket }
}

export function restoreTicket(client: QueryClient, { previousTicket }: TicketReversal) {
  if (previousTicket) replaceRow(client, previousTicket)
}

type EditPatch = { invoiceId: number } & Pick<
  TicketListRow,
  "total" | "cost" | "profit" | "margin" | "customerName"
>

export function useEditOptimisticCache() {
  const client = useQueryClient()
  return {
    applyEdit: ({ invoiceId, ...changes }: EditPatch) => patchTicket(client, invoiceId, changes),
    rollbackTickets: (reversal: TicketReversal) => restoreTicket(client, reversal),
    reconcileAfterEdit: useRefreshPOSData(),
  }
}

/** For an order that waits in the outbox: no read would bring it. */
export function useQueuedOrderInsert() {
  const client = useQueryClient()
  return (row: TicketListRow) => {
    client.setQueryDefaults(TICKETS_KEY, TICKETS_KEEPING)
    client.setQueryData(TICKETS_KEY, [row, ...cachedTickets(client).filter(({ id }) => id !== row.id)])
    markLazyStale(client)
  }
}

export function useAfterOrderCreate() {
  const insert = useQueuedOrderInsert()
  return (row: TicketListRow) => {
    insert(row)
    refresh(TICKETS_KEY)
  }
}
