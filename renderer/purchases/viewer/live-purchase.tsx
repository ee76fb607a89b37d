/*
 * Hands the state of a purchase query to the shared loader, with a waiting text and a failure
 * block that puts a close button under the notice, so that a viewer which can't load can still be
 * left. The dialog and the separate window both pass their content through it.
 */
import type { ReactNode } from "react"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { WaitingMessage } from "../../shell/frame/waiting-message.tsx"
import { Button } from "../../shell/kit/button.tsx"
import type { usePurchaseById } from "../purchase-service.ts"

/** A purchase once it is read; or why it can't be. */
export function LivePurchase({
  reading,
  onClose,
  children,
}: {
  reading: ReturnType<typeof usePurchaseById>
  onClose: () => void
  /**
   * A function and not ready elements, since there is no purchase to draw until the query has
   * answered.
   */
  children: (purchase: PurchaseView) => ReactNode
}) {
  return (
    <Loaded
      query={reading}
      what="la compra"
      waiting={<WaitingMessage>Cargando compra...</WaitingMessage>}
      failed={(notice) => (
        <div className="grid gap-4 p-6">
          {notice}
          <Button variant="outline" className="justify-self-end" onClick={onClose}>
            Cerrar
          </Button>
        </div>
      )}
    >
      {children}
    </Loaded>
  )
}
