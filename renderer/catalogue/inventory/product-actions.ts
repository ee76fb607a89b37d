import { useIsMutating, useMutation } from "@tanstack/react-query"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { formatCount } from "../../../common/formats/numbers.ts"
import { bridge } from "../../shell/bridge.ts"
import { invalidateInventoryQueries } from "../../shell/catalogue/inventory-queries.ts"
import { failureAlert } from "../../shell/forms/alert-failure.ts"
import { useComboFormStore, useInventoryFormStore, useVariantFormStore } from "../form-stores.ts"
import { archiveItems, duplicateProduct, updateShowInPos } from "../product-service.ts"
import { useInventoryBulkStore } from "./selection-store.ts"

export const SHARED_READONLY_MSG =
  "Este producto se comparte desde el negocio principal: allí se editan sus datos, precios y costos."

// Rows come and go while the list scrolls: what is under way is known by these keys, not by the row that began it.
const ARCHIVING = { mutationKey: ["archive-products"] }
const DUPLICATING = { mutationKey: ["duplicate-product"] }

/** Opens the form of the product's kind, in the field that is named. */
export function editProduct({ id, product_type, parent_id }: NormalizedProduct, startIn?: string) {
  if (product_type === "COMBO") useComboFormStore.getState().openEdit(id, startIn)
  else if (parent_id !== null) useVariantFormStore.getState().openEdit(id, startIn)
  else useInventoryFormStore.getState().openEdit(id, startIn)
}

function refreshAndDeselect() {
  invalidateInventoryQueries()
  useInventoryBulkStore.getState().clear()
}

export function useBulkActions() {
  const archive = useMutation({
    ...ARCHIVING,
    mutationFn: archiveItems,
    onSuccess: refreshAndDeselect,
    onError: failureAlert("No se pudo archivar.", "Error al archivar"),
  })
  const showInPos = useMutation({
    mutationFn: updateShowInPos,
    onSuccess: refreshAndDeselect,
    onError: failureAlert("No se pudo cambiar la visibilidad en el POS.", "Error al actualizar"),
  })

  const archiveAfterAsking = async (ids: number[], question: string, title: string) => {
    if (await bridge().dialog.confirm(question, title)) archive.mutate({ ids })
  }

  return {
    isArchiving: useIsMutating(ARCHIVING) > 0,
    isUpdatingPos: showInPos.isPending,
    handleArchiveSingle: (id: number, name: string) =>
      archiveAfterAsking(
        [id],
        `¿Deseas archivar el producto "${name}"? Esta acción lo ocultará del inventario activo. No se puede deshacer.`,
        "Archivar producto",
      ),
    handleBulkArchive: () => {
      const ids = useInventoryBulkStore.getState().selectedIds
      return archiveAfterAsking(
        ids,
        `¿Deseas archivar ${formatCount(ids.length, "producto", "productos")}? Esta acción ${ids.length === 1 ? "lo" : "los"} ocultará del inventario activo. No se puede deshacer.`,
        "Archivar productos",
      )
    },
    handleBulkShowInPos: () => {
      const { selectedIds, showInPosValue } = useInventoryBulkStore.getState()
      showInPos.mutate({ ids: selectedIds, show_in_pos: showInPosValue })
    },
  }
}

export function useDuplicateProduct() {
  const duplicate = useMutation({
    ...DUPLICATING,
    mutationFn: duplicateProduct,
    onSuccess: async (copy) => {
      await invalidateInventoryQueries()
      bridge().dialog.alert(
        `Se creó "${copy.name}" a partir del original. Revisa su código de barras, SKU y stock antes de venderlo.`,
        "info",
        "Producto duplicado",
      )
    },
    onError: failureAlert("No se pudo duplicar el producto.", "Error al duplicar"),
  })
  return {
    isDuplicating: useIsMutating(DUPLICATING) > 0,
    handleDuplicate: async (id: number, name: string) => {
      const question = `¿Deseas duplicar "${name}"? Se creará una copia con los mismos precios y datos, sin código de barras ni SKU y con el stock en 0.`
      if (await bridge().dialog.confirm(question, "Duplicar item")) duplicate.mutate(id)
    },
  }
}
