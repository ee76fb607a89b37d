/*
 * Opens delivery windows on request, at most five at once, and lets a window ask for its own
 * closing. One CountedWindows serves all requests.
 */
import { handle } from "../../service-access/bridge/channels.ts"
import { readId } from "../../service-access/rest/request-values.ts"
import { createDeliveryWindow } from "./child-windows.ts"
import { CountedWindows } from "./counted-windows.ts"

const MAX_DELIVERY_WINDOWS = 5

const deliveryWindows = new CountedWindows("Domicilios", MAX_DELIVERY_WINDOWS)

export function registerDeliveryController(): void {
  handle("delivery:open-window", {
    access: "signed-in",
    // An id only: it becomes part of a route.
    run: ([wanted]) => {
      const invoiceId = readId(wanted?.invoiceId)
      // A second request for invoice 8 focuses its window while that loads; afterwards it opens
      // another.
      return deliveryWindows.openOnce({ invoiceId }, () => createDeliveryWindow(invoiceId))
    },
  })
  handle("delivery:close-window", { access: "public", run: (_, window) => void window.close() })
}
