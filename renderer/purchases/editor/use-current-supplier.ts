import { useEffect } from "react"
import { useWindowParameters } from "../../shell/child-window/window-parameters.ts"
import { useSupplierById } from "../suppliers/supplier-service.ts"
import { usePurchaseStore } from "./purchase-store.ts"

/**
 * Keeps the supplier's debt and balance true while the window is open, whoever changes them. At first it is the one
 * that the window was opened for.
 */
export function useCurrentSupplier() {
  const supplierId = usePurchaseStore((store) => store.supplier?.id)
  const presetId = useWindowParameters().id("supplierId")
  const { data, error } = useSupplierById(supplierId ?? presetId)
  useEffect(() => {
    if (data) usePurchaseStore.getState().setSupplier(data)
  }, [data])
  useEffect(() => {
    if (error) console.error("No se pudo cargar el proveedor preseleccionado:", error)
  }, [error])
}
