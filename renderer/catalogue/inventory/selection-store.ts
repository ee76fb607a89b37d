import { create } from "zustand"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"

interface InventoryBulkStore {
  /** Also those that the search or the filters hide. */
  selectedIds: number[]
  /** The bar's switch. It starts as the first selected row has it, and then stays as the person leaves it. */
  showInPosValue: boolean
  select: (ids: number[], shownRows: NormalizedProduct[]) => void
  setShowInPos: (value: boolean) => void
  clear: () => void
}

export const useInventoryBulkStore = create<InventoryBulkStore>((set) => ({
  selectedIds: [],
  showInPosValue: true,
  select: (ids, shownRows) =>
    set(({ selectedIds, showInPosValue }) => {
      if (selectedIds.length > 0) return { selectedIds: ids }
      const first = shownRows.find(({ id }) => id === ids[0])
      return { selectedIds: ids, showInPosValue: first?.show_in_pos ?? showInPosValue }
    }),
  setShowInPos: (showInPosValue) => set({ showInPosValue }),
  clear: () => set({ selectedIds: [] }),
}))
