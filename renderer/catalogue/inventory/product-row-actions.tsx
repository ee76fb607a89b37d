import { Archive, Boxes, Copy, Ellipsis, Pencil } from "lucide-react"
import { useRef, useState } from "react"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { FloatingPanel, MenuItem, MenuSeparator } from "../../shell/kit/floating-panel.tsx"
import { IconButton } from "../../shell/kit/icon-button.tsx"
import { useVariantFormStore } from "../form-stores.ts"
import { editProduct, SHARED_READONLY_MSG, useBulkActions, useDuplicateProduct } from "./product-actions.ts"

export function ProductRowActions({ product }: { product: NormalizedProduct }) {
  // Undecided until the first click: a row that only scrolls past builds no menu.
  const [open, setOpen] = useState<boolean>()
  const trigger = useRef<HTMLButtonElement>(null)
  return (
    <>
      <IconButton
        icon={Ellipsis}
        ref={trigger}
        label="Opciones"
        aria-haspopup="menu"
        aria-expanded={open ?? false}
        onClick={() => setOpen(!open)}
      />
      {open !== undefined && (
        <FloatingPanel
          open={open}
          anchorRef={trigger}
          onClose={() => setOpen(false)}
          align="end"
          offset={6}
          ariaLabel={product.name}
        >
          <Entries
            product={product}
            closeMenu={() => {
              trigger.current?.focus()
              setOpen(false)
            }}
          />
        </FloatingPanel>
      )}
    </>
  )
}

function Entries({ product, closeMenu }: { product: NormalizedProduct; closeMenu: () => void }) {
  const { id, name, parent_id, product_type, is_shared } = product
  const { handleArchiveSingle } = useBulkActions()
  const { handleDuplicate, isDuplicating } = useDuplicateProduct()

  const does = (action: () => void, isBusy = false) => ({
    disabled: is_shared || isBusy,
    title: is_shared ? SHARED_READONLY_MSG : undefined,
    onClick: () => {
      closeMenu()
      action()
    },
  })

  return (
    <>
      <MenuItem icon={Pencil} label="Editar" {...does(() => editProduct(product))} />
      <MenuItem icon={Copy} label="Duplicar item" {...does(() => handleDuplicate(id, name), isDuplicating)} />
      {parent_id === null && product_type !== "COMBO" && (
        <MenuItem
          icon={Boxes}
          label={<span className="is-due">Convertir a Presentación</span>}
          {...does(() => useVariantFormStore.getState().openConvert(id))}
        />
      )}
      <MenuSeparator />
      <MenuItem icon={Archive} label="Archivar" tone="rose" {...does(() => handleArchiveSingle(id, name))} />
    </>
  )
}
