import { keepPreviousData, useMutation, useQuery } from "@tanstack/react-query"
import type {
  BulkImportResult,
  DuplicateReply,
  ProductCreateReply,
  ProductImportItem,
  ProductPayload,
  ProductUpdateReply,
  QuickProductPayload,
} from "../../common/catalogue/product-requests.ts"
import type { NormalizedProduct } from "../../common/catalogue/products.ts"
import { INVENTORY_QUERY_KEYS, invalidateInventoryQueries } from "../shell/catalogue/inventory-queries.ts"
import { api, payloadOf } from "../shell/http/api.ts"
import { queryClient } from "../shell/http/query-client.ts"

const NO_PRODUCTS: NormalizedProduct[] = []

export const getProducts = (include_archived: boolean) =>
  payloadOf(
    api.get<NormalizedProduct[]>("/inventory", { params: { include_archived: include_archived || null } }),
  )

export const getProductById = (id: number) => payloadOf(api.get<NormalizedProduct>(`/inventory/${id}`))

const createProduct = (payload: ProductPayload) =>
  payloadOf(api.post<ProductCreateReply>("/inventory", payload))

const updateProduct = (id: number, payload: ProductPayload) =>
  payloadOf(api.put<ProductUpdateReply>(`/inventory/${id}`, payload))

/** Out of the till and without stock, at a price that is its cost: a product that a purchase brings for the first time. */
export const createQuickProduct = (payload: QuickProductPayload) =>
  payloadOf(api.post<NormalizedProduct>("/inventory/quick", payload))

export const duplicateProduct = (id: number) =>
  payloadOf(api.post<DuplicateReply>(`/inventory/${id}/duplicate`))

export const archiveItems = (payload: { ids: number[] }) => payloadOf(api.put("/inventory/archive", payload))

export const updateShowInPos = (payload: { ids: number[]; show_in_pos: boolean }) =>
  payloadOf(api.put("/inventory/show-in-pos", payload))

export const bulkImportProducts = (payload: { items: ProductImportItem[] }) =>
  payloadOf(api.post<BulkImportResult>("/inventory/bulk", payload))

const productsQuery = (include_archived: boolean) => ({
  queryKey: [...INVENTORY_QUERY_KEYS.products, { include_archived }] as const,
  queryFn: () => getProducts(include_archived),
  // A large catalogue would fill the window's storage, which the till needs for its own list.
  meta: { inSnapshot: false },
})

/** The whole catalogue: newest first, each base followed by its presentations. Empty until it arrives. */
export function useProducts({ include_archived = false } = {}) {
  const { data, isPending, error, refetch } = useQuery({
    ...productsQuery(include_archived),
    placeholderData: keepPreviousData,
  })
  return { data: data ?? NO_PRODUCTS, isLoading: isPending, error, refetch }
}

/** The same list for a handler, which reads it only where the page's own has grown old. */
export const readProducts = () => queryClient.fetchQuery(productsQuery(false))

/** One product as it is stored now: what an earlier read left in the cache never counts. */
export function useProductById(id: number | null | undefined, refetchInterval: number | false = false) {
  const { data, isFetchedAfterMount, isError } = useQuery({
    queryKey: INVENTORY_QUERY_KEYS.product(id ?? 0),
    queryFn: () => getProductById(id!),
    enabled: Boolean(id),
    refetchInterval,
    staleTime: 0,
    gcTime: 0,
  })
  return { data: isFetchedAfterMount && !isError ? data : undefined, isError: isFetchedAfterMount && isError }
}

/** Creates a product, or updates the one with the given id. */
export const useProductMutation = () =>
  useMutation({
    mutationFn: ({ payload, id }: { payload: ProductPayload; id: number | null }): Promise<{ id: number }> =>
      id ? updateProduct(id, payload) : createProduct(payload),
    onSuccess: () => void invalidateInventoryQueries(),
  })
