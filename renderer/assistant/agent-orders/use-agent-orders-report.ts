/*
 * Holds the state behind the list of agent orders: filters, selection, the current page of data
 * and the last failure. Filters become a request, the request keys the query, and a settled answer
 * becomes the view that corrects the page and the selection and lights new arrivals. Status
 * changes and opening an order at the till report their refusals through the one shared failure,
 * which the next action or selection clears.
 */
import { keepPreviousData, useMutation, useQuery } from "@tanstack/react-query"
import { useEffect, useMemo, useState } from "react"
import { useSearchParams } from "react-router"
import { MAX_WINDOWS_REACHED } from "../../../common/refusal-codes.ts"
import type { AgentOrder, AgentOrderStatus, AgentOrdersQuery } from "../../../common/sales/agent-orders.ts"
import { bridge } from "../../shell/bridge.ts"
import { type ApiError, failureText } from "../../shell/http/api-error.ts"
import { refresh } from "../../shell/operations/refresh.ts"
import { AGENT_ORDERS_KEYS } from "../../shell/sales-agent/agent-access.ts"
import { readId } from "../../shell/sales-agent/agent-order-events.ts"
import { getAgentOrders, updateAgentOrderStatus } from "../../shell/sales-agent/agent-orders.ts"
import { useDebouncedValue } from "../../shell/use-debounced-value.ts"
import { useLitArrivals } from "./arrivals.ts"

/**
 * Serves both as the limit sent and as the divisor for the page count; the two must agree.
 */
const PAGE_SIZE = 25
const SEARCH_DEBOUNCE_MS = 300

type Filters = Omit<AgentOrdersQuery, "limit">
const INITIAL_FILTERS: Filters = { status: "pending", search: "", from: "", to: "", page: 1 }

/**
 * The whole order travels with the change so that a failure can name it; the update itself sends
 * only the status and the note, beside the order's id.
 */
interface StatusChange {
  order: AgentOrder
  status: AgentOrderStatus
  note?: string
}

export const refreshAgentOrders = () => refresh(AGENT_ORDERS_KEYS.all)

export function useAgentOrdersReport() {
  const [address, setAddress] = useSearchParams()
  const askedId = readId(address.get("order"))
  // An order reached by address may no longer be pending, so the first read already covers every
  // status.
  const [filters, setFilters] = useState<Filters>({
    ...INITIAL_FILTERS,
    ...(askedId && { status: "all" }),
  })
  const [selectedId, setSelectedId] = useState(askedId)
  const [failure, setFailure] = useState<{ order: AgentOrder; text: string }>()

  // An order that a notice leads to, also while the page is open.
  useEffect(() => {
    if (!askedId) return
    setSelectedId(askedId)
    // It may be newer than the list on screen, which would put another order in its place.
    void refreshAgentOrders()
    // Returning the same object when the status is already "all" spares a render and leaves the
    // current page alone.
    setFilters((last) => (last.status === "all" ? last : { ...last, status: "all", page: 1 }))
    setAddress(
      (query) => {
        // Once the parameter is gone askedId is empty and the effect stops at its first line, so a
        // later notice for the same order works again. Replacing the entry keeps the way back from
        // reopening the order.
        query.delete("order")
        return query
      },
      { replace: true },
    )
  }, [askedId, setAddress])

  const { status, from, to, page } = filters
  // A range needs both ends. With only one date filled in, the request carries two empty strings,
  // so its key stays the same and nothing is read again.
  const rangeApplies = status !== "pending" && Boolean(from && to)
  const request: AgentOrdersQuery = {
    ...{ status, page, limit: PAGE_SIZE },
    search: useDebouncedValue(filters.search.trim(), SEARCH_DEBOUNCE_MS),
    ...(rangeApplies ? { from, to } : { from: "", to: "" }),
  }
  const { data, error, isLoading, isFetching, isPlaceholderData, refetch } = useQuery({
    queryKey: AGENT_ORDERS_KEYS.list(request),
    queryFn: () => getAgentOrders(request),
    placeholderData: keepPreviousData,
    meta: { inSnapshot: false },
  })
  const orders = data?.items ?? []
  // An empty list still has one page, which keeps the page number from being corrected to 0.
  const pageCount = Math.max(1, Math.ceil((data?.total_count ?? 0) / PAGE_SIZE))

  // What is still being read decides nothing: the order that a notice leads to may come with it.
  const settled = isFetching || error ? undefined : data
  // The request is a new object on every render; its text is equal whenever its values are, so it
  // can serve as a memo dependency and be compared between reads.
  const requested = JSON.stringify(request)
  const view = useMemo(
    () => settled && { request: requested, ids: settled.items.map(({ id }) => id) },
    [settled, requested],
  )
  if (view) {
    // State is set during render, so each condition must be false on the next pass. If the only
    // order of page 2 is dismissed, 25 remain, the count falls to 1 and the page follows.
    // Otherwise a selection that is not in the list moves to the first order, or to undefined when
    // the list is empty, where the first comparison ends the loop.
    if (page > pageCount) setFilters({ ...filters, page: pageCount })
    else if (selectedId !== view.ids[0] && !view.ids.some((id) => id === selectedId))
      setSelectedId(view.ids[0])
  }

  const change = useMutation({
    mutationFn: ({ order, ...changed }: StatusChange) => updateAgentOrderStatus(order.id, changed),
    onError: (refusal: ApiError, { order }) =>
      setFailure({
        order,
        text: failureText(refusal, "No se pudo actualizar el pedido. Inténtalo de nuevo."),
      }),
    // Awaited: until the order is read again its buttons would offer the same once more.
    onSettled: refreshAgentOrders,
  })
  // The promise resolves to whether the change succeeded and does not reject on a refusal, whose
  // text onError has already stored.
  const changeStatus = (changed: StatusChange) => {
    setFailure(undefined)
    return change.mutateAsync(changed).then(
      () => true,
      () => false,
    )
  }

  const takeToTill = async (order: AgentOrder) => {
    setFailure(undefined)
    // A rejected call is given the shape of a refused one, so both are handled by the same line
    // below.
    const { success, message } = await bridge()
      .pos.openWithAgentOrder(order.id)
      .catch((problem: Error) => ({ success: false, message: problem.message }))
    // Of that one the user has been told.
    if (!success && message && message !== MAX_WINDOWS_REACHED) setFailure({ order, text: message })
  }

  return {
    filters,
    // The page is reset before the change is spread: a new status starts at page 1, while { page:
    // 3 } still goes to page 3.
    setFilter: (changed: Partial<Filters>) => setFilters({ ...filters, page: 1, ...changed }),
    rangeApplies,
    isFiltered: request.search !== "" || rangeApplies,
    orders,
    summary: data?.summary,
    totalCount: data?.total_count ?? 0,
    pageCount,
    reading: {
      ...{ data, error, isFetching, isOfOtherFilters: isPlaceholderData },
      /** Nothing to show yet; an empty list that was read for other filters says nothing of these. */
      loading: isLoading || (isPlaceholderData && orders.length === 0),
      fetchReport: () => void refetch(),
    },
    selected: orders.find(({ id }) => id === selectedId),
    select: (id: number) => {
      setSelectedId(id)
      setFailure(undefined)
    },
    litIds: useLitArrivals(view),
    changeStatus,
    changingId: change.isPending ? change.variables.order.id : undefined,
    takeToTill,
    failure,
  }
}
