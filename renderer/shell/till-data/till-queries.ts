import { replaceEqualDeep, useQuery } from "@tanstack/react-query"
import { useEffect } from "react"
import type { PosCatalogItem, PosCustomer, PosPaymentBank } from "../../../common/treasury/till-data.ts"
import { api, payloadOf } from "../http/api.ts"
import { queryClient } from "../http/query-client.ts"

/** Kept long enough for a till that opens hours after the dashboard to find its products at once. */
const KEEPING = {
  staleTime: 5 * 60_000,
  gcTime: 24 * 60 * 60_000,
  refetchOnWindowFocus: true,
}

const getPosItems = () => payloadOf(api.get<PosCatalogItem[]>("/pos-data/items"))
const getPosCustomers = () => payloadOf(api.get<PosCustomer[]>("/pos-data/customers"))
const getPosPaymentBanks = () => payloadOf(api.get<PosPaymentBank[]>("/pos-data/payment-banks"))

/**
 * Rows that did not change stay the same objects, so only the others are drawn and searched anew. They are compared by
 * id: a new row moves all others down the list.
 */
function keepUnchangedRows(before: unknown, read: unknown) {
  if (!before) return read
  const old = before as { id: number }[]
  const byId = new Map(old.map((row) => [row.id, row]))
  const rows = (read as typeof old).map((row) => replaceEqualDeep(byId.get(row.id), row))
  return rows.length === old.length && rows.every((row, index) => row === old[index]) ? old : rows
}

export const POS_ITEMS_QUERY = {
  ...KEEPING,
  queryKey: ["pos-items"] as const,
  queryFn: getPosItems,
  structuralSharing: keepUnchangedRows,
}
export const POS_CUSTOMERS_QUERY = {
  ...KEEPING,
  queryKey: ["customers"] as const,
  queryFn: getPosCustomers,
  structuralSharing: keepUnchangedRows,
}
const PAYMENT_BANKS_QUERY = { ...KEEPING, queryKey: ["payment-banks"] as const, queryFn: getPosPaymentBanks }

/** What a till reads from the cache when it opens. */
const POS_INITIAL_QUERIES = [POS_ITEMS_QUERY, POS_CUSTOMERS_QUERY, PAYMENT_BANKS_QUERY]

export const usePaymentBanks = () => {
  const { data: banks } = useQuery(PAYMENT_BANKS_QUERY)
  // While they load, or can't be read, nobody knows whether there are any.
  return { banks: banks ?? [], hasNone: banks?.length === 0 }
}

/** Loads the till's data while the person is still at the dashboard. */
export const usePrefetchPOSData = (enabled = true) => {
  useEffect(() => {
    if (!enabled) return
    for (const query of POS_INITIAL_QUERIES) queryClient.prefetchQuery<unknown>(query)
  }, [enabled])
}
