import type { CategoryRow, PackagingRow } from "../../common/catalogue/products.ts"
import { createFormStore } from "../shell/forms/form-store.ts"

export const useInventoryFormStore = createFormStore()
/** With what somebody has already said of a new presentation. */
export const useVariantFormStore = createFormStore<
  unknown,
  { parent_id: number; packaging_id?: number | null }
>()
export const useComboFormStore = createFormStore()
export const usePackagingFormStore = createFormStore<PackagingRow>()
export const useCategoryFormStore = createFormStore<CategoryRow>()
