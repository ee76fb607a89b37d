import { z } from "zod"
import { roundMoney } from "../../../common/amounts.ts"
import { optionalText, readId, requiredText } from "../../service-access/rest/request-values.ts"

// The fields that the catalogue's requests have in common.

/** A finite number, sent as one or as its text. */
export const numberField = (message: string) =>
  z.preprocess(
    (value) => (typeof value === "string" && value.trim() ? Number(value) : value),
    z.number(message),
  )

const notNegative = (message: string) => numberField(message).refine((value) => value >= 0, message)

export const idField = (message: string) => numberField(message).refine((id) => readId(id), message)

/** Null for a row that is not named: absent, null or 0. */
export const referenceField = (message: string) =>
  z.preprocess((value) => value || null, idField(message).nullable()).default(null)

export const nameField = requiredText("El nombre es requerido.")

export const productTexts = {
  sku_code: optionalText("El código SKU"),
  bar_code: optionalText("El código de barras"),
  description: optionalText("La descripción"),
}

export const costField = notNegative("El costo no es válido.")
export const stockField = numberField("El stock no es válido.")
export const salePriceField = notNegative("El precio de venta no es válido.").transform(roundMoney)

const VALUE_REQUIRED = "El valor del empaque debe ser mayor que 0."

/** Rounded as its column holds it. A product in a packaging of 0 could not be sold. */
export const packagingValueField = numberField(VALUE_REQUIRED)
  .transform(roundMoney)
  .refine((value) => value > 0, VALUE_REQUIRED)
