/*
 * Binds the shared grouping service to the categories path and cache keys; the payload is a union
 * so that the dialog can send a name alone and the switch a flag alone.
 */
import type { CategoryRow } from "../../../common/catalogue/products.ts"
import { INVENTORY_QUERY_KEYS } from "../../shell/catalogue/inventory-queries.ts"
import { groupingService } from "./grouping-service.ts"

export const categoryService = groupingService<CategoryRow, { name: string } | { catalog_visible: boolean }>(
  "/categories",
  { list: INVENTORY_QUERY_KEYS.categories, products: INVENTORY_QUERY_KEYS.categoryProducts },
)

export const { useList: useCategories, useSave: useCategoryMutation } = categoryService
