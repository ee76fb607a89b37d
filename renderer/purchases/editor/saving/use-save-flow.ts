import { useState } from "react"
import { conflict } from "../../../../common/business-error.ts"
import type { NormalizedProduct } from "../../../../common/catalogue/products.ts"
import { stateForEdit } from "../../../../common/purchasing/lines.ts"
import { EDIT_OUTDATED, type PurchaseUpdatePayload } from "../../../../common/purchasing/purchase-requests.ts"
import type { PurchaseView } from "../../../../common/purchasing/purchases.ts"
import { DUPLICATE_OPERATION, PURCHASE_CHANGED } from "../../../../common/refusal-codes.ts"
import { bridge } from "../../../shell/bridge.ts"
import { alertFailure, failureAlert } from "../../../shell/forms/alert-failure.ts"
import { ApiError, codeOf, EARLIER_TRY_DONE, failureText } from "../../../shell/http/api-error.ts"
import { refresh } from "../../../shell/operations/refresh.ts"
import { purchaseChanged } from "../../purchase-changed.ts"
import { createPurchase, updatePurchase } from "../../purchase-service.ts"
import { describeSoldBelowCost } from "../../sold-below-cost.ts"
import type { PurchaseEditConfirmResult } from "../confirm/edit-purchase-confirm-modal.tsx"
import { usePurchaseStore } from "../purchase-store.ts"
import { createPayload, updatePayload } from "./purchase-payloads.ts"

/** Why the cart cannot be saved yet. */
export function validatePurchase(total: number, catalogue: readonly NormalizedProduct[]): string | undefined {
  const { supplier, lines } = usePurchaseStore.getState()
  if (!supplier) return "Debes seleccionar un proveedor antes de guardar la compra"
  if (lines.length === 0) return "Agrega al menos un producto a la compra"
  if (total <= 0) return "El total de la compra debe ser mayor a cero"
  // It was entered as a product of its own: ten packs would arrive as ten bottles at the price of packs.
  const converted = catalogue.find(
    ({ id, parent_id }) => parent_id !== null && lines.some((line) => line.product_id === id),
  )
  if (converted) return `«${converted.name}» ya es una presentación: quítalo y agrega su producto base`
}

/** The cloud service compares nothing, so the window does, with what it read to confirm the edit. */
function assertStillStored(stored: PurchaseView, edit: PurchaseUpdatePayload, now: PurchaseView) {
  if (stored.revision) return
  // An edit whose reply was lost may be in already.
  const expected = [stored, { ...edit, status: now.status }].map(stateForEdit)
  if (!expected.includes(stateForEdit(now))) throw conflict(EDIT_OUTDATED, PURCHASE_CHANGED)
}

/** The edit stays in the editor until somebody chooses to load the purchase as it is now. */
async function offerToLoadAgain(message: string, loadAgain: () => Promise<void>) {
  const { response } = await bridge().dialog.show({
    type: "warning",
    title: "La compra cambió",
    message,
    detail: "Tus cambios siguen en el editor; al abrirla de nuevo se pierden.",
    buttons: ["Abrir de nuevo", "Cancelar"],
    defaultId: 1,
    cancelId: 1,
  })
  if (response === 0) await loadAgain().catch(failureAlert("No se pudo cargar la compra."))
}

/** From the confirmation to the stored purchase. `stored` is the one being edited. */
export function usePurchaseSaveFlow(stored: PurchaseView | undefined, loadAgain: () => Promise<void>) {
  const [isConfirming, setConfirming] = useState(false)
  const [confirmError, setConfirmError] = useState<string | null>(null)
  const [savedPurchaseId, setSavedPurchaseId] = useState<number | null>(null)
  const [lastSupplierId, setLastSupplierId] = useState<number>()

  /** Answers whether the purchase is stored. */
  const send = async (work: () => Promise<void>, fallback: string): Promise<boolean> => {
    const { isProcessing, setIsProcessing, resetPurchase } = usePurchaseStore.getState()
    if (isProcessing) return false
    setConfirmError(null)
    setIsProcessing(true)
    try {
      await work()
    } catch (failure) {
      // Its answer was lost, and with it what would be shown now. A purchase that was changed since stays in the cart.
      if (codeOf(failure) !== DUPLICATE_OPERATION) {
        // In one step: the purchase is kept for the next window as it stands now, doubt and all.
        usePurchaseStore.setState({
          isProcessing: false,
          isUnheard: failure instanceof ApiError && Boolean(failure.isDoneByNow),
        })
        const text = failureText(failure, fallback)
        // After an edit of its own that went through unheard, the editor shows an old purchase as well.
        const isOutdated =
          codeOf(failure) === PURCHASE_CHANGED || (stored && codeOf(failure) === EARLIER_TRY_DONE)
        if (isOutdated) {
          setConfirming(false)
          await offerToLoadAgain(text, loadAgain)
        } else setConfirmError(text)
        return false
      }
      await alertFailure(failure)
    }
    setConfirming(false)
    resetPurchase()
    return true
  }

  const handleCreateConfirm = async () => {
    const entered = usePurchaseStore.getState()
    const { supplier } = entered
    if (!supplier) return
    await send(async () => {
      const created = await createPurchase(createPayload(supplier.id, entered))
      purchaseChanged(created)
      setSavedPurchaseId(created.id)
      setLastSupplierId(supplier.id)
    }, "No se pudo registrar la compra")
  }

  const handleEditConfirm = async (result: PurchaseEditConfirmResult) => {
    if (!stored) return
    const isSaved = await send(async () => {
      const edit = updatePayload(stored, usePurchaseStore.getState(), result)
      assertStillStored(stored, edit, result.now)
      const saved = await updatePurchase(stored.id, edit)
      refresh("purchases", "money", "stock")
      const movesCosts = saved.status === "RECEIVED" && stateForEdit(saved) !== stateForEdit(stored)
      const texts = [
        `La compra ${stored.purchase_number} se actualizó correctamente.`,
        movesCosts && (await describeSoldBelowCost(saved)),
      ]
      await bridge().dialog.alert(texts.filter(Boolean).join("\n\n"), "info", "Compra actualizada")
    }, "No se pudo actualizar la compra")
    if (isSaved) await bridge().purchase.closeWindow()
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
    /** Of the purchase that was entered before this one. */
    lastSupplierId,
    /** Leaves the cart alone: where purchases show in their own window, the next one may have begun. */
    clearSavedPurchase: () => setSavedPurchaseId(null),
  }
}
