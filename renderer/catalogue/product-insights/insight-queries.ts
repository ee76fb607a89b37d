/*
 * Fetches what a product's history dialogs show: its sales, the price at each supplier and the
 * purchases from one supplier. Each hook wraps a request in a cached query whose key holds the ids
 * that its path uses. Two of the requests are also exported as plain functions, for use without a
 * component.
 */
import { useQuery } from "@tanstack/react-query"
import type {
  PriceComparison,
  ProductSalesHistory,
  SupplierProductHistory,
} from "../../../common/catalogue/product-histories.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { UNPAGED } from "../../shell/http/query-client.ts"

/**
 * The product's id is in the key, so opening another product does not show the sales of the one
 * before.
 */
export const useItemSalesHistory = (itemId: number) =>
  useQuery({
    ...UNPAGED,
    queryKey: ["item-sales-history", itemId],
    queryFn: () => payloadOf(api.get<ProductSalesHistory>(`/inventory/${itemId}/sales-history`)),
  })

/**
 * The caller may pass a signal to cancel the request; the hook below passes none.
 */
export const getPriceComparison = (productId: number, signal?: AbortSignal) =>
  payloadOf(api.get<PriceComparison>(`/inventory/${productId}/price-comparison`, { signal }))

export const usePriceComparison = (productId: number) =>
  useQuery({
    queryKey: ["price-comparison", productId],
    queryFn: () => getPriceComparison(productId),
    meta: { inSnapshot: false },
  })

/** Its latest purchases from one supplier, newest first. */
export async function getSupplierHistory(productId: number, supplierId: number, signal?: AbortSignal) {
  const path = `/inventory/${productId}/supplier-history/${supplierId}`
  // The answer wraps the purchases in an object; callers get just the list.
  return (await payloadOf(api.get<SupplierProductHistory>(path, { signal }))).history
}

/**
 * Both ids are in the key, as the same supplier has a different history for each product.
 */
export const useSupplierProductHistory = (productId: number, supplierId: number) =>
  useQuery({
    queryKey: ["supplier-product-history", productId, supplierId],
    queryFn: () => getSupplierHistory(productId, supplierId),
    meta: { inSnapshot: false },
  })
