import { roundMoney } from "../../../common/amounts.ts"
import type { ProductImportItem, ProductPayload } from "../../../common/catalogue/product-requests.ts"
import { numberField, optionalText } from "../../service-access/rest/request-values.ts"

// The fields that the requests for products and packagings have in common.

const notNegative = (message: string) => numberField(message).refine((value) => value >= 0, message)

export const productTexts = {
  sku_code: optionalText("El código SKU"),
  bar_code: optionalText("El código de barras"),
  description: optionalText("La descripción"),
} satisfies Partial<Record<keyof ProductPayload & keyof ProductImportItem, unknown>>

export const costField = notNegative("El costo no es válido.")
export const stockField = numberField("El stock no es válido.")
export const salePriceField = notNegative("El precio de venta no es válido.").transform(roundMoney)

const VALUE_REQUIRED = "El valor del empaque debe ser mayor que 0."

/** Rounded as its column holds it. A product in a packaging of 0 could not be sold. */
export const packagingValueField = numberField(VALUE_REQUIRED)
  .transform(roundMoney)
  .refine((value) => value > 0, VALUE_REQUIRED)
