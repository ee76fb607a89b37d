import { useState } from "react"
import type { PurchaseView } from "../../../../common/purchasing/purchases.ts"
import { bridge } from "../../../shell/bridge.ts"
import { failureText } from "../../../shell/http/api-error.ts"
import { answerUnlessDone } from "../../../shell/operations/is-done.ts"
import { useOperationKeys } from "../../../shell/operations/operation-keys.ts"
import { refresh } from "../../../shell/operations/refresh.ts"
import { purchaseChanged } from "../../purchase-changed.ts"
import { createPurchase, updatePurchase } from "../../purchase-service.ts"
import type { PurchaseEditConfirmResult } from "../confirm/edit-purchase-confirm-modal.tsx"
import { usePurchaseStore } from "../purchase-store.ts"
import { createPayload, updatePayload } from "./purchase-payloads.ts"

/** Why the cart cannot be saved yet. */
export function validatePurchase(total: number): string | undefined {
  const { supplier, lines } = usePurchaseStore.getState()
  if (!supplier) return "Debes seleccionar un proveedor antes de guardar la compra"
  if (lines.length === 0) return "Agrega al menos un producto a la compra"
  if (total <= 0) return "El total de la compra debe ser mayor a cero"
}

/** From the confirmation to the stored purchase. `stored` is the one being edited. */
export function usePurchaseSaveFlow(stored: PurchaseView | undefined) {
  const [isConfirming, setConfirming] = useState(false)
  const [confirmError, setConfirmError] = useState<string | null>(null)
  const [savedPurchaseId, setSavedPurchaseId] = useState<number | null>(null)
  const { ensureOperationId, rotateOperationId } = useOperationKeys<"purchase">()

  const send = async (work: () => Promise<void>, fallback: string) => {
    const { isProcessing, setIsProcessing, resetPurchase } = usePurchaseStore.getState()
    if (isProcessing) return
    setConfirmError(null)
    setIsProcessing(true)
    try {
      await work()
      rotateOperationId("purchase")
      setConfirming(false)
      resetPurchase()
    } catch (failure) {
      setIsProcessing(false)
      setConfirmError(failureText(failure, fallback))
    }
  }

  const handleCreateConfirm = async () => {
    const entered = usePurchaseStore.getState()
    const { supplier } = entered
    if (!supplier) return
    let wasStored = false
    await send(async () => {
      const payload = createPayload(supplier.id, entered)
      const client_operation_id = ensureOperationId("purchase", payload)
      const created = await answerUnlessDone(createPurchase({ ...payload, client_operation_id }))
      if (created) {
        purchaseChanged(created)
        setSavedPurchaseId(created.id)
      } else {
        refresh("purchases")
        wasStored = true
      }
    }, "No se pudo registrar la compra")
    // Its reply was lost, and with it what the viewer would show.
    if (wasStored) {
      await bridge().dialog.alert("La compra ya había quedado registrada.", "info", "Compra registrada")
    }
  }

  const handleEditConfirm = async (result: PurchaseEditConfirmResult) => {
    if (!stored) return
    let isSaved = false
    await send(async () => {
      const payload = updatePayload(stored, usePurchaseStore.getState(), result)
      const client_operation_id = ensureOperationId("purchase", payload)
      await answerUnlessDone(updatePurchase(stored.id, { ...payload, client_operation_id }))
      refresh("purchases", "money", "stock")
      isSaved = true
    }, "No se pudo actualizar la compra")
    if (!isSaved) return
    const text = `La compra ${stored.purchase_number} se actualizó correctamente.`
    await bridge().dialog.alert(text, "info", "Compra actualizada")
    await bridge().purchase.closeWindow()
  }

  return {
    isConfirming,
    confirmError,
    openConfirmFlow: () => {
      setConfirmError(null)
      setConfirming(true)
    },
    cancelConfirm: () => {
      if (!usePurchaseStore.getState().isProcessing) setConfirming(false)
    },
    handleCreateConfirm,
    handleEditConfirm,
    savedPurchaseId,
    /** Leaves the cart alone: where purchases show in their own window, the next one may have begun. */
    clearSavedPurchase: () => setSavedPurchaseId(null),
  }
}
