/*
 * Fills a shop with products, brings their prices up to three levels, and times two catalogue
 * routes against bare statements over the same tables. The price levels must be there before the
 * timing, since they add rows to both sides.
 */
import { sql } from "kysely"
import { getDataSource } from "../main/database/data-source.ts"
import { withDatabase } from "./database.ts"
import { report } from "./report.ts"
import { fillShop } from "./shop/fill-shop.ts"
import { readSizeOptions } from "./shop/size-options.ts"
import { timeWholeList } from "./whole-list.ts"

// The two answers that hold the whole catalogue.

const { products, runs } = readSizeOptions({ products: 10_000, runs: 15 })
const LEVELS = 3

/** Only the columns that travel: a floor that read more would flatter the road. */
const BARE_READS = [
  `select id, name, bar_code, sku_code, description, stock, cost, product_type, parent_id, packaging_id, category_id,
    show_in_pos, is_purchasable, archived, created_by, updated_by, created_at, updated_at from products`,
  "select id, product_id, sale_price, profit, margin from product_prices",
  "select id, name, value, is_auto from packagings",
  "select id, name from categories",
  "select combo_product_id, component_product_id, quantity from combo_components",
]

/**
 * Adds only the levels that a product lacks, because a group survives when its level exceeds the
 * number of prices there already. A product with one price of 1000 gets levels 2 and 3, at 998 and
 * 997; one with three prices gets nothing.
 */
const addPriceLevels = () =>
  sql`
    insert into product_prices (product_id, sale_price, profit, margin, created_by)
    select product_id, min(sale_price) - level, min(profit) - level, min(margin), min(created_by)
    from product_prices, generate_series(1, ${LEVELS}) as level
    group by product_id, level having level > count(*);
  `.execute(getDataSource())

await withDatabase(async () => {
  const { owner } = await fillShop({ products })
  await addPriceLevels()
  for (const path of ["/inventory", "/pos-data/items"]) {
    const times = await timeWholeList(path, owner, BARE_READS, runs)
    report(`GET ${path}, ${products} products`, { ...times, atMost: 3 })
  }
})
