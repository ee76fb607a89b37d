import { z } from "zod"
import { roundMoney, roundQuantity } from "../../../common/amounts.ts"
import {
  type CartItem,
  chargedAt,
  type LineTerms,
  newCartLine,
  quantityFromAmount,
} from "../cart/cart-item.ts"
import type { POSProduct } from "../catalogue/pos-product.ts"

const OFFERED_PRICES = 5

/** What the configurator holds for one product. */
export interface Configuration {
  product: POSProduct
  /** None while its field is empty, which counts as 1. */
  quantity: number | undefined
  price: number
  /** Of the chosen list price; none while a custom price is being given. */
  position: number | null
  /** The second field: a custom unit price or, selling by amount, the money to charge. None while it is empty. */
  manualPrice: number | undefined
  isCustomPrice: boolean
  isByAmount: boolean
}

export const offeredPrices = ({ product }: Configuration) =>
  product.prices.slice(0, OFFERED_PRICES).map((level) => level.sale_price)

const listPrice = (product: POSProduct, position: number) => product.prices[position]?.sale_price ?? 0

/** A line's own price, or a prefilled one, is a custom price unless it stands in the list. */
export function openConfiguration(product: POSProduct, line: LineTerms | null, prefill = 0): Configuration {
  const isCustomPrice = prefill > 0 || line?.price_mode === "manual"
  const price = prefill > 0 ? prefill : (line?.price ?? listPrice(product, 0))
  return {
    product,
    quantity: line?.quantity ?? 1,
    price,
    position: isCustomPrice ? null : line ? line.price_position : 0,
    manualPrice: isCustomPrice ? price : undefined,
    isCustomPrice,
    isByAmount: false,
  }
}

export function selectPrice(now: Configuration, position: number): Configuration {
  const price = listPrice(now.product, position)
  const bought = now.isByAmount ? quantityFromAmount(now.manualPrice ?? 0, price) : 0
  return bought > 0
    ? { ...now, position, price, quantity: bought }
    : { ...now, position, price, isCustomPrice: false, manualPrice: undefined }
}

/** Sold by amount, the quantity follows from that: the field must not say another one than the line gets. */
export const typeQuantity = (now: Configuration, quantity: number | undefined): Configuration =>
  now.isByAmount && now.manualPrice !== undefined ? now : { ...now, quantity }

export const enterSecondField = (now: Configuration): Configuration =>
  now.isByAmount ? now : { ...now, position: null, isCustomPrice: true }

/** A custom price that was never given falls back to the first of the list. */
export const leaveSecondField = (now: Configuration): Configuration =>
  now.isCustomPrice && !now.isByAmount && now.manualPrice === undefined ? selectPrice(now, 0) : now

/** A typed 0 stays one: only an emptied field means the list. */
export function typeInSecondField(now: Configuration, manualPrice: number | undefined): Configuration {
  const price = listPrice(now.product, now.position ?? 0)
  if (!now.isByAmount) return { ...enterSecondField(now), manualPrice, price: manualPrice ?? price }
  const quantity = manualPrice === undefined ? 1 : quantityFromAmount(manualPrice, price)
  return { ...now, manualPrice, price, quantity }
}

export function toggleByAmount(now: Configuration): Configuration {
  const position = now.position ?? 0
  const price = listPrice(now.product, position)
  return {
    ...now,
    position,
    price,
    quantity: 1,
    manualPrice: undefined,
    isCustomPrice: false,
    isByAmount: !now.isByAmount,
  }
}

export type ConfiguratorField = "quantity" | "second"

/** Tab walks the list prices from the quantity field, then reaches the second field; it never leaves the panel. */
export function tabFrom(
  now: Configuration,
  field: ConfiguratorField | undefined,
  backwards: boolean,
): [next: Configuration, focus: ConfiguratorField] {
  const hasCustomPrice = now.manualPrice !== undefined && !now.isByAmount
  const offered = offeredPrices(now).length
  if (hasCustomPrice || !field) return [now, field === "quantity" ? "second" : "quantity"]
  if (field === "second") {
    if (backwards) return [offered > 0 ? selectPrice(now, offered - 1) : now, "quantity"]
    return [now.manualPrice === undefined ? selectPrice(now, 0) : now, "quantity"]
  }
  if (backwards) return [now, "second"]
  const next = (now.position ?? 0) + 1
  if (next < offered) return [selectPrice(now, next), "quantity"]
  // Selling by amount has no custom price: the walk starts again, so that the price in use is always marked.
  return [now.isByAmount ? selectPrice(now, 0) : enterSecondField(now), "second"]
}

/** The line that confirming would make. Sold by amount, its total is that amount and its quantity follows. */
export function lineOf({
  product,
  price,
  manualPrice,
  isByAmount,
  position,
  quantity,
}: Configuration): CartItem {
  const amount = isByAmount ? manualPrice : undefined
  const isManual = manualPrice !== undefined || isByAmount
  const line = newCartLine(product, {
    quantity: roundQuantity(amount === undefined ? (quantity ?? 1) : quantityFromAmount(amount, price)),
    price,
    price_mode: isManual ? "manual" : "fixed",
    price_position: isManual ? null : position,
  })
  return amount === undefined ? line : chargedAt(line, roundMoney(amount))
}

/**
 * A price below cost passes: whether it may be sold so is for the minimum margin to say, at the checkout. What is given
 * away, or made again, costs a typed 0; a product without a price is not meant to be free.
 */
export const productConfigSchema = z
  .object({
    quantity: z.number().positive("La cantidad debe ser mayor a cero"),
    price: z.number().nonnegative(),
    price_mode: z.string(),
  })
  .refine(({ price, price_mode }) => price > 0 || price_mode === "manual", {
    path: ["price"],
    error: "El precio debe ser mayor a cero",
  })
