/*
 * Reads and writes suppliers over the HTTP api and keeps the query keys under which the replies
 * are cached. Screens read through the hooks, while the form calls getSupplierById and
 * saveSupplier directly. Both writes end in refreshSuppliers, so that lists, figures and single
 * suppliers follow a change.
 */
import { useQuery } from "@tanstack/react-query"
import type {
  SupplierAnalytics,
  SupplierPayload,
  SupplierView,
} from "../../../common/purchasing/suppliers.ts"
import { createFormStore } from "../../shell/forms/form-store.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { refresh } from "../../shell/operations/refresh.ts"

export const SUPPLIER_QUERY_KEYS = {
  suppliers: ["suppliers"] as const,
  // The id comes second, so that ["supplier"] alone is a prefix of every supplier's key.
  supplier: (id: number) => ["supplier", id] as const,
  analytics: ["suppliers-analytics"] as const,
}

export const useSupplierFormStore = createFormStore<SupplierView>()

/** The cloud service may send amounts as texts. */
const readBalances = (supplier: SupplierView): SupplierView => ({
  ...supplier,
  accumulated_debt: Number(supplier.accumulated_debt) || 0,
  credit_balance: Number(supplier.credit_balance) || 0,
})

/** Those that are not archived, newest first. */
export const getSuppliers = async () =>
  (await payloadOf(api.get<SupplierView[]>("/suppliers"))).map(readBalances)

/**
 * Unlike getSuppliers, this leaves the amounts as they came; valuesOf takes none of them.
 */
export const getSupplierById = (id: number) => payloadOf(api.get<SupplierView>(`/suppliers/${id}`))

const getSuppliersAnalytic = () => payloadOf(api.get<SupplierAnalytics>("/suppliers/analytics"))

export const useSuppliers = (options: { enabled?: boolean; staleTime?: number } = {}) =>
  useQuery({
    queryKey: SUPPLIER_QUERY_KEYS.suppliers,
    queryFn: getSuppliers,
    meta: { inSnapshot: false },
    ...options,
  })

export const useSuppliersAnalytic = () =>
  useQuery({ queryKey: SUPPLIER_QUERY_KEYS.analytics, queryFn: getSuppliersAnalytic })

/**
 * Without an id the query is disabled and rests under the key of id 0, which is why queryFn may
 * assert that id is there.
 */
export const useSupplierById = (id: number | null | undefined) =>
  useQuery({
    queryKey: SUPPLIER_QUERY_KEYS.supplier(id ?? 0),
    queryFn: () => getSupplierById(id!),
    enabled: Boolean(id),
    meta: { inSnapshot: false },
  })

const refreshSuppliers = () =>
  refresh(SUPPLIER_QUERY_KEYS.suppliers, SUPPLIER_QUERY_KEYS.analytics, ["supplier"])

/** Creates the supplier, or changes the one with the given id. */
export async function saveSupplier(supplier: SupplierPayload, id?: number | null) {
  const saved = await payloadOf<SupplierView>(
    id ? api.put(`/suppliers/${id}`, supplier) : api.post("/suppliers", supplier),
  )
  // Reached once the request has succeeded; a rejected one throws above and leaves the cached
  // replies alone.
  refreshSuppliers()
  return saved
}

export async function archiveSupplier(id: number) {
  await api.put(`/suppliers/${id}/archive`)
  refreshSuppliers()
}
