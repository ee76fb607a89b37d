import type { ReactNode } from "react"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { WaitingMessage } from "../../shell/frame/waiting-message.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { usePurchaseById } from "../purchase-service.ts"

/** A purchase as it is stored, through all its changes, from whichever window; or why it can't be read. */
export function LivePurchase({
  id,
  onClose,
  children,
}: {
  id: number | undefined
  onClose: () => void
  children: (purchase: PurchaseView) => ReactNode
}) {
  const { data: purchase, error, refetch } = usePurchaseById(id ?? null)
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
