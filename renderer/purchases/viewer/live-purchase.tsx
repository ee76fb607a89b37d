import type { ReactNode } from "react"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { WaitingMessage } from "../../shell/frame/waiting-message.tsx"
import { Button } from "../../shell/kit/button.tsx"
import type { usePurchaseById } from "../purchase-service.ts"

/** A purchase once it is read; or why it can't be. */
export function LivePurchase({
  reading: { data: purchase, error, refetch },
  onClose,
  children,
}: {
  reading: ReturnType<typeof usePurchaseById>
  onClose: () => void
  children: (purchase: PurchaseView) => ReactNode
}) {
  if (purchase) return children(purchase)
  if (!error) return <WaitingMessage>Cargando compra...</WaitingMessage>
  return (
    <div className="grid gap-4 p-6">
      <LoadFailure what="la compra" error={error} onRetry={refetch} />
      <Button variant="outline" className="justify-self-end" onClick={onClose}>
        Cerrar
      </Button>
    </div>
  )
}
