/*
 * Shows the sheet of the product held in the store: reads it from the cloud service, then mounts
 * the editor with the result, or offers a retry and a cancel if the read fails. The dialog and the
 * editor share a guard in a ref: the editor sets it, and the dialog asks it before closing.
 */
import { Bot } from "lucide-react"
import { useRef } from "react"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { FormDialog } from "../../shell/forms/form-dialog.tsx"
import { FreshRead } from "../../shell/forms/fresh-read.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { DialogFooter } from "../../shell/kit/layers/dialog.tsx"
import { useProducts } from "../product-service.ts"
import { ProfileEditor } from "./profile-editor.tsx"
import { getAssistantProfile } from "./profile-service.ts"
import { type CloseGuard, useAssistantProfileStore } from "./profile-store.ts"

/** What the sales agent knows of a product, read, edited and saved on the cloud service. */
export function AssistantProfileDialog() {
  const store = useAssistantProfileStore()
  // Allows closing from the start, so the dialog can be left while the sheet loads or after the
  // read failed, when no editor has set a guard.
  const closeGuard: CloseGuard = useRef(() => true)
  // Replaces the store's close for the dialog, its buttons and the editor. When the guard answers
  // false, the sheet stays open.
  const close = () => closeGuard.current() && store.close()
  const product = store.subject
  return (
    <FormDialog
      store={{ ...store, close }}
      icon={Bot}
      title="Ficha para el asistente"
      description={product && <TargetName product={product} />}
      className="w-[640px]"
    >
      {product && (
        <FreshRead
          text="No se pudo cargar la ficha. Revisa tu conexión e inténtalo de nuevo."
          read={() => getAssistantProfile(sheetIdOf(product))}
          failed={(notice) => (
            <>
              {notice}
              <DialogFooter>
                <Button variant="outline" onClick={close}>
                  Cancelar
                </Button>
              </DialogFooter>
            </>
          )}
        >
          {(profile) => (
            <ProfileEditor
              productId={sheetIdOf(product)}
              profile={profile}
              closeGuard={closeGuard}
              close={close}
            />
          )}
        </FreshRead>
      )}
    </FormDialog>
  )
}

/** A base and its presentations have one sheet. */
const sheetIdOf = ({ id, parent_id }: NormalizedProduct) => parent_id ?? id

function TargetName({ product }: { product: NormalizedProduct }) {
  const { data: products } = useProducts()
  // For «Docena de cajas» this finds the base, «Caja de icopor». As long as the list lacks it, the
  // opened product's own name stands in.
  const name = products.find(({ id }) => id === sheetIdOf(product))?.name ?? product.name
  return (
    <>
      <Cut className="block" text={name} />
      {product.parent_id !== null && (
        <>Abriste «{product.name}». La ficha es del producto base y la comparten todas sus presentaciones.</>
      )}
    </>
  )
}
