import { type QueryClient, useQuery, useQueryClient } from "@tanstack/react-query"
import { useEffect } from "react"
import type { PosCatalogItem, PosCustomer, PosPaymentBank } from "../../../common/treasury/till-data.ts"
import { api, payloadOf } from "../http/api.ts"

const PREFETCH_FRESH_MS = 5 * 60_000
/** Long enough for a till that opens hours after the dashboard to find its products at once. */
const KEEP_MS = 24 * 60 * 60_000

export const getPosItems = () => payloadOf(api.get<PosCatalogItem[]>("/pos-data/items"))
export const getPosCustomers = () => payloadOf(api.get<PosCustomer[]>("/pos-data/customers"))
const getPosPaymentBanks = () => payloadOf(api.get<PosPaymentBank[]>("/pos-data/payment-banks"))

/** What a till reads from the cache when it opens. */
const POS_INITIAL_QUERIES = [
  { queryKey: ["pos-items"], queryFn: getPosItems },
  { queryKey: ["customers"], queryFn: getPosCustomers },
  { queryKey: ["payment-banks"], queryFn: getPosPaymentBanks },
]

export const usePaymentBanks = () => {
  const { data: banks = [] } = useQuery({ queryKey: ["payment-banks"], queryFn: getPosPaymentBanks })
  return { banks }
}

const prefetchPOSData = (queryClient: QueryClient) => {
  for (const query of POS_INITIAL_QUERIES) {
    queryClient.prefetchQuery<unknown>({ ...query, staleTime: PREFETCH_FRESH_MS, gcTime: KEEP_MS })
  }
}

/** Loads the till's data while the person is still at the dashboard. */
export const usePrefetchPOSData = (enabled = true) => {
  const queryClient = useQueryClient()
  useEffect(() => {
    if (enabled) prefetchPOSData(queryClient)
  }, [enabled, queryClient])
}
