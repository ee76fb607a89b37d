import { formatCount } from "../../../common/formats/numbers.ts"
import { listNames } from "../list-names.ts"
import { getPriceComparison, getSupplierHistory } from "../product-insights/insight-queries.ts"
import { readProducts } from "../product-service.ts"

/** Nobody waits longer for a question because of a remark in it. */
const PATIENCE_MS = 5000

/** The numbers of the purchases that are still to bring any of these bases. */
async function findPurchasesOnTheWay(baseIds: readonly number[]): Promise<string[]> {
  const signal = AbortSignal.timeout(PATIENCE_MS)
  const histories = baseIds.map(async (id) => {
    const { suppliers } = await getPriceComparison(id, signal)
    return Promise.all(suppliers.map(({ supplier_id }) => getSupplierHistory(id, supplier_id, signal)))
  })
  const purchases = (await Promise.all(histories)).flat(2)
  const pending = purchases.filter(({ purchase_status }) => purchase_status === "PENDING")
  return [...new Set(pending.map(({ purchase_number }) => purchase_number))]
}

/**
 * Asks about one product by its name, or about those that are ticked. There is no way back, so it tells what goes with
 * them.
 */
export async function archiveQuestion(chosen: readonly number[], name?: string): Promise<string> {
  const ids = new Set(chosen)
  const products = await readProducts()
  const byId = new Map(products.map((product) => [product.id, product]))
  const ticked = chosen.flatMap((id) => byId.get(id) ?? [])
  const bases = ticked.filter((one) => one.parent_id === null && one.product_type === "SIMPLE")
  const purchases = await findPurchasesOnTheWay(bases.map(({ id }) => id)).catch(() => null)
  const presentations = products.filter(({ id, parent_id }) => ids.has(parent_id ?? 0) && !ids.has(id)).length
  const lost = [
    presentations > 0 && (presentations === 1 ? "su presentación" : `sus ${presentations} presentaciones`),
    purchases?.length && `lo que viene en camino (${listNames(purchases)})`,
  ].filter(Boolean)
  const what = name === undefined ? formatCount(ids.size, "producto", "productos") : `el producto "${name}"`
  return [
    `¿Deseas archivar ${what}? Esta acción ${ids.size === 1 ? "lo" : "los"} ocultará del inventario activo. No se puede deshacer.`,
    // Some may have been ticked before the last search. They come first.
    name === undefined && ticked.length > 0 && `Elegiste: ${listNames(ticked.map((one) => one.name))}.`,
    lost.length > 0 && `Tampoco podrás vender ${lost.join(" ni ")}.`,
    !purchases && "No se pudo ver si hay una compra en camino.",
  ]
    .filter(Boolean)
    .join("\n\n")
}
