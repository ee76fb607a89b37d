import type { Salon } from "../../../../common/sales/restaurant.ts"
import { createFormStore } from "../../../shell/forms/form-store.ts"

export const useSalonFormStore = createFormStore()
/** About the salon to which a new table will belong; about none, it is a loose one. */
export const useTableFormStore = createFormStore<unknown, Salon>()
/** About the salon that gets a loose table. */
export const useAttachModalStore = createFormStore<unknown, Salon>()
