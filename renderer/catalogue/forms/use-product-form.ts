import { useEffect, useEffectEvent } from "react"
import type { ProductPayload } from "../../../common/catalogue/product-requests.ts"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { bridge } from "../../shell/bridge.ts"
import { invalidateInventoryQueries } from "../../shell/catalogue/inventory-queries.ts"
import type { FormStore } from "../../shell/forms/form-store.ts"
import { type RecordShape, useRecordForm } from "../../shell/forms/record-form.tsx"
import { ApiError } from "../../shell/http/api-error.ts"
import { serverKnowsKeys } from "../../shell/http/base-url.ts"
import { madeFor } from "../../shell/http/made-for.ts"
import { useAlerts } from "../../shell/kit/layers/alerts.tsx"
import type { ViewMode } from "../../shell/kit/sections/view-mode-toggle.tsx"
import { useProductImage } from "../images/use-product-image.ts"
import { useProductById, useProductMutation } from "../product-service.ts"
import type { OpenProduct } from "./product-form-frame.tsx"
import type { ProductFields } from "./product-schemas.ts"

type Stored = NormalizedProduct | undefined

/** A cost and a price are those of a packaging, and a price is worked out from its cost. */
const together = {
  ...{ parent_id: "el empaque", pricing_mode: "el empaque", packaging_id: "el empaque" },
  ...{ packaging_value: "el empaque", packaging: "el empaque", cost: "el costo", prices: "los precios" },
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
  const {
    form,
    save: send,
    keepCount,
    stored,
  } = useRecordForm(record, {
    ...{ ...shape, workedOut: ["margin"], together },
    // Who can't be asked whether an unheard save was done would take six less once more.
    counted: serverKnowsKeys() ? ["stock"] : [],
  })
  const image = useProductImage(record.stored)
  const { mutateAsync } = useProductMutation()
  const { toast } = useAlerts()

  const save = (values: Values) =>
    store.save(async () => {
      const reply = await send(values, async (values, stored) => {
        if (stored?.product_type !== record.stored?.product_type)
          throw new Error("El producto es de otro tipo desde que lo abriste: ciérralo y ábrelo de nuevo.")
        if (stored?.archived && !record.stored?.archived)
          throw new Error("El producto fue archivado desde que lo abriste: no se guardó.")
        const seen = serverKnowsKeys() ? { seen_stock: stored?.stock } : {}
        const payload = { ...(await toPayload(values, stored)), ...seen, ...madeFor(stored) }
        return mutateAsync({ payload, id: store.editId })
      }).catch((failure) => {
        // Somebody has changed the product: the form also shows what a base or the parts of a combo cost by now.
        if (!(failure instanceof ApiError)) void invalidateInventoryQueries()
        throw failure
      })
      const imageFailure = await image.syncImage(store.editId ?? reply.id)
      if (!imageFailure) return
      const warning = `${saved}, pero la imagen no: ${imageFailure}`
      // A toast would go with the window, which closes now.
      if (displayMode === "window") await bridge().dialog.alert(warning, "warning")
      else toast.fire({ icon: "warning", title: warning })
    }, failed)

  return { form, image, save, keepCount, stored }
}

const COUNT_EVERY_MS = 5000

/**
 * Goods are counted at the shelf while the till sells them. Until somebody types, the form shows the stock as it is by
 * now: so whoever types what was counted is as right as who takes six broken eggs off. Gives the product as it is now.
 */
export function useStockNow<Values extends ProductFields>(
  product: Stored,
  { form, keepCount }: Pick<ReturnType<typeof useProductForm<Values>>, "form" | "keepCount">,
) {
  const now = useProductById(serverKnowsKeys() ? product?.id : null, COUNT_EVERY_MS).data
  const { isSubmitting } = form.formState
  const show = useEffectEvent(() => now && !isSubmitting && keepCount(now))
  useEffect(() => void show(), [now, isSubmitting])
  return now ?? product
}
