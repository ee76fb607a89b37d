/*
 * Loads a stored purchase into the purchase store when the address carries a positive id. The
 * snapshot in the state and the content of the store are set together by fill, both on the first
 * read and on loadAgain.
 */
import { useCallback, useEffect, useState } from "react"
import { useParams } from "react-router"
import { dueKeyFromInstant } from "../../../../common/purchasing/payment-due.ts"
import type { PurchaseView } from "../../../../common/purchasing/purchases.ts"
import { getPurchaseById, usePurchaseById } from "../../purchase-service.ts"
import { usePurchaseStore } from "../purchase-store.ts"

/**
 * Leaves out what belongs to the stored line alone and turns its numeric id into text for the
 * cart. The payload drops that id again.
 */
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

/**
 * Puts the purchase that the address names into the editor, once: a later read would undo what was typed. The edit is
 * compared with the purchase as it was then.
 */
export function usePurchaseEditMode() {
  const id = Number(useParams().id)
  // Without an id in the address Number gives NaN, which is not above 0, so the window enters a
  // new purchase.
  const isEdit = id > 0
  const { data: read, error, refetch } = usePurchaseById(isEdit ? id : null)

  const [purchase, setPurchase] = useState<PurchaseView>()
  const fill = useCallback((purchase: PurchaseView) => {
    setPurchase(purchase)
    usePurchaseStore.getState().hydrateFromPurchase(toEntered(purchase))
  }, [])
  useEffect(() => {
    // Compares ids and not contents, so a repeated read of the same purchase leaves the editor as
    // it is.
    if (read && read.id !== purchase?.id) fill(read)
  }, [read, purchase, fill])

  // Calls fill directly and so replaces what was typed, even for the same id. A failed read
  // rejects before anything is replaced, and the caller has to report it.
  const loadAgain = async () => fill(await getPurchaseById(id))
  return { isEdit, purchase, error, refetch, loadAgain }
}
