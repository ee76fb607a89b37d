import type { CategoryRow, PackagingRow } from "../../common/catalogue/products.ts"
import { createFormStore } from "../shell/forms/form-store.ts"

export const useInventoryFormStore = createFormStore()
export const useVariantFormStore = createFormStore()
export const useComboFormStore = createFormStore()
export const usePackagingFormStore = createFormStore<PackagingRow>()
export const useCategoryFormStore = createFormStore<CategoryRow>()
