/*
 * Draws the options menu of one product row. The entries that change the product go through one
 * helper that blocks them when the product is shared, while the sales history and the price
 * comparison stay open to shared ones too. Several entries only hand the product or its id to a
 * store, and the dialog that follows that store does the rest.
 */
import { Archive, Bot, Boxes, Copy, History, Pencil, Scale } from "lucide-react"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { MenuItem, MenuSeparator } from "../../shell/kit/layers/floating-panel.tsx"
import { RowMenu } from "../../shell/kit/lists/row-menu.tsx"
import { useSalesAgentAccess } from "../../shell/sales-agent/agent-access.ts"
import { useAssistantProfileStore } from "../assistant-profile/profile-store.ts"
import { useVariantFormStore } from "../form-stores.ts"
import { usePriceComparisonStore, useSalesHistoryStore } from "../product-insights/insight-stores.ts"
import { editProduct, SHARED_READONLY_MSG, useBulkActions, useDuplicateProduct } from "./product-actions.ts"

export const ProductRowActions = ({ product }: { product: NormalizedProduct }) => (
  <RowMenu label="Opciones" menuLabel={product.name}>
    <Entries product={product} />
  </RowMenu>
)

function Entries({ product }: { product: NormalizedProduct }) {
  // The sales history store takes id and name together, the price comparison store just the id;
  // each call below must match what its store expects.
  const { id, name, parent_id, product_type, is_shared } = product
  const { handleArchiveSingle } = useBulkActions()
  const { enabled: hasAssistant } = useSalesAgentAccess()
  const { handleDuplicate, isDuplicating } = useDuplicateProduct()

  // Gives the props that an entry which changes the product spreads into its item. A shared
  // product is disabled with a title that tells why; a busy one is disabled without a title, as
  // happens to "Duplicar item" while a copy is being made.
  const does = (action: () => void, isBusy = false) => ({
    disabled: is_shared || isBusy,
    title: is_shared ? SHARED_READONLY_MSG : undefined,
    onClick: action,
  })

  // Only a base that is not a combo can become a presentation: a product with a parent already is
  // one. The stores are read with getState inside the clicks, so the menu does not render again
  // when a dialog opens or closes.
  return (
    <>
      <MenuItem icon={Pencil} label="Editar" {...does(() => editProduct(product))} />
      <MenuItem
        icon={History}
        label="Historial de ventas"
        onClick={() => useSalesHistoryStore.getState().openFor({ id, name })}
      />
      <MenuItem
        icon={Scale}
        label={<span className="is-info">Comparar precios</span>}
        onClick={() => usePriceComparisonStore.getState().openFor(id)}
      />
      {hasAssistant && (
        <MenuItem
          icon={Bot}
          label="Ficha para el asistente"
          tone="primary"
          {...does(() => useAssistantProfileStore.getState().openFor(product))}
        />
      )}
      <MenuItem icon={Copy} label="Duplicar item" {...does(() => handleDuplicate(id, name), isDuplicating)} />
      {parent_id === null && product_type !== "COMBO" && (
        <MenuItem
          icon={Boxes}
          label={<span className="is-due">Convertir a Presentación</span>}
          {...does(() => useVariantFormStore.getState().open("convert", id))}
        />
      )}
      <MenuSeparator />
      <MenuItem icon={Archive} label="Archivar" tone="rose" {...does(() => handleArchiveSingle(id, name))} />
    </>
  )
}
