import type { NormalizedProduct } from "../../common/catalogue/products.ts"
import type { PurchaseView } from "../../common/purchasing/purchases.ts"
import { listNames } from "../catalogue/list-names.ts"
import { getProducts } from "../catalogue/product-service.ts"

const isSoldBelowCost = ({ show_in_pos, prices }: NormalizedProduct) =>
  show_in_pos && prices.some(({ sale_price, profit }) => sale_price > 0 && profit < 0)

/**
 * A purchase moves the cost of its goods, of their presentations and of the combos that hold them, and no price. Names
 * those that the till now sells at a loss, if there are any.
 */
export async function describeSoldBelowCost({ lines }: PurchaseView): Promise<string | undefined> {
  const bought = new Set<number | null>(lines.map((line) => line.product_id))
  const products = await getProducts(false).catch((error): NormalizedProduct[] => {
    // The purchase is stored all the same, and that is what the message is for.
    console.error("No se pudieron revisar los precios de la compra:", error)
    return []
  })
  const names = products
    .filter(
      ({ id, parent_id, components }) =>
        bought.has(id) ||
        bought.has(parent_id) ||
        components?.some(({ component_product_id }) => bought.has(component_product_id)),
    )
    .filter(isSoldBelowCost)
    .map(({ name }) => name)
  return names.length > 0 ? `Ahora hay precios por debajo del costo: ${listNames(names)}.` : undefined
}
