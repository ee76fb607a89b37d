import { expect, test } from "vitest"
import type { z } from "zod"
import { productRecord } from "../../../tests/support/fixtures/product-records.ts"
import {
  toBasePayload,
  toBaseValues,
  toComboPayload,
  toComboValues,
  toVariantPayload,
  toVariantValues,
} from "./product-payloads.ts"
import { comboSchema, productSchema, variantSchema } from "./product-schemas.ts"

const sent = (payload: object) => JSON.parse(JSON.stringify(payload))
const refusedAt = (schema: z.ZodType, values: object) =>
  schema.safeParse(values).error?.issues.map(({ path }) => path.join(".")) ?? []

const base = productRecord(1, "Arroz", {
  stock: 100,
  salePrices: [1000, 900],
  packaging: { id: 3, name: "Tercio", value: 3, is_auto: false },
  category: { id: 5, name: "Granos" },
})

test.each([100, -4])(
  "a base with stock %d saves its other changes without touching stock or cost",
  (stock) => {
    const stored = { ...base, stock }
    const payload = sent(
      toBasePayload(productSchema.parse({ ...toBaseValues(stored), packaging_id: 8 }), stored),
    )
    expect(payload).not.toHaveProperty("stock")
    expect(payload).not.toHaveProperty("cost")
    expect(payload).toMatchObject({ packaging_id: 8, category_id: 5 })
    expect(payload.prices).toEqual([
      { id: 10, sale_price: 1000 },
      { id: 11, sale_price: 900 },
    ])
  },
)

test("a stock and a cost that were typed travel, zero too", () => {
  expect(toBasePayload({ ...toBaseValues(base), stock: 0, cost: 500 }, base)).toMatchObject({
    stock: 0,
    cost: 500,
    prices: [{ id: 10, profit: 500, margin: 50 }, { id: 11 }],
  })
  expect(toBasePayload(toBaseValues(undefined), undefined)).toMatchObject({ stock: 0, cost: 0 })
})

test("a presentation sends one measure only, and takes its base's category", () => {
  const weighed = productRecord(2, "Arroz 0,5", {
    parent_id: 1,
    packaging: { id: 9, name: "0b1f", value: 0.5, is_auto: true },
  })
  const values = toVariantValues(weighed)
  const variable = sent(toVariantPayload({ ...values, packaging_id: 4 }, { ...base, cost: 133.33 }))
  expect(variable).toMatchObject({
    parent_id: 1,
    category_id: 5,
    stock: 0,
    cost: 133.33,
    packaging_value: 0.5,
  })
  expect(variable).not.toHaveProperty("packaging_id")
  const fixed = sent(toVariantPayload({ ...values, pricing_mode: "PACKAGING", packaging_id: 4 }, base))
  expect([fixed.packaging_id, fixed.packaging_value]).toEqual([4, undefined])
})

test("a base being converted keeps its levels and must be given a base and a measure", () => {
  const values = toVariantValues(base)
  expect(values.prices.map(({ id }) => id)).toEqual([10, 11])
  expect(refusedAt(variantSchema, values)).toEqual(["parent_id", "packaging_id"])
  expect(refusedAt(variantSchema, { ...values, parent_id: 2, pricing_mode: "QUANTITY" })).toEqual([
    "packaging_value",
  ])
})

test("a combo keeps its category, and refuses empty and repeated lines", () => {
  const combo = { ...base, product_type: "COMBO" as const, components: [] }
  const values = toComboValues(combo)
  expect(refusedAt(comboSchema, values)).toEqual([
    "components.0.component_product_id",
    "components.0.quantity",
  ])
  const line = { component_product_id: 4, quantity: 1.5 }
  expect(refusedAt(comboSchema, { ...values, components: [line, line] })).toEqual([
    "components.1.component_product_id",
  ])
  expect(toComboPayload({ ...values, components: [line] }, combo, 750)).toMatchObject({
    ...{ category_id: 5, cost: 750, components: [line], sku_code: null, packaging_id: null },
  })
})

test("an archived combo, whose goods may be archived too, is saved without a recipe until somebody changes it", () => {
  const combo = { ...base, product_type: "COMBO" as const, components: [], archived: true }
  const values = comboSchema.parse(toComboValues(combo))
  expect(sent(toComboPayload(values, combo, 0))).not.toHaveProperty("components")
  const components = [{ component_product_id: 4, quantity: 1.5 }]
  expect(toComboPayload({ ...values, components }, combo, 750)).toMatchObject({ components, cost: 750 })
})

test.each([
  [{ cost: 5000 }, []],
  [{ name: "  ", bar_code: "77-02" }, ["name", "bar_code"]],
  [{ stock: 7_702_004_001_234 }, ["stock"]],
  [{ prices: [{ sale_price: 0, margin: 0 }] }, ["prices.0.sale_price"]],
  [{ prices: [{ sale_price: 0, margin: 0 }], show_in_pos: false }, []],
  [{ prices: [] }, ["prices"]],
])("a base with %j is refused at %j", (change, paths) => {
  expect(refusedAt(productSchema, { ...toBaseValues(base), ...change })).toEqual(paths)
})
