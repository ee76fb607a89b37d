/*
 * Checks the filters, their chips and the facets together on a small catalogue, without a screen.
 * Each row of the table runs through filtering, wording and counting, so the products kept and the
 * chips shown have to agree.
 */
import { expect, test } from "vitest"
import { productRecord } from "../../../tests/support/fixtures/product-records.ts"
import { buildFacets } from "./facets.ts"
import { describeActiveFilters } from "./filter-chips.ts"
import {
  applyInventoryFilters,
  clearFilter,
  countActiveFilters,
  EMPTY_INVENTORY_FILTERS,
  type InventoryFilters,
} from "./inventory-filters.ts"

const dozen = { id: 1, name: "Docena", value: 12, is_auto: false }
/**
 * Huevo has 60 units in dozens, 60 / 12 = 5 packages, so a stock of 5 finds it and it counts as
 * low. Arroz is judged by its first price: 700 passes a maximum of 900 although 5000 would not.
 * Harina has no price at all, and Queso has a category id without a category record.
 */
const products = [
  productRecord(1, "Huevo", { stock: 60, packaging: dozen, category: { id: 1, name: "Pasillo 10" } }),
  productRecord(2, "Arroz", {
    salePrices: [700, 5000],
    is_purchasable: true,
    category: { id: 2, name: "pasillo 2" },
  }),
  productRecord(3, "Harina", { stock: -2, cost: 50, salePrices: [], show_in_pos: false }),
  productRecord(4, "Queso", {
    archived: true,
    category_id: 9,
    packaging: { id: 2, name: "0b1f", value: 0.5, is_auto: true },
  }),
]
/**
 * Starts from the defaults, so the archived Queso stays out unless a case sets the status.
 */
const filtersOf = (given: Partial<InventoryFilters>) => ({ ...EMPTY_INVENTORY_FILTERS, ...given })
/**
 * The facets come from the whole catalogue, not from the filtered products. No-break spaces become
 * plain ones so that the expected labels can be typed.
 */
const chipsOf = (filters: InventoryFilters) =>
  describeActiveFilters(filters, buildFacets(products)).map(({ label }) => label.replaceAll("\u00a0", " "))

// Harina is missing from the price and margin cases because it has neither, and an active range
// turns down a missing number.
test.each<[Partial<InventoryFilters>, string, string[]]>([
  [{}, "Huevo Arroz Harina", []],
  [{ status: "archived" }, "Queso", ["Archivados"]],
  [{ status: "all" }, "Huevo Arroz Harina Queso", ["Activos y archivados"]],
  [{ sellable: "no" }, "Harina", ["No disponible para venta"]],
  [{ purchasable: "yes" }, "Arroz", ["Disponible para compra"]],
  [{ stock_status: "low" }, "Huevo Harina", ["Stock bajo"]],
  [{ stock_status: "out" }, "Harina", ["Agotados"]],
  [{ stock: { min: 5, max: 5 } }, "Huevo", ["Stock = 5"]],
  [{ stock: { min: 5.5, max: -2 } }, "Huevo Harina", ["Stock -2 – 5,5"]],
  [{ sale_price: { min: null, max: 900 } }, "Arroz", ["Precio ≤ $ 900"]],
  [{ cost: { min: 800, max: null } }, "Huevo Arroz", ["Costo ≥ $ 800"]],
  [{ margin: { min: null, max: 0 } }, "Arroz", ["Margen ≤ 0 %"]],
  [{ category_ids: [null, 2, 9] }, "Arroz Harina", ["Categoría: Sin categoría, pasillo 2 y 1 más"]],
  [{ packaging_ids: [1], sellable: "yes" }, "Huevo", ["Disponible para venta", "Empaque: Docena"]],
])("%j keeps %s", (given, names, chips) => {
  const filters = filtersOf(given)
  expect(
    applyInventoryFilters(products, filters)
      .map(({ name }) => name)
      .join(" "),
  ).toBe(names)
  expect(chipsOf(filters)).toEqual(chips)
  // Ties the count of active filters to the number of chips.
  expect(countActiveFilters(filters)).toBe(chips.length)
})

test("what runs out is what can be bought, also when none is left: no pack of it, and no combo", () => {
  const goods = [
    productRecord(1, "Pan", { stock: 0 }),
    productRecord(2, "Leche", { stock: 3 }),
    productRecord(3, "Leche x 6", { stock: 0, parent_id: 2 }),
    productRecord(4, "Desayuno", { stock: 0, product_type: "COMBO" }),
    productRecord(5, "Arroz", { stock: 40 }),
  ]
  // The milk pack fails for its parent and the combo for its type, though both stand at 0; the 40
  // of Arroz is not below 10.
  const low = applyInventoryFilters(goods, filtersOf({ stock_status: "low" }))
  expect(low.map(({ name }) => name)).toEqual(["Pan", "Leche"])
})

test("removing a chip leaves the others", () => {
  // A minimum of 0 is a set end, since only null leaves one open.
  const filters = filtersOf({ status: "all", cost: { min: 0, max: null }, category_ids: [1] })
  expect(chipsOf(clearFilter(filters, "cost"))).toEqual(["Activos y archivados", "Categoría: Pasillo 10"])
})

test("facets count the catalogue, sort as people do, and never show an internal name", () => {
  const { categories, packagings } = buildFacets(products)
  // Numbers inside names sort by value and case does not matter, so "pasillo 2" comes before
  // "Pasillo 10".
  expect(categories.map(({ label }) => label)).toEqual(["#9", "pasillo 2", "Pasillo 10", "Sin categoría"])
  // The automatic packaging is shown by its value, 0.5, in place of its stored name "0b1f".
  expect(packagings.map(({ label, count }) => `${label} ${count}`)).toEqual([
    "Docena 1",
    "Variable x0,5 1",
    "Sin empaque 2",
  ])
})
