import { once } from "node:events"
import { mkdtempSync, rmSync } from "node:fs"
import type { AddressInfo } from "node:net"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { mock } from "node:test"
import { sql } from "kysely"
import { getDataSource } from "../main/database/data-source.ts"
import { generateToken } from "../main/identity/tokens.ts"
import { createApp } from "../main/service-access/rest/application.ts"
import { MOUNT_TABLE } from "../main/shell/server/mount-table.ts"
import { timeByTurns } from "./by-turns.ts"
import { withDatabase } from "./database.ts"
import { report } from "./report.ts"
import { fillShop } from "./shop/fill-shop.ts"
import { readSizeOptions } from "./shop/size-options.ts"

// The two answers that hold the whole catalogue, from the request to their last byte, beside the bare reading of
// the tables that they are made of.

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

const addPriceLevels = () =>
  sql`
    insert into product_prices (product_id, sale_price, profit, margin, created_by)
    select product_id, min(sale_price) - level, min(profit) - level, min(margin), min(created_by)
    from product_prices, generate_series(1, ${LEVELS}) as level
    group by product_id, level having level > count(*);
  `.execute(getDataSource())

async function readBare() {
  for (const statement of BARE_READS) await sql.raw(statement).execute(getDataSource())
}

// The tokens' secret is made at first use, in the data folder.
const folder = mkdtempSync(join(tmpdir(), "tendalix-bench-"))
process.env.TENDALIX_DATA_FOLDER = folder
process.on("exit", () => rmSync(folder, { recursive: true, force: true }))

await withDatabase(async () => {
  const { owner } = await fillShop({ products })
  await addPriceLevels()
  const headers = { authorization: `Bearer ${await generateToken(owner)}` }
  const server = createApp(MOUNT_TABLE).listen(0, "127.0.0.1")
  await once(server, "listening")
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`

  for (const path of ["/inventory", "/pos-data/items"]) {
    const ask = async () => {
      const reply = await fetch(address + path, { headers })
      if (!reply.ok) throw new Error(`${path}: ${await reply.text()}`)
      await reply.arrayBuffer()
    }
    // The server writes a line for each request.
    const log = mock.method(console, "log", () => {})
    const times = await timeByTurns(runs, ask, readBare)
    log.mock.restore()
    report(`GET ${path}, ${products} products`, { ...times, atMost: 3 })
  }
  server.close()
})
