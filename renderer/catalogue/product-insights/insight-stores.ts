import { createFormStore } from "../../shell/forms/form-store.ts"

/** `openFor` takes the product. */
export const useSalesHistoryStore = createFormStore<unknown, { id: number; name: string }>()

/** `openFor` takes the product's id. */
export const usePriceComparisonStore = createFormStore<unknown, number>()
