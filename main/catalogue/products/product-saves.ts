import { z } from "zod"
import { roundMoney, roundQuantity } from "../../../common/amounts.ts"
import type {
  PayloadPrice,
  ProductCreateReply,
  ProductUpdateReply,
} from "../../../common/catalogue/product-requests.ts"
import type { Tx } from "../../database/data-source.ts"
import type { Product } from "../../database/tables.ts"
import { inTransaction } from "../../database/transaction.ts"
import { type CurrentUser, getCurrentUser } from "../../identity/acting-user.ts"
import { assertMadeFor, madeForField } from "../../service-access/made-for.ts"
import {
  nameField,
  numberField,
  parseBody,
  referenceField,
} from "../../service-access/rest/request-values.ts"
import {
  clearComboComponents,
  comboCostFromComponents,
  componentIdsOf,
  resolveComboComponents,
  syncComboComponents,
} from "./combo-recipes.ts"
import { recordManualCostEditHistory } from "./costs/cost-changes.ts"
import { passOnCostEdit } from "./costs/cost-propagation.ts"
import { resolveAutoPackagingId } from "./packagings.ts"
import { loadPriceLevels, syncFormPrices, withoutFigures } from "./price-levels.ts"
import { assertCanBecome, assertParentIsBase, lockFamilies } from "./product-family.ts"
import { costField, productTexts, salePriceField, stockField } from "./product-fields.ts"
import { productNotFound } from "./product-reads.ts"
import { applyProductUpdate, createProductWithPrices, type ProductValues } from "./product-writer.ts"

const figure = (message: string) =>
  numberField(message)
    .nullish()
    .transform((value) => value ?? undefined)

const PRICES_REQUIRED = "Los precios de venta son requeridos."
const priceLevel = z.object(
  {
    id: numberField("Precio inválido").nullish(),
    sale_price: salePriceField,
    profit: figure("La ganancia no es válida."),
    margin: figure("El margen no es válido."),
  } satisfies Record<keyof PayloadPrice, unknown>,
  PRICES_REQUIRED,
)

const newProduct = z.object(
  {
    name: nameField,
    cost: costField.nullish(),
    stock: stockField.transform(roundQuantity).nullish(),
    ...productTexts,
    product_type: z.enum(["SIMPLE", "COMBO"], "El tipo de producto no es válido.").nullish(),
    parent_id: referenceField("Producto padre no encontrado."),
    packaging_id: referenceField("Empaque no encontrado."),
    packaging_value: figure("El valor del empaque no es válido."),
    category_id: referenceField("Categoría no encontrada."),
    show_in_pos: z.unknown().optional(),
    is_purchasable: z.unknown().optional(),
    prices: z.array(priceLevel, PRICES_REQUIRED),
    components: z.unknown().optional(),
  },
  "Payload inválido",
)
const changedProduct = newProduct.extend({
  name: nameField.nullish(),
  made_for: madeForField,
  seen_stock: stockField.nullish(),
  prices: newProduct.shape.prices.default([]),
})
type Payload = z.output<typeof changedProduct>

/** What a person makes of the stock that they saw, carried over to the one that there is by now. */
function stockOf({ stock, seen_stock }: Payload, stored?: Product) {
  if (!stored || typeof stock !== "number") return stock ?? stored?.stock ?? 0
  return Math.max(roundQuantity(stock + stored.stock - (seen_stock ?? stored.stock)), Math.min(stock, 0))
}

/** Where the payload puts the product; a combo is always at the root. */
function placeOf(payload: Payload, stored?: Product) {
  const product_type = payload.product_type ?? stored?.product_type ?? "SIMPLE"
  return { product_type, parent_id: product_type === "COMBO" ? null : payload.parent_id }
}

const leanedOn = (payload: Payload) => [payload.parent_id, ...componentIdsOf(payload.components)]

