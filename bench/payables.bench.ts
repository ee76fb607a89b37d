/*
 * Adds past purchases to a running shop, then measures how its purchases page opens, sorts and
 * answers a search for the digit 7.
 */
import { measureListPage } from "./list-page.ts"
import { withRunningShop } from "./running-shop.ts"
import { addPastPurchases } from "./shop/purchases.ts"
import { readSizeOptions } from "./shop/size-options.ts"

const { purchases, runs } = readSizeOptions({ purchases: 20_000, runs: 9 })

await withRunningShop(
  50,
  async ({ dashboard }) => {
    await addPastPurchases(purchases)
    const name = `${purchases} purchases`
    await measureListPage(dashboard, { name, route: "purchases", runs, search: "7" })
  },
  { purchases: 1 },
)
