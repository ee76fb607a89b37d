/*
 * Creates one store for each catalogue form when the module loads. Whoever imports a hook shares
 * that form's state, and code outside the form can open it through getState.
 */
import type { CategoryRow, PackagingRow } from "../../common/catalogue/products.ts"
import { createFormStore } from "../shell/forms/form-store.ts"

/** What somebody has already said of a new presentation. */
export interface BegunPresentation {
  parent_id: number
  packaging_id?: number | null
  sale_price?: number
}

export const useInventoryFormStore = createFormStore()
export const useVariantFormStore = createFormStore<unknown, BegunPresentation>()
export const useComboFormStore = createFormStore()
export const usePackagingFormStore = createFormStore<PackagingRow>()
export const useCategoryFormStore = createFormStore<CategoryRow>()
