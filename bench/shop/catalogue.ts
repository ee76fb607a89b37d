/*
 * Makes up a shop's products and adds them, with their categories, packagings, prices and combo
 * parts, to a row buffer that is flushed once at the end. A product's place in the sequence
 * decides whether it is a pack, a combo, produce or a packaged good; packs and combos are built
 * from the packaged goods made just before. The chance passed in supplies the variation, so the
 * same seed and count give the same catalogue. Adding or removing a draw shifts every value that
 * follows.
 */
import type { Insertable } from "kysely"
import { calculatePriceFields } from "../../common/catalogue/price-levels.ts"
import type { ComboRecipeEntry } from "../../common/sales/combo-recipe.ts"
import type { ProductTable } from "../../main/database/tables.ts"
import type { Chance } from "./chance.ts"
import { BRANDS, GROCERIES, PRODUCE, VARIETIES } from "./groceries.ts"
import type { Author } from "./people.ts"
import { openRowBuffer } from "./row-buffer.ts"

/**
 * What the rest of the filling needs to know of a product once its row is added. The packaging
 * value is 1 for a single piece, 6 for a six-pack and 1000 for produce by the kilo.
 */
export interface ShopProduct {
  id: number
  name: string
  cost: number
  price: number
  barCode: string | null
  packagingValue: number
  recipe: ComboRecipeEntry[] | null
  /** The minimum units of base products that one unit takes. */
  takes: ComboRecipeEntry[]
  byWeight: boolean
}

/**
 * Rounds to the nearest step but never below one step, so no price becomes zero: with a step of
 * 50, 1234 gives 1250 and 10 gives 50.
 */
const roundTo = (step: number, value: number) => Math.max(step, Math.round(value / step) * step)

/** An EAN-13 with Colombia's prefix. */
function barCodeOf(number: number): string {
  // Product 1 gives 770100000037. Its digits, weighted 1 and 3 in turn, add up to 55, so the check
  // digit is 5. The outer remainder turns a 10 into 0 where the sum already ends in 0.
  const digits = `770${String(100_000_000 + number * 37).slice(-9)}`
  const weighted = [...digits].reduce((total, digit, place) => total + Number(digit) * (place % 2 ? 3 : 1), 0)
  return `${digits}${(10 - (weighted % 10)) % 10}`
}

/** Packaged goods without end and without a name twice: each size of each kind, brand after brand. */
function* packagedGoods(chance: Chance) {
  const shelf = Object.entries(GROCERIES)
    .flatMap(([category, goods]) =>
      goods.flatMap(([kind, sizes], place) =>
        Object.entries(sizes).map(([size, price], rank) => ({ category, kind, size, price, place, rank })),
      ),
    )
    // A small shop gets something of every category first.
    .sort((a, b) => a.rank - b.rank || a.place - b.place)
  // Each round walks the whole shelf once, with the brands moved on by one. After as many rounds
  // as there are brands the variety changes, and once the varieties are used up a "Ref." number
  // keeps the names apart.
  for (let round = 0; ; round++) {
    const line = Math.floor(round / BRANDS.length)
    const edition = line < VARIETIES.length ? "" : `Ref. ${Math.floor(line / VARIETIES.length)}`
    for (const [index, { category, kind, size, price }] of shelf.entries()) {
      const words = [
        kind,
        BRANDS[(round + index) % BRANDS.length],
        VARIETIES[line % VARIETIES.length],
        size,
        edition,
      ]
      const name = words.filter(Boolean).join(" ")
      // Between 88% and just under 113% of the listed price, so brands of the same thing differ.
      yield { category, name, price: roundTo(50, price * (0.88 + chance.fraction() / 4)) }
    }
  }
}