/** What a payload makes of a product, new or stored. */
async function resolvePayload(tx: Tx, payload: Payload, stored: Product | undefined, user: CurrentUser) {
  const place = placeOf(payload, stored)
  const isCombo = place.product_type === "COMBO"
  // The goods of an archived combo may be archived too, and then no recipe could be sent: it keeps its own.
  const keepsRecipe = stored?.archived && stored.product_type === "COMBO" && !payload.components
  const recipe =
    isCombo && !keepsRecipe
      ? await resolveComboComponents(tx, stored?.id ?? null, payload.components)
      : undefined
  const exactCost = recipe ? comboCostFromComponents(recipe) : (payload.cost ?? stored?.cost ?? 0)
  const ownStock = isCombo ? (stored?.stock ?? 0) : stockOf(payload, stored)
  const values: ProductValues = {
    ...place,
    name: payload.name ?? stored!.name,
    bar_code: payload.bar_code,
    sku_code: payload.sku_code,
    description: payload.description,
    stock: place.parent_id === null ? ownStock : 0,
    cost: roundMoney(exactCost),
    packaging_id: isCombo ? null : await resolvePackagingId(tx, payload, user),
    category_id: payload.category_id,
    show_in_pos: payload.show_in_pos !== false,
    is_purchasable: !isCombo && payload.is_purchasable === true,
  }
  // A form's profits and margins hold only for the cost that it knew.
  const prices = payload.cost === exactCost ? payload.prices : withoutFigures(payload.prices)
  return { values, prices, recipe, exactCost }
}

async function resolvePackagingId(tx: Tx, { packaging_id, packaging_value = 0 }: Payload, user: CurrentUser) {
  return packaging_id ?? (packaging_value > 0 ? resolveAutoPackagingId(tx, packaging_value, user) : null)
}

export const toCreateReply = ({ id, name, created_by, created_at }: Product): ProductCreateReply => ({
  id,
  name,
  created_by,
  created_at: created_at.toISOString(),
})

export async function createProduct(body: unknown): Promise<ProductCreateReply> {
  const payload = parseBody(newProduct, body)
  const user = getCurrentUser()
  return inTransaction(async (tx) => {
    await lockFamilies(tx, [], leanedOn(payload))
    await assertParentIsBase(tx, placeOf(payload).parent_id)
    const { values, prices, recipe } = await resolvePayload(tx, payload, undefined, user)
    const product = await createProductWithPrices(tx, values, prices, user)
    if (recipe) await syncComboComponents(tx, product.id, recipe)
    return toCreateReply(product)
  })
}

/** Stock, cost and price levels stay as they are when the payload brings none. */
export async function updateProduct(id: number, body: unknown): Promise<ProductUpdateReply> {
  const payload = parseBody(changedProduct, body)
  const user = getCurrentUser()
  return inTransaction(async (tx) => {
    const stored = (await lockFamilies(tx, [id], leanedOn(payload))).get(id)
    if (!stored) throw productNotFound()
    assertMadeFor(payload.made_for, stored)
    await assertCanBecome(tx, stored, placeOf(payload, stored))
    const { values, prices: sentPrices, recipe, exactCost } = await resolvePayload(tx, payload, stored, user)
    const storedLevels = await loadPriceLevels(tx, id)
    const prices = sentPrices.length > 0 ? sentPrices : withoutFigures(storedLevels)

    const product = await applyProductUpdate(tx, stored, values, prices, user)
    if (recipe) await syncComboComponents(tx, id, recipe)
    else if (product.product_type !== stored.product_type) await clearComboComponents(tx, id)
    const levelIds = storedLevels.map((level) => level.id)
    await syncFormPrices(tx, product, prices, levelIds, user)
    if (stored.parent_id === null) await recordManualCostEditHistory(tx, id, stored.cost, exactCost)
    await passOnCostEdit(tx, stored, product)
    return {
      id,
      name: product.name,
      updated_by: user.full_name,
      updated_at: product.updated_at.toISOString(),
    }
  })
}
