import { useState } from "react"
import { purchaseTicketView } from "./purchase-ticket-view.ts"
import { PurchaseTicketViewer } from "./purchase-ticket-viewer.tsx"

/** Shows in this window the purchase that its own window hands back. */
export function PurchaseTicketWindowHost() {
  const [purchaseId, setPurchaseId] = useState<number | null>(null)
  purchaseTicketView.useReturn((returned) => setPurchaseId(returned.purchaseId))
  return <PurchaseTicketViewer purchaseId={purchaseId} onClose={() => setPurchaseId(null)} />
}
