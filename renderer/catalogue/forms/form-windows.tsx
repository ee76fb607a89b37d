/*
 * Runs a product form as the sole content of its own window. FormWindow reads mode and id from the
 * window's parameters, opens the store once, and closes the window when the store closes.
 */
import { type ReactNode, useEffect, useEffectEvent } from "react"
import { ChildWindow } from "../../shell/child-window/child-window.tsx"
import { useWindowParameters } from "../../shell/child-window/window-parameters.ts"
import type { FormMode, FormStore } from "../../shell/forms/form-store.ts"
import { useInventoryFormStore, useVariantFormStore } from "../form-stores.ts"
import { InventoryForm } from "./inventory-form.tsx"
import { ProductVariantForm } from "./variant-form.tsx"

/** Opens the form that the window's address names, and closes the window with it. */
function FormWindow({
  store,
  modes,
  idParameter,
  children,
}: {
  store: FormStore
  modes: FormMode[]
  idParameter: string
  children: ReactNode
}) {
  const parameters = useWindowParameters()
  // A mode that the page doesn't list, or none at all, falls back to "create".
  const open = useEffectEvent(() =>
    store.open(
      modes.find((mode) => mode === parameters.text("mode")) ?? "create",
      parameters.id(idParameter),
    ),
  )
  useEffect(() => open(), [])

  // A store that was never opened is closed too, so `isOpen` alone would close the window on its
  // first render; `opening` above zero tells the two apart.
  const isOver = store.opening > 0 && !store.isOpen
  useEffect(() => {
    if (isOver) window.close()
  }, [isOver])

  return <ChildWindow waiting="Cargando formulario...">{store.opening > 0 && children}</ChildWindow>
}

export const ProductFormWindowPage = () => (
  <FormWindow store={useInventoryFormStore()} modes={["edit"]} idParameter="productId">
    <InventoryForm displayMode="window" />
    <ProductVariantForm />
  </FormWindow>
)

export const InventoryFormWindowPage = () => (
  <FormWindow store={useVariantFormStore()} modes={["edit", "convert"]} idParameter="editId">
    <ProductVariantForm displayMode="window" />
  </FormWindow>
)
