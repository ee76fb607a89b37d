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
import { toastFailure } from "../shell/forms/alert-failure.ts"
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

/** A product that a purchase brings for the first time: without stock, and for sale once it has a price. */
export async function createQuickProduct(payload: QuickProductPayload): Promise<NormalizedProduct> {
  const created = await payloadOf(api.post<NormalizedProduct>("/inventory/quick", payload))
  const { sale_price } = payload
  const asked = { bar_code: payload.bar_code || null, show_in_pos: Boolean(sale_price) }
  if (created.bar_code === asked.bar_code && created.show_in_pos === asked.show_in_pos) return created
  // The cloud service, and a server of an earlier version, take only name, packaging and cost there.
  const { id, name, cost, packaging_id, prices } = created
  const price = { id: prices[0]?.id, sale_price: sale_price || cost }
  try {
    await updateProduct(id, { name, cost, packaging_id, ...asked, is_purchasable: true, prices: [price] })
    return { ...created, ...asked }
  } catch (failure) {
    toastFailure(failure, "El producto se creó sin su código ni su precio.")
    return created
  }
}

export const duplicateProduct = (id: number) =>
  payloadOf(api.post<DuplicateReply>(`/inventory/${id}/duplicate`))

export const archiveItems = (payload: { ids: number[] }) => payloadOf(api.put("/inventory/archive", payload))

export const updateShowInPos = (payload: { ids: number[]; show_in_pos: boolean }) =>
  payloadOf(api.put("/inventory/show-in-pos", payload))

export const bulkImportProducts = (payload: { items: ProductImportItem[] }) =>
  payloadOf(api.post<BulkImportResult>("/inventory/bulk", payload))

/** The whole catalogue: newest first, each base followed by its presentations. Empty until it arrives. */
export function useProducts({ include_archived = false } = {}) {
  const { data, isPending, error, refetch } = useQuery({
    queryKey: [...INVENTORY_QUERY_KEYS.products, { include_archived }],
    queryFn: () => getProducts(include_archived),
    placeholderData: keepPreviousData,
    // A large catalogue would fill the window's storage, which the till needs for its own list.
    meta: { inSnapshot: false },
  })
  return { data: data ?? NO_PRODUCTS, isLoading: isPending, error, refetch }
}

/** One product as it is stored now: what an earlier read left in the cache never counts. */
export function useProductById(id: number | null | undefined) {
  const { data, isFetchedAfterMount, isError } = useQuery({
    queryKey: INVENTORY_QUERY_KEYS.product(id ?? 0),
    queryFn: () => getProductById(id!),
    enabled: Boolean(id),
    staleTime: 0,
    gcTime: 0,
  })
  return { data: isFetchedAfterMount && !isError ? data : undefined, isError: isFetchedAfterMount && isError }
}

/** A large catalogue takes its time to be read anew: whoever has just saved a price would see the old one meanwhile. */
async function showSaved(id: number) {
  // If this read fails, that of the list tells why.
  const saved = await getProductById(id).catch(() => undefined)
  if (!saved) return
  queryClient.setQueriesData<NormalizedProduct[]>({ queryKey: INVENTORY_QUERY_KEYS.products }, (products) =>
    products?.map((product) =>
      product.id === id ? { ...saved, last_purchase_date: product.last_purchase_date } : product,
    ),
  )
}

/** Creates a product, or updates the one with the given id. */
export const useProductMutation = () =>
  useMutation({
    mutationFn: ({ payload, id }: { payload: ProductPayload; id: number | null }): Promise<{ id: number }> =>
      id ? updateProduct(id, payload) : createProduct(payload),
    onSuccess: async (_reply, { id }) => {
      if (id) await showSaved(id)
      void invalidateInventoryQueries()
    },
  })
