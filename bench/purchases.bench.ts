/*
 * Measures two things in a shop with many past purchases: the route that lists them, beside bare
 * reads of their tables, and the receiving of a purchase of a hundred lines, beside the same work
 * in handwritten SQL. The list comes first, because the receipts add purchases of their own.
 */
import { randomUUID } from "node:crypto"
import { sql } from "kysely"
import pg from "pg"
import { createPurchase } from "../main/catalogue/purchasing/purchases/creation.ts"
import { receivePurchase } from "../main/catalogue/purchasing/purchases/receipt.ts"
import { getDataSource } from "../main/database/data-source.ts"
import { setCurrentUser } from "../main/identity/acting-user.ts"
import { timeByTurns } from "./by-turns.ts"
import { withDatabase } from "./database.ts"
import { receiveByHand } from "./receipt-floor.ts"
import { report } from "./report.ts"
import { seededChance } from "./shop/chance.ts"
import { fillShop } from "./shop/fill-shop.ts"
import { addPastPurchases, basesOf, purchaseLineOf } from "./shop/purchases.ts"
import type { Shop } from "./shop/shop.ts"
import { readSizeOptions } from "./shop/size-options.ts"
import { timeWholeList } from "./whole-list.ts"

const { purchases, products, runs } = readSizeOptions({ purchases: 20_000, products: 10_000, runs: 15 })
const LINES = 100

const BARE_READS = ["purchases where not is_deleted", "purchase_credits", "carrier_credits"].map(
  (rows) => `select * from ${rows}`,
)

/**
 * A purchase is used up once it is received, so enough for both sides are made before the clock
 * starts: 15 runs need 30. Each side takes its next one from the end of the same list. The lines
 * name the same products throughout, so both sides work on the same rows.
 */
async function timeReceipts(address: string, shop: Shop) {
  const chance = seededChance(7)
  const goods = basesOf(shop.products).slice(0, LINES)
  const ordered: number[] = []
  while (ordered.length < runs * 2) {
    const lines = goods.map((product) => purchaseLineOf(product, chance))
    ordered.push(await createPurchase({ supplier_id: 1, lines }))
  }
  const client = new pg.Client(address)
  await client.connect()
  return timeByTurns(
    runs,
    () => receivePurchase(ordered.pop()!, { received_by: "Luis", client_operation_id: randomUUID() }),
    () => receiveByHand(client, ordered.pop()!),
  ).finally(() => client.end())
}

await withDatabase(async (address) => {
  const shop = await fillShop({ products })
  setCurrentUser(shop.owner)
  await addPastPurchases(purchases)
  // Clears dead rows and refreshes the planner's statistics after the bulk filling, so that plans
  // fit the tables as they now are.
  await sql`vacuum analyze`.execute(getDataSource())
  const list = await timeWholeList("/purchases?showAll=true", shop.owner, BARE_READS, runs)
  report(`GET /purchases, ${purchases} purchases`, { ...list, atMost: 3 })
  report(`receiving ${LINES} lines`, { ...(await timeReceipts(address, shop)), atMost: 5 })
})
