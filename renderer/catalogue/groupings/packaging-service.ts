/*
 * Binds the shared grouping service to the packagings path and makes each value a number, so that
 * "12.50" from the list or from a save is 12.5 before the cache or a form gets it.
 */
import type { PackagingPayload } from "../../../common/catalogue/product-requests.ts"
import type { PackagingRow } from "../../../common/catalogue/products.ts"
import { INVENTORY_QUERY_KEYS } from "../../shell/catalogue/inventory-queries.ts"
import { groupingService } from "./grouping-service.ts"

export const packagingService = groupingService<PackagingRow, PackagingPayload>(
  "/packagings",
  { list: INVENTORY_QUERY_KEYS.packagings, products: INVENTORY_QUERY_KEYS.packagingProducts },
  // The cloud service may send the value as text.
  (packaging) => ({ ...packaging, value: Number(packaging.value) }),
)

export const { useList: usePackagings, useSave: usePackagingMutation } = packagingService
