import { useEffect, useRef } from "react"
import { useParams } from "react-router"
import { dueKeyFromInstant } from "../../../../common/purchasing/payment-due.ts"
import type { PurchaseView } from "../../../../common/purchasing/purchases.ts"
import { usePurchaseById } from "../../purchase-service.ts"
import { usePurchaseStore } from "../purchase-store.ts"

const toEntered = (purchase: PurchaseView) => ({
  supplier: { id: purchase.supplier_id, legal_name: purchase.supplier_name },
  lines: purchase.lines.map(
    ({ id, purchase_id: _purchase, supplier_id: _supplier, created_at: _created, ...line }) => ({
      ...line,
      id: String(id),
    }),
  ),
  notes: purchase.notes ?? "",
  transport: {
    carrierId: purchase.carrier_id,
    transportCost: purchase.transport_cost,
    totalKilos: purchase.total_kilos,
  },
  invoiceDate: new Date(purchase.invoice_date),
  invoiceNumber: purchase.invoice_number,
  paymentDueDate: dueKeyFromInstant(purchase.payment_due_at),
})

/** The purchase that the address names, put into the editor once: no later read undoes what was typed. */
export function usePurchaseEditMode() {
  const id = Number(useParams().id)
  const isEdit = id > 0
  const { data: purchase, error, refetch } = usePurchaseById(isEdit ? id : null)

  const hydratedId = useRef<number>(undefined)
  useEffect(() => {
    if (!purchase || hydratedId.current === purchase.id) return
    hydratedId.current = purchase.id
    usePurchaseStore.getState().hydrateFromPurchase(toEntered(purchase))
  }, [purchase])

  return { isEdit, purchase, error, refetch }
}
