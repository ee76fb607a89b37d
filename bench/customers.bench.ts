/*
 * Gives the company customers of a running shop an advance balance, then measures how its
 * customers page opens, sorts and searches.
 */
import { getDataSource } from "../main/database/data-source.ts"
import { measureListPage } from "./list-page.ts"
import { withRunningShop } from "./running-shop.ts"
import { readSizeOptions } from "./shop/size-options.ts"

const { customers, runs } = readSizeOptions({ customers: 20_000, runs: 9 })

await withRunningShop(
  50,
  async ({ dashboard }) => {
    // Written before the page is first opened, so that every run reads the same balances.
    await getDataSource()
      .updateTable("customers")
      .set({ advance_balance: 1500.5 })
      .where("person_type", "=", "COMPANY")
      .execute()
    const name = `${customers} customers`
    await measureListPage(dashboard, { name, route: "customers", runs, search: "e" })
  },
  { customers },
)
