import type { RefObject } from "react"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { createFormStore } from "../../shell/forms/form-store.ts"

/** `openFor` takes the product of the row; a presentation leads to the sheet of its base. */
export const useAssistantProfileStore = createFormStore<unknown, NormalizedProduct>()

/** Whether the dialog may close now; the form inside decides. */
export type CloseGuard = RefObject<() => boolean>
