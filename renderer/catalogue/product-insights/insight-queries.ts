import { useQuery } from "@tanstack/react-query"
import type {
  PriceComparison,
  ProductSalesHistory,
  SupplierProductHistory,
} from "../../../common/catalogue/product-histories.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { UNPAGED } from "../../shell/http/query-client.ts"

export const useItemSalesHistory = (itemId: number) =>
  useQuery({
    ...UNPAGED,
    queryKey: ["item-sales-history", itemId],
    queryFn: () => payloadOf(api.get<ProductSalesHistory>(`/inventory/${itemId}/sales-history`)),
  })

export const usePriceComparison = (productId: number) =>
  useQuery({
    queryKey: ["price-comparison", productId],
    queryFn: () => payloadOf(api.get<PriceComparison>(`/inventory/${productId}/price-comparison`)),
    meta: { inSnapshot: false },
  })

export const useSupplierProductHistory = (productId: number, supplierId: number) =>
  useQuery({
    queryKey: ["supplier-product-history", productId, supplierId],
    queryFn: async () => {
      const path = `/inventory/${productId}/supplier-history/${supplierId}`
      return (await payloadOf(api.get<SupplierProductHistory>(path))).history
    },
    meta: { inSnapshot: false },
  })
