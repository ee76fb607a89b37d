import type { ProductPayload } from "../../../common/catalogue/product-requests.ts"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { bridge } from "../../shell/bridge.ts"
import type { FormStore } from "../../shell/forms/form-store.ts"
import { useAlerts } from "../../shell/kit/layers/alerts.tsx"
import type { ViewMode } from "../../shell/kit/sections/view-mode-toggle.tsx"
import { useProductImage } from "../images/use-product-image.ts"
import { useProductMutation } from "../product-service.ts"

/** Saves a form's product and then its image. An image that fails undoes nothing. */
export function useProductSave({
  store,
  product,
  displayMode,
  saved,
  failed,
}: {
  store: FormStore
  product: NormalizedProduct | undefined
  displayMode?: ViewMode
  /** "Producto guardado" */
  saved: string
  /** For a failure that has no text of its own. */
  failed: string
}) {
  const image = useProductImage(product)
  const { mutateAsync } = useProductMutation()
  const { toast } = useAlerts()

  const save = (payload: ProductPayload) =>
    store.save(async () => {
      const reply = await mutateAsync({ payload, id: store.editId })
      const imageFailure = await image.syncImage(store.editId ?? reply.id)
      if (!imageFailure) return
      const warning = `${saved}, pero la imagen no: ${imageFailure}`
      // A toast would go with the window, which closes now.
      if (displayMode === "window") await bridge().dialog.alert(warning, "warning")
      else toast.fire({ icon: "warning", title: warning })
    }, failed)

  return { image, save }
}
