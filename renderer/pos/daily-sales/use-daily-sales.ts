/*
 * Holds the state of the day's ticket list: what is read, how it is filtered, which row is
 * highlighted and which ticket is opened. Rows flow from one polled cache entry through the view
 * mode and then the search. A change of limit or mode, or a new payment, forces a fresh read,
 * since the cache key stays the same. Keyboard and clicks meet in the same opening function.
 */
import { useQuery } from "@tanstack/react-query"
import { type KeyboardEvent, useEffect, useMemo, useRef, useState } from "react"
import { parseTicketsListMode, type TicketListRow } from "../../../common/sales/ticket-list.ts"
import { queryClient } from "../../shell/http/query-client.ts"
import { useMarkedRow } from "../../shell/kit/lists/use-marked-row.ts"
import { TICKETS_KEY } from "../../shell/operations/refresh.ts"
import { useUserPref } from "../../shell/use-user-pref.ts"
import { useOpenedTicket } from "../../tickets/use-opened-ticket.ts"
import { TICKETS_KEEPING } from "../caches/ticket-rows.ts"
import { usePaymentStore } from "../checkout/payment-store.ts"
import { usePOSContext } from "../pos-context.tsx"
import { applyTicketsViewMode, readTicketList, type TicketsLimit, ticketFinder } from "./ticket-list.ts"

const POLL_MS = 5000
const DEFAULT_LIMIT = 50

const idOf = ({ id }: TicketListRow) => id

function useTicketsLimit(): [TicketsLimit, (limit: string) => void] {
  const [stored, setLimit] = useUserPref("pos_tickets_limit", String(DEFAULT_LIMIT))
  // "all" passes as it is and "100" becomes 100; text that is no number, or "0", falls back to 50.
  return [stored === "all" ? stored : Number(stored) || DEFAULT_LIMIT, setLimit]
}

/** A table sits for hours, while fifty newer tickets would push its order out of the list. */
export function useTicketsViewMode() {
  const { mode } = usePOSContext()
  const [stored, setMode] = useUserPref("pos_tickets_view", mode === "restaurant" ? "orders_first" : "mixed")
  return [parseTicketsListMode(stored), setMode] as const
}

export function useDailySales() {
  const [limit, setLimit] = useTicketsLimit()
  const [viewMode, setViewMode] = useTicketsViewMode()
  // One key for every mode and limit: it is the entry that saves and payments patch.
  const {
    data: tickets,
    error,
    refetch,
  } = useQuery({
    ...TICKETS_KEEPING,
    queryKey: TICKETS_KEY,
    // Uses the limit and mode of the current render. Changing them starts no read by itself, as
    // the key does not contain them; the effect below does that.
    queryFn: () => readTicketList(limit, viewMode),
    refetchInterval: POLL_MS,
  })

  const lastPayment = usePaymentStore((store) => store.last_payment_timestamp)
  const wanted = `${limit} ${viewMode} ${lastPayment}`
  // Starts equal to `wanted`, so the effect's first run returns and the query's own first read is
  // not asked for twice.
  const read = useRef(wanted)
  useEffect(() => {
    if (read.current === wanted) return
    read.current = wanted
    // A first read under way would be joined, with the old mode and limit.
    queryClient.cancelQueries({ queryKey: TICKETS_KEY }).then(() => refetch())
  }, [wanted, refetch])

  const [searchText, setSearchText] = useState("")
  // The mode is applied to the rows at hand as well, so a new choice shows before the server has
  // answered.
  const filteredTickets = useMemo(
    () => ticketFinder(applyTicketsViewMode(tickets ?? [], viewMode))(searchText),
    [tickets, viewMode, searchText],
  )

  const subject = `${limit} ${viewMode} ${searchText}`
  const [isInUse, setInUse] = useState(false)
  const [highlightedIndex, markRow] = useMarkedRow(filteredTickets, subject, idOf, { first: 0, isInUse })
  const last = filteredTickets.length - 1

  const { openTicket, viewer } = useOpenedTicket()
  /** A provisional order has no id that the server knows. */
  const handleOpenTicket = (row: number) => {
    // `row` is a position in the filtered list, not a ticket id, and must lie within it.
    const { id } = filteredTickets[row]!
    markRow(row)
    if (id > 0) openTicket(id)
  }

  const handleKeyDown = (event: KeyboardEvent) => {
    if (last < 0) return
    // With three rows `last` is 2: down from 2 stays at 2, up from 0 stays at 0, and down from -1
    // reaches the first.
    const next = {
      ArrowDown: Math.min(highlightedIndex + 1, last),
      ArrowUp: Math.max(highlightedIndex - 1, 0),
      Home: 0,
      End: last,
    }[event.key]
    // Compared with undefined because 0 is a valid target, as for Home.
    if (next !== undefined) markRow(next)
    else if (event.key !== "Enter") return
    else if (highlightedIndex >= 0) handleOpenTicket(highlightedIndex)
    // Reached only by the keys handled here; the others returned earlier and keep their effect in
    // the search field.
    event.preventDefault()
  }

  return {
    searchText,
    setSearchText,
    viewMode,
    setViewMode,
    limit,
    setLimit,
    subject,
    read: { data: tickets, error, refetch },
    cachedCount: tickets?.length ?? 0,
    filteredTickets,
    refetchTickets: () => void refetch(),
    highlightedIndex,
    setInUse,
    handleKeyDown,
    viewer,
    handleOpenTicket,
  }
}
