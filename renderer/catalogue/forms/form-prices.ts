import {
  calculateMargin,
  calculatePriceFields,
  calculatePriceFromMargin,
} from "../../../common/catalogue/price-levels.ts"
import type { PayloadPrice } from "../../../common/catalogue/product-requests.ts"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import type { FormPrice } from "./product-schemas.ts"

/** Which figure of a level the person types; it is the one that stays when the cost changes. */
export type PriceInputMode = "price" | "margin"

/** Exact enough for the price to follow from its margin again, to the cent. */
const MARGIN_DECIMALS = 12

export const withPrice = (level: Pick<FormPrice, "id">, sale_price: number, cost: number): FormPrice => ({
  ...level,
  sale_price,
  margin: calculateMargin(sale_price, cost, MARGIN_DECIMALS),
})

/** Where no price follows, as without a cost, the margin waits for one. */
export const withMargin = (level: FormPrice, margin: number, cost: number): FormPrice => ({
  ...level,
  sale_price: calculatePriceFromMargin(cost, margin) ?? level.sale_price,
  margin,
})

export function withCost(level: FormPrice, cost: number, mode: PriceInputMode): FormPrice {
  const keepsMargin = mode === "margin" && level.margin < 100 && (level.margin !== 0 || level.sale_price > 0)
  return keepsMargin ? withMargin(level, level.margin, cost) : withPrice(level, level.sale_price, cost)
}

/** The stored levels, the main one first; one empty level where there is none. */
export function toFormPrices(product: NormalizedProduct | undefined): FormPrice[] {
  if (!product?.prices.length) return [{ sale_price: 0, margin: 0 }]
  return product.prices
    .toSorted((a, b) => a.id - b.id)
    .map(({ id, sale_price }) => withPrice({ id }, sale_price, product.cost))
}

/** Without a cost to save, the server works out profit and margin from the one it holds by then. */
export const toPayloadPrices = (levels: FormPrice[], cost: number | undefined): PayloadPrice[] =>
  levels.map(({ margin: _margin, ...level }) => ({
    ...level,
    ...(cost !== undefined && calculatePriceFields(level.sale_price, cost)),
  }))
