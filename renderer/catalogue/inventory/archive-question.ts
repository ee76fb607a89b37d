import { formatCount } from "../../../common/formats/numbers.ts"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { listNames } from "../list-names.ts"
import { readProducts } from "../product-service.ts"

/** The numbers of the purchases that are still to bring any of these products. */
async function findPurchasesOnTheWay(ids: ReadonlySet<number>): Promise<string[]> {
  const purchases = await payloadOf(api.get<PurchaseView[]>("/purchases", { params: { showAll: true } }))
  const pending = purchases.filter(({ status }) => status === "PENDING")
  // Only a purchase by itself comes with its lines.
  const complete = await Promise.all(
    pending.map(({ id }) => payloadOf(api.get<PurchaseView>(`/purchases/${id}`))),
  )
  return complete
    .filter(({ lines }) => lines.some(({ product_id }) => ids.has(product_id)))
    .map(({ purchase_number }) => purchase_number)
}

/**
 * Asks about one product by its name, or about those that are ticked. There is no way back, so it tells what goes with
 * them.
 */
export async function archiveQuestion(chosen: readonly number[], name?: string): Promise<string> {
  const ids = new Set(chosen)
  const [products, purchases] = await Promise.all([readProducts(), findPurchasesOnTheWay(ids)])
  const names = new Map(products.map((product) => [product.id, product.name]))
  const ticked = chosen.flatMap((id) => names.get(id) ?? [])
  const presentations = products.filter(({ id, parent_id }) => ids.has(parent_id ?? 0) && !ids.has(id)).length
  const lost = [
    presentations > 0 && (presentations === 1 ? "su presentación" : `sus ${presentations} presentaciones`),
    purchases.length > 0 && `lo que viene en camino (${purchases.join(", ")})`,
  ].filter(Boolean)
  const what = name === undefined ? formatCount(ids.size, "producto", "productos") : `el producto "${name}"`
  return [
    `¿Deseas archivar ${what}? Esta acción ${ids.size === 1 ? "lo" : "los"} ocultará del inventario activo. No se puede deshacer.`,
    // Some may have been ticked before the last search. They come first.
    name === undefined && ticked.length > 0 && `Elegiste: ${listNames(ticked)}.`,
    lost.length > 0 && `Tampoco podrás vender ${lost.join(" ni ")}.`,
  ]
    .filter(Boolean)
    .join("\n\n")
}