/** Base products, with a six-pack or a combo now and then and produce by the kilo. Answers the opening stocks too. */
export async function fillCatalogue(count: number, author: Author, since: Date, chance: Chance) {
  const rows = await openRowBuffer([
    "categories",
    "packagings",
    "products",
    "product_prices",
    "combo_components",
  ])
  const categories = new Map(
    [...Object.keys(GROCERIES), "Frutas y verduras", "Combos"].map((name) => [
      name,
      rows.add("categories", { name, ...author }),
    ]),
  )
  // Single pieces have no entry here, which leaves their packaging null.
  const packagingOf: Record<number, number> = {
    6: rows.add("packagings", { name: "Paquete x 6", value: 6, ...author }),
    1000: rows.add("packagings", { name: "Kilo", value: 1000, ...author }),
  }
  const products: ShopProduct[] = []
  const stocks = new Map<number, number>()

  type Traits = Pick<ShopProduct, "name" | "price"> &
    Partial<ShopProduct> & { category: string; parentId?: number }
  function add({ name, price, category, parentId, packagingValue = 1, recipe = null, ...traits }: Traits) {
    const byWeight = packagingValue === 1000
    // Unless given, the cost is 62% to just under 82% of the price. Packs and combos pass their
    // own, so that it agrees with their parts.
    const cost = traits.cost ?? roundTo(10, price * (0.62 + chance.fraction() / 5))
    // Packs and combos have no stock of their own; selling them draws on the base products named
    // in takes.
    const holdsStock = !parentId && !recipe
    const number = products.length + 1
    // Stock counts minimum units, so 20 kilos are stored as 20,000. Each product is dated a second
    // before the previous one, which gives every one a different time.
    const row: Insertable<ProductTable> = {
      name,
      cost,
      stock: holdsStock ? chance.between(0, 120) * packagingValue : 0,
      bar_code: byWeight || recipe ? null : barCodeOf(number),
      sku_code: `P${String(number).padStart(5, "0")}`,
      product_type: recipe ? "COMBO" : "SIMPLE",
      parent_id: parentId ?? null,
      packaging_id: packagingOf[packagingValue] ?? null,
      category_id: categories.get(category),
      show_in_pos: true,
      is_purchasable: holdsStock,
      created_at: new Date(since.getTime() - number * 1000),
      ...author,
    }
    const id = rows.add("products", row)
    // About one product in three gets a second price some 6% lower: 5000 and 4700.
    for (const sale_price of chance.oneIn(3) ? [price, roundTo(50, price * 0.94)] : [price]) {
      rows.add("product_prices", {
        product_id: id,
        sale_price,
        ...calculatePriceFields(sale_price, cost),
        ...author,
      })
    }
    for (const entry of recipe ?? []) rows.add("combo_components", { combo_product_id: id, ...entry })
    if (holdsStock) stocks.set(id, row.stock!)
    // A six-pack takes 6 of its parent, a kilo 1000 of itself, and a combo what its recipe lists.
    const takes = recipe ?? [{ component_product_id: parentId ?? id, quantity: packagingValue }]
    products.push({ id, name, cost, price, barCode: row.bar_code!, packagingValue, recipe, takes, byWeight })
    return products.at(-1)!
  }

  const produce = Object.entries(PRODUCE)
  const goods = packagedGoods(chance)
  // The two latest packaged goods, newest first, for packs and combos to build on.
  let last: (ShopProduct & { category: string })[] = []
  while (products.length < count) {
    const place = products.length
    const [base, other] = last
    // Six pieces for the price of 5.7: a base of 2000 gives a pack at 11,400.
    if (place % 12 === 7 && base) {
      const price = roundTo(100, base.price * 5.7)
      const name = `${base.name} paquete x 6`
      add({ name, price, cost: base.cost * 6, category: base.category, parentId: base.id, packagingValue: 6 })
    } else if (place % 60 === 14 && base && other) {
      // Two goods at 5% off their joint price: 2000 and 4000 give 5700.
      add({
        name: `Combo ${base.name} + ${other.name}`,
        price: roundTo(100, (base.price + other.price) * 0.95),
        cost: base.cost + other.cost,
        category: "Combos",
        recipe: [base, other].map(({ id }) => ({ component_product_id: id, quantity: 1 })),
      })
    } else if (place % 6 === 4 && produce.length > 0) {
      // Each kind of produce is used once. When the list is empty, these places go to packaged
      // goods.
      const [name, price] = produce.shift()!
      add({ name, price, category: "Frutas y verduras", packagingValue: 1000 })
    } else {
      // The generator never finishes, so there is a value at every call.
      const next = goods.next().value!
      last = [{ ...add(next), category: next.category }, ...last.slice(0, 1)]
    }
  }
  await rows.flush()
  return { products, stocks }
}
