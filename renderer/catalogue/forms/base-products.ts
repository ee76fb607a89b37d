import { useMemo } from "react"
import { useProducts } from "../product-service.ts"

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
