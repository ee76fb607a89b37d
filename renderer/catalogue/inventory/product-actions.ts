/*
 * Carries out what can be done to products from the list: open the right form, archive, change POS
 * visibility and duplicate. Archiving and duplicating ask first; each operation runs as a mutation
 * whose failure ends in an alert. After a change the inventory queries are invalidated so the list
 * is read again, and the bulk operations also empty the selection.
 */
import { useIsMutating, useMutation } from "@tanstack/react-query"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { bridge } from "../../shell/bridge.ts"
import { invalidateInventoryQueries } from "../../shell/catalogue/inventory-queries.ts"
import { failureAlert } from "../../shell/forms/alert-failure.ts"
import { toast } from "../../shell/kit/layers/alerts.tsx"
import { useComboFormStore, useInventoryFormStore, useVariantFormStore } from "../form-stores.ts"
import { listNames } from "../list-names.ts"
import { archiveItems, duplicateProduct, readProducts, updateShowInPos } from "../product-service.ts"
import { archiveQuestion } from "./archive-question.ts"
import { useInventoryBulkStore } from "./selection-store.ts"

export const SHARED_READONLY_MSG =
  "Este producto se comparte desde el negocio principal: allí se editan sus datos, precios y costos."

// Rows come and go while the list scrolls: what is under way is known by these keys, not by the row that began it.
const ARCHIVING = { mutationKey: ["archive-products"] }
const DUPLICATING = { mutationKey: ["duplicate-product"] }

/** Opens the form of the product's kind. */
export function editProduct({ id, product_type, parent_id }: NormalizedProduct) {
  // The kind is tested before the parent, so a combo opens the combo form whatever its parent_id
  // says.
  if (product_type === "COMBO") useComboFormStore.getState().openEdit(id)
  else if (parent_id !== null) useVariantFormStore.getState().openEdit(id)
  else useInventoryFormStore.getState().openEdit(id)
}

function refreshAndDeselect() {
  invalidateInventoryQueries()
  useInventoryBulkStore.getState().clear()
}

export function useBulkActions() {
  const archive = useMutation({
    ...ARCHIVING,
    // The question is part of the mutation, so isArchiving is already true while it is being
    // prepared and answered.
    mutationFn: async ({ ids, name }: { ids: number[]; name?: string }) => {
      const title = name === undefined ? "Archivar productos" : "Archivar producto"
      // A refusal ends the mutation without an error: nothing is archived and the selection stays
      // as it was.
      if (!(await bridge().dialog.confirm(await archiveQuestion(ids, name), title))) return
      await archiveItems({ ids })
      refreshAndDeselect()
    },
    onError: failureAlert("No se pudo archivar.", "Error al archivar"),
  })
  const showInPos = useMutation({
    mutationFn: async (change: { ids: number[]; show_in_pos: boolean }) => {
      // Products are needed just for the warning about prices, so hiding reads none. The read
      // comes before the update: if it fails, the visibility is not changed either.
      const products = change.show_in_pos ? await readProducts() : []
      await updateShowInPos(change)
      return products.filter(({ id }) => change.ids.includes(id))
    },
    // Compares the first price with the cost, and a product without a price counts as 0. At a cost
    // of 1000 a price of 1000 is named in the warning and 1200 is not. After hiding, the list is
    // empty and no warning follows.
    onSuccess: (shown) => {
      refreshAndDeselect()
      // What a purchase has created costs the customer what it cost the shop, until somebody gives it a price.
      const unprofitable = shown.filter(({ prices, cost }) => (prices[0]?.sale_price ?? 0) <= cost)
      if (unprofitable.length === 0) return
      const names = listNames(unprofitable.map(({ name }) => name))
      toast.fire({ icon: "warning", title: `Se venden sin ganancia: ${names}.` })
    },
    onError: failureAlert("No se pudo cambiar la visibilidad en el POS.", "Error al actualizar"),
  })

  // isArchiving counts by key across all components, so the bar and the row menus agree on it;
  // isUpdatingPos knows just the mutation begun through this call of the hook.
  return {
    isArchiving: useIsMutating(ARCHIVING) > 0,
    isUpdatingPos: showInPos.isPending,
    handleArchiveSingle: (id: number, name: string) => archive.mutate({ ids: [id], name }),
    handleBulkArchive: () => archive.mutate({ ids: useInventoryBulkStore.getState().selectedIds }),
    handleBulkShowInPos: () => {
      // Taken from the store at the click, so the handler works on the latest ticks and switch
      // position.
      const { selectedIds, showInPosValue } = useInventoryBulkStore.getState()
      showInPos.mutate({ ids: selectedIds, show_in_pos: showInPosValue })
    },
  }
}

export function useDuplicateProduct() {
  const duplicate = useMutation({
    ...DUPLICATING,
    mutationFn: duplicateProduct,
    // Waits for the refresh first, so the alert about the copy comes after it.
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
    // Here the question comes before the mutation, so isDuplicating stays false until somebody
    // agrees.
    handleDuplicate: async (id: number, name: string) => {
      const question = `¿Deseas duplicar "${name}"? Se creará una copia con los mismos precios y datos, sin código de barras ni SKU y con el stock en 0.`
      if (await bridge().dialog.confirm(question, "Duplicar item")) duplicate.mutate(id)
    },
  }
}
