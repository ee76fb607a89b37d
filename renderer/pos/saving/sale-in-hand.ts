import { bridge } from "../../shell/bridge.ts"
import { usePOSStore } from "../pos-store.ts"

export function isSaleInHand(): boolean {
  const { cart, customer, isEditMode } = usePOSStore.getState()
  return cart.length > 0 || customer !== null || isEditMode
}

/** Asks before the sale in hand is given up; with none there is nothing to ask. */
export async function mayGiveUpSale(): Promise<boolean> {
  if (!isSaleInHand()) return true
  const [question, title] = usePOSStore.getState().isEditMode
    ? [
        "¿Estás seguro de que deseas cancelar la edición? Los cambios no guardados se perderán.",
        "Cancelar Edición",
      ]
    : ["¿Estás seguro de que deseas vaciar el carrito? Esta acción no se puede deshacer.", "Vaciar Carrito"]
  return bridge().dialog.confirm(question, title)
}
