/*
 * Checks the values of the product, presentation and combo forms before they are sent. Each schema
 * extends one set of common fields with its own, then adds the rules that compare several fields,
 * such as a price of 0 or a product repeated in a recipe. Those rules attach each message to the
 * path of one field, so that it shows beside the input to correct. The value types come from the
 * schemas, so a changed field reaches the forms through the types.
 */
import { z } from "zod"
import { BAR_CODE_REGEX } from "../../../common/catalogue/names.ts"
import { MAX_PRICES } from "../../../common/catalogue/price-levels.ts"

/**
 * The recipe section hands the same limit to its list, so list and schema can't disagree.
 */
export const MAX_COMPONENTS = 50

export const PRICING_MODE = { PACKAGING: "PACKAGING", QUANTITY: "QUANTITY" } as const

/** Below what the columns hold, and far below a bar code scanned into the wrong field. */
const LARGEST_NUMBER = 99_999_999_999

/**
 * Accepts 0 up to and including the largest number. Zero passes here because a cost or a stock may
 * be 0; where it may not, a later rule refuses it.
 */
const amount = (negative: string) =>
  z.number("Escribe un número").min(0, negative).max(LARGEST_NUMBER, "El número es demasiado grande")

/** What the three kinds of product have in common. */
const productFields = z.object({
  name: z.string().regex(/\S/, "El nombre es requerido"),
  sku_code: z.string(),
  bar_code: z
    .string()
    .refine((code) => BAR_CODE_REGEX.test(code.trim()), "Solo se permiten letras y números"),
  description: z.string(),
  show_in_pos: z.boolean(),
  prices: z
    .array(
      z.object({
        id: z.number().optional(),
        sale_price: amount("El precio no puede ser negativo"),
        margin: z.number(),
      }),
    )
    .min(1, "Agrega al menos un precio de venta")
    .max(MAX_PRICES, `Máximo ${MAX_PRICES} precios de venta`),
})

const webCatalogueFields = { catalog_visible: z.boolean(), catalog_out_of_stock: z.boolean() }

export type ProductFields = z.infer<typeof productFields>
export type FormPrice = ProductFields["prices"][number]

const refuse = (context: z.RefinementCtx, path: (string | number)[], message: string) =>
  context.addIssue({ code: "custom", path, message })

/** What is only bought or only goes into recipes needs no price. One below the cost is a warning, not an error. */
function requirePrices({ show_in_pos, prices }: ProductFields, context: z.RefinementCtx) {
  for (const [index, { sale_price }] of prices.entries()) {
    // With prices of 0 and 0, a product hidden from the till is refused only for the second; one
    // shown there, for both.
    if (sale_price === 0 && (show_in_pos || index > 0)) {
      refuse(context, ["prices", index, "sale_price"], "El precio debe ser mayor que 0")
    }
  }
}

export const productSchema = productFields
  .extend({
    ...webCatalogueFields,
    /** Null leaves the stored stock alone. */
    stock: amount("El stock no puede ser negativo").nullable(),
    cost: amount("El costo no puede ser negativo"),
    is_purchasable: z.boolean(),
    packaging_id: z.number().nullish(),
    category_id: z.number().nullish(),
    tax_rate_id: z.number().nullish(),
  })
  .superRefine(requirePrices)

/**
 * A packaging_id of 0 means none chosen and passes the field's own check, since a presentation
 * measured by quantity needs none. The last rule asks for whichever of the two measures the mode
 * uses and ignores the other.
 */
export const variantSchema = productFields
  .extend({
    ...webCatalogueFields,
    parent_id: z.number().positive("Elige el producto base"),
    pricing_mode: z.enum(PRICING_MODE),
    packaging_id: z.number(),
    packaging_value: amount("La cantidad no puede ser negativa"),
    use_parent_image: z.boolean(),
  })
  .superRefine(requirePrices)
  .superRefine(({ pricing_mode, packaging_id, packaging_value }, context) => {
    if (pricing_mode === PRICING_MODE.PACKAGING && !packaging_id) {
      refuse(context, ["packaging_id"], "Elige un empaque")
    }
    if (pricing_mode === PRICING_MODE.QUANTITY && packaging_value === 0) {
      refuse(context, ["packaging_value"], "La cantidad debe ser mayor que 0")
    }
  })

/** The form has a first line for each combo that needs one: an archived one may have none left. */
export const comboSchema = productFields
  .extend({
    components: z
      .array(
        z.object({
          component_product_id: z.number().positive("Elige un producto"),
          quantity: z
            .number()
            .positive("Debe ser mayor que 0")
            .max(LARGEST_NUMBER, "El número es demasiado grande"),
        }),
      )
      .max(MAX_COMPONENTS, `Una receta admite hasta ${MAX_COMPONENTS} productos.`),
  })
  .superRefine(requirePrices)
  .superRefine(({ components }, context) => {
    const ids = components.map((line) => line.component_product_id)
    for (const [index, id] of ids.entries()) {
      // Components 7, 3, 7 mark the third line, as 7 is first found at index 0. Lines still at 0
      // are skipped: they aren't duplicates, and their own field already refuses them.
      if (id && ids.indexOf(id) < index) {
        refuse(
          context,
          ["components", index, "component_product_id"],
          "Ya está en la receta: suma las cantidades en una sola línea",
        )
      }
    }
  })

export type BaseValues = z.infer<typeof productSchema>
export type VariantValues = z.infer<typeof variantSchema>
export type ComboValues = z.infer<typeof comboSchema>
