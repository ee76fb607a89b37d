import type { ProductPayload } from "../../../common/catalogue/product-requests.ts"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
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
import { useProductMutation } from "../product-service.ts"
import type { OpenProduct } from "./product-form-frame.tsx"
import type { ProductFields } from "./product-schemas.ts"

type Stored = NormalizedProduct | undefined

/** 360 for 3.600: asks about a price that was just typed, and leaves one that was there before. */
async function agreesToPrices({ prices }: ProductFields, stored: Stored, cost: number): Promise<boolean> {
  const kept = new Map(stored?.prices.map(({ id, sale_price }) => [id, sale_price]))
  const loss = prices.find(
    ({ id, sale_price }) => sale_price > 0 && sale_price < cost && kept.get(id!) !== sale_price,
  )
  if (!loss) return true
  const figures = `El precio, ${formatCurrency(loss.sale_price)}, es menor que el costo, ${formatCurrency(cost)}.`
  return bridge().dialog.confirm(`${figures}\n\n¿Deseas guardarlo así?`, "Precio por debajo del costo")
}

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
  costOf,
  displayMode,
  saved,
  failed,
  ...shape
}: Pick<RecordShape<Stored, Values>, "schema" | "toValues"> & {
  store: FormStore
  record: OpenProduct
  toPayload: (values: Values, stored: Stored) => ProductPayload | Promise<ProductPayload>
  /** As the form shows it; 0 while nobody knows it. */
  costOf: (values: Values) => number
  displayMode?: ViewMode
  /** "Producto guardado" */
  saved: string
  /** For a failure that has no text of its own. */
  failed: string
}) {
  const {
    form,
    save: send,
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
      if (!(await agreesToPrices(values, stored, costOf(values)))) return false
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
      if (!imageFailure) return true
      const warning = `${saved}, pero la imagen no: ${imageFailure}`
      // A toast would go with the window, which closes now.
      if (displayMode === "window") await bridge().dialog.alert(warning, "warning")
      else toast.fire({ icon: "warning", title: warning })
      return true
    }, failed)

  return { form, image, save, stored }
}
