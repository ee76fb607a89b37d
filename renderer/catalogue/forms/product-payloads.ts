import { roundToDecimals } from "../../../common/amounts.ts"
import type { ProductPayload } from "../../../common/catalogue/product-requests.ts"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { toFormPrices, toPayloadPrices } from "./form-prices.ts"
import {
  type BaseValues,
  type ComboValues,
  PRICING_MODE,
  type ProductFields,
  type VariantValues,
} from "./product-schemas.ts"

// From a stored product, or from nothing, to the values of its form; and from those to what is saved.

type Stored = NormalizedProduct | undefined

export const EMPTY_RECIPE_LINE = { component_product_id: 0, quantity: 0 }

const commonValues = (product: Stored): ProductFields => ({
  name: product?.name ?? "",
  sku_code: product?.sku_code ?? "",
  bar_code: product?.bar_code ?? "",
  description: product?.description ?? "",
  show_in_pos: product?.show_in_pos ?? true,
  prices: toFormPrices(product),
})

const webCatalogueFlags = (
  source: Partial<Pick<BaseValues, "catalog_visible" | "catalog_out_of_stock">> = {},
) => ({
  catalog_visible: source.catalog_visible ?? true,
  catalog_out_of_stock: source.catalog_out_of_stock ?? false,
})

/** Names each field of the form: one that is left out would be shown, and never stored. */
type Sent<Values> = ProductPayload & Record<keyof Values, unknown>

const commonPayload = (values: ProductFields, cost: number | undefined) => ({
  name: values.name,
  sku_code: values.sku_code || null,
  bar_code: values.bar_code || null,
  description: values.description || null,
  show_in_pos: values.show_in_pos,
  cost,
  prices: toPayloadPrices(values.prices, cost),
})

/** `stock` is held in minimum units, so that counting it in another packaging never changes it. */
export const toBaseValues = (product: Stored): BaseValues => ({
  ...commonValues(product),
  ...webCatalogueFlags(product),
  // An oversold product's stock is shown as it is, but must not keep the rest from being saved.
  stock: product && product.stock < 0 ? null : (product?.stock ?? 0),
  cost: product?.cost ?? 0,
  is_purchasable: product?.is_purchasable ?? false,
  packaging_id: product?.packaging_id ?? null,
  category_id: product?.category_id ?? null,
  tax_rate_id: product?.tax_rate_id ?? null,
})

/**
 * Stock and cost travel only when they were changed: sales and purchases go on while the form is open. What somebody
 * has made a presentation meanwhile stays one.
 */
export const toBasePayload = (values: BaseValues, product: Stored): Sent<BaseValues> => ({
  ...commonPayload(values, values.cost === product?.cost ? undefined : values.cost),
  ...webCatalogueFlags(values),
  product_type: "SIMPLE",
  stock: values.stock === product?.stock ? undefined : (values.stock ?? undefined),
  is_purchasable: values.is_purchasable,
  parent_id: product?.parent_id,
  use_parent_image: product?.use_parent_image,
  packaging_id: values.packaging_id,
  category_id: values.category_id,
  tax_rate_id: values.tax_rate_id,
})

/** A base that is being converted keeps its data and prices, and gets a new base and measure. */
export function toVariantValues(product: Stored): VariantValues {
  const presentation = product?.parent_id ? product : undefined
  const isVariable = presentation?.packaging?.is_auto === true
  return {
    ...commonValues(product),
    ...webCatalogueFlags(product),
    parent_id: presentation?.parent_id ?? 0,
    pricing_mode: isVariable ? PRICING_MODE.QUANTITY : PRICING_MODE.PACKAGING,
    packaging_id: isVariable ? 0 : (presentation?.packaging_id ?? 0),
    packaging_value: isVariable ? Number(presentation?.packaging?.value) : 0,
    use_parent_image: presentation?.use_parent_image ?? false,
  }
}

/** Whether a presentation takes as much of the same base as it did. */
export function isMeasuredAs(values: VariantValues, stored: NormalizedProduct) {
  if (stored.parent_id === null) return false
  const { parent_id, pricing_mode, packaging_id, packaging_value } = toVariantValues(stored)
  const isSameMeasure =
    pricing_mode === PRICING_MODE.PACKAGING
      ? values.packaging_id === packaging_id
      : values.packaging_value === packaging_value
  return values.parent_id === parent_id && values.pricing_mode === pricing_mode && isSameMeasure
}

/** Without a cost the stored one stays. */
export const toVariantPayload = (
  values: VariantValues,
  { cost, category_id }: { cost?: number; category_id: number | null },
): Sent<Omit<VariantValues, "pricing_mode" | "packaging_id" | "packaging_value">> => ({
  ...commonPayload(values, cost),
  ...webCatalogueFlags(values),
  ...(values.pricing_mode === PRICING_MODE.PACKAGING
    ? { packaging_id: values.packaging_id }
    : { packaging_value: roundToDecimals(values.packaging_value, 2) }),
  product_type: "SIMPLE",
  stock: 0,
  parent_id: values.parent_id,
  category_id,
  use_parent_image: values.use_parent_image,
})

/** Archived goods are in no recipe that a window gets: an archived combo may have none left. */
export const toComboValues = (product: Stored): ComboValues => {
  const components = (product?.components ?? []).map(({ component_product_id, quantity }) => ({
    component_product_id,
    quantity,
  }))
  const isComplete = components.length > 0 || product?.archived
  return { ...commonValues(product), components: isComplete ? components : [EMPTY_RECIPE_LINE] }
}

const recipeOf = ({ components }: ComboValues) =>
  components.map(({ component_product_id, quantity }) => `${quantity} × ${component_product_id}`).join()

/** `cost` is that of the recipe in the form; another one's is worked out where it is stored. */
export function toComboPayload(values: ComboValues, product: Stored, cost: number): Sent<ComboValues> {
  const keepsRecipe = recipeOf(values) === recipeOf(toComboValues(product))
  return {
    ...commonPayload(values, keepsRecipe ? undefined : cost),
    product_type: "COMBO",
    stock: 0,
    is_purchasable: false,
    parent_id: null,
    packaging_id: null,
    category_id: product?.category_id ?? null,
    components: keepsRecipe && product?.archived ? undefined : values.components,
  }
}
