import type { RestaurantTable, Salon } from "../../../../common/sales/restaurant.ts"
import { createFormStore } from "../../../shell/forms/form-store.ts"

/** About the salon to rename, or about none: a new one. */
export const useSalonFormStore = createFormStore<unknown, Salon>()
/** About the table to change, or the salon to which a new one will belong; about neither, it is a loose one. */
export const useTableFormStore = createFormStore<unknown, { table?: RestaurantTable; salonId?: number }>()
/** About the salon that gets a loose table. */
export const useAttachModalStore = createFormStore<unknown, Salon>()
