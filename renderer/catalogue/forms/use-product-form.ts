import type { FieldValues } from "react-hook-form"
import type { ProductPayload } from "../../../common/catalogue/product-requests.ts"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { bridge } from "../../shell/bridge.ts"
import type { FormStore } from "../../shell/forms/form-store.ts"
import { type RecordShape, useRecordForm } from "../../shell/forms/record-form.tsx"
import { useAlerts } from "../../shell/kit/layers/alerts.tsx"
import type { ViewMode } from "../../shell/kit/sections/view-mode-toggle.tsx"
import { useProductImage } from "../images/use-product-image.ts"
import { useProductMutation } from "../product-service.ts"
import type { OpenProduct } from "./product-form-frame.tsx"
import type { ProductFields } from "./product-schemas.ts"

type Stored = NormalizedProduct | undefined

/** A level's margin follows from its price and the cost, and a new one gets its id when it is saved. */
const typed = ({ prices, ...fields }: FieldValues) => ({
  ...fields,
  prices: (prices as ProductFields["prices"]).map(({ sale_price }) => sale_price),
})

const measureOf = (product: Stored) =>
  [product?.parent_id, product?.packaging_id, product?.packaging?.value].join()
const pricesOf = (product: Stored) => product?.prices.map(({ sale_price }) => sale_price).join()

/** A cost and a price are those of a packaging: with another one, a single unit would cost as much as a box. */
function clash(before: Stored, now: Stored, isTouched: (field: string) => boolean) {
  const isMeasureMine = ["parent_id", "pricing_mode", "packaging_id", "packaging_value"].some(isTouched)
  const isPriceMine = isTouched("prices")
  return (
    ((measureOf(before) !== measureOf(now) && (isPriceMine || isTouched("cost"))) ||
      (pricesOf(before) !== pricesOf(now) && isMeasureMine && !isPriceMine)) &&
    "Otra persona cambió el empaque o los precios mientras editabas: revisa el costo y los precios, y guarda de nuevo."
  )
}

/** The form of a product, which saves it and then its image. An image that fails undoes nothing. */
export function useProductForm<Values extends ProductFields>({
  store,
  record,
  toPayload,
  displayMode,
  saved,
  failed,
  ...shape
}: Pick<RecordShape<Stored, Values>, "schema" | "toValues"> & {
  store: FormStore
  record: OpenProduct
  toPayload: (values: Values, stored: Stored) => ProductPayload | Promise<ProductPayload>
  displayMode?: ViewMode
  /** "Producto guardado" */
  saved: string
  /** For a failure that has no text of its own. */
  failed: string
}) {
  const { form, save: send } = useRecordForm(record, { ...shape, typed, clash })
  const image = useProductImage(record.stored)
  const { mutateAsync } = useProductMutation()
  const { toast } = useAlerts()

  const save = (values: Values) =>
    store.save(async () => {
      const reply = await send(values, async (values, stored) => {
        if (stored?.product_type !== record.stored?.product_type)
          throw new Error("El producto es de otro tipo desde que lo abriste: ciérralo y ábrelo de nuevo.")
        return mutateAsync({ payload: await toPayload(values, stored), id: store.editId })
      })
      const imageFailure = await image.syncImage(store.editId ?? reply.id)
      if (!imageFailure) return
      const warning = `${saved}, pero la imagen no: ${imageFailure}`
      // A toast would go with the window, which closes now.
      if (displayMode === "window") await bridge().dialog.alert(warning, "warning")
      else toast.fire({ icon: "warning", title: warning })
    }, failed)

  return { form, image, save }
}
