import { useEffect } from "react"
import type { BridgeApi } from "../../../bridge/contract.ts"
import { bridge } from "../../shell/bridge.ts"
import { failureAlert } from "../../shell/forms/alert-failure.ts"
import type { FormMode, FormStore } from "../../shell/forms/form-store.ts"
import type { ViewMode } from "../../shell/kit/sections/view-mode-toggle.tsx"

/** How a form travels between its dialog and its own window. Only the mode and the product's id go along. */
export type WindowHandOver = () => BridgeApi["inventoryForm"]

export const presentationHandOver: WindowHandOver = () => bridge().inventoryForm

const asProductForm = ({ mode, editId }: { mode: FormMode; editId?: number | null }) =>
  ({ mode: mode === "edit" ? "edit" : "create", productId: editId }) as const

export const baseProductHandOver: WindowHandOver = () => {
  const { openWindow, switchToInApp, onOpenInApp } = bridge().productForm
  return {
    openWindow: (form) => openWindow(asProductForm(form)),
    switchToInApp: (form) => switchToInApp(asProductForm(form)),
    onOpenInApp: (open) => onOpenInApp(({ mode, productId }) => open({ mode, editId: productId })),
  }
}

/** Lets a dialog take its form back from the window. Gives what to do when a display mode is chosen. */
export function useWindowHandOver(
  store: FormStore,
  displayMode: ViewMode,
  handOver: WindowHandOver | undefined,
) {
  const { mode, editId, open } = store
  useEffect(() => {
    if (displayMode === "modal") return handOver?.().onOpenInApp((form) => open(form.mode, form.editId))
  }, [displayMode, handOver, open])

  if (!handOver) return undefined
  return (chosen: ViewMode) => {
    if (chosen === displayMode || store.isSaving) return
    if (chosen === "modal") return void handOver().switchToInApp({ mode, editId })
    handOver()
      .openWindow({ mode, editId })
      .then(store.close, failureAlert("No se pudo abrir la ventana.", "Error"))
  }
}
