import { useMemo } from "react"
import { normalizeName } from "../../../common/catalogue/names.ts"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { useProducts } from "../product-service.ts"

/** Two products never share a name. */
export function freeName(wanted: string, products: readonly NormalizedProduct[]): string {
  const taken = new Set(products.map(({ name }) => normalizeName(name)))
  let name = wanted
  for (let copy = 2; taken.has(normalizeName(name)); copy++) name = `${wanted} (${copy})`
  return name
}

/** What a presentation can be cut from and a recipe can hold; never the product being edited. */
export function useBaseProducts(editId: number | null) {
  const { data: products, ...query } = useProducts()
  const bases = useMemo(() => {
    const eligible = products.filter(
      ({ id, parent_id, product_type, archived }) =>
        parent_id === null && product_type !== "COMBO" && !archived && id !== editId,
    )
    return new Map(eligible.map((product) => [product.id, product]))
  }, [products, editId])
  return { bases, ...query }
}
