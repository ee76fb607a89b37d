import { handle } from "../../service-access/bridge/channels.ts"
import { readId } from "../../service-access/rest/request-values.ts"
import { getActivePosMode, hasSalesWindows } from "./active-pos-mode.ts"
import { createPurchaseWindow } from "./child-windows.ts"
import { CountedWindows } from "./counted-windows.ts"

const MAX_PURCHASE_WINDOWS = 5

const purchaseWindows = new CountedWindows("Compras", MAX_PURCHASE_WINDOWS)

/** A window shows nothing by itself: what its screen reads and writes is checked request by request. */
export function registerPurchaseWindowChannels(): void {
  handle("purchase:open-window", {
    access: "signed-in",
    run: ([wanted]) => {
      if (!hasSalesWindows(getActivePosMode()))
        return { success: false, message: "Compras no disponible para prestamistas" }
      // Ids only: they become part of a route.
      const [purchaseId, supplierId] = [readId(wanted?.purchaseId), readId(wanted?.supplierId)]
      return purchaseWindows.openOnce({ purchaseId, supplierId }, () =>
        createPurchaseWindow(purchaseId, supplierId),
      )
    },
  })
  handle("purchase:get-window-count", { access: "public", run: () => purchaseWindows.usage })
  handle("purchase:close-window", { access: "public", run: (_, window) => void window.close() })
}
