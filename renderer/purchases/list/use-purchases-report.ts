import { useQuery } from "@tanstack/react-query"
import { useMemo, useState } from "react"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { UNPAGED } from "../../shell/http/query-client.ts"
import { getPurchases, PURCHASES_QUERY_KEYS } from "../purchase-service.ts"
import {
  DEFAULT_FILTERS,
  type PurchaseFilters,
  type PurchaseListView,
  purchaseFinder,
  summarizePurchases,
} from "./purchase-list.ts"

const NO_PURCHASES: PurchaseView[] = []

/** What is chosen to be shown, without a search and within one. */
const DEFAULT_VIEWS: Record<"listed" | "searched", PurchaseListView> = { listed: "OWED", searched: "ALL" }

const usePurchasesQuery = (showAll: boolean) =>
  useQuery({
    ...UNPAGED,
    queryKey: PURCHASES_QUERY_KEYS.list(showAll),
    queryFn: () => getPurchases({ showAll }),
  })

/** From the reply to the rows that the toolbar leaves, and what they come to. */
export function usePurchasesReport() {
  const [filters, setFilters] = useState(DEFAULT_FILTERS)
  const isSearching = filters.search.trim() !== ""
  // An invoice that was paid is looked for by its number too, so a search begins among all of them.
  const [views, setViews] = useState(DEFAULT_VIEWS)
  const place = isSearching ? "searched" : "listed"
  const view = views[place]
  const query = usePurchasesQuery(view === "ALL")
  const { data, isLoading, isFetching } = query
  const find = useMemo(() => purchaseFinder(data ?? NO_PURCHASES), [data])
  const purchases = useMemo(() => find(filters, view), [find, filters, view])
  return {
    filters,
    changeFilters: (changes: Partial<PurchaseFilters>) => {
      setFilters((last) => ({ ...last, ...changes }))
      if (changes.search?.trim() === "") setViews(({ listed }) => ({ ...DEFAULT_VIEWS, listed }))
    },
    view,
    setView: (view: PurchaseListView) => setViews((last) => ({ ...last, [place]: view })),
    purchases,
    summary: useMemo(() => summarizePurchases(purchases), [purchases]),
    isNarrowed: view !== "OWED" || filters.dateFrom !== "" || filters.dateTo !== "" || isSearching,
    isLoading,
    isFetching,
    query,
  }
}

export type PurchasesReport = ReturnType<typeof usePurchasesReport>
