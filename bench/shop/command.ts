import { closeDataSource } from "../../main/database/data-source.ts"
import { initDataSource } from "../../main/database/init-data-source.ts"
import { fillShop, SMALL_SHOP } from "./fill-shop.ts"
import { readSizeOptions } from "./size-options.ts"

// DATABASE_URL=postgresql://… npm run fill-shop -- --products=10000 --tickets=300000 --days=730
// The address is never taken from the application's settings: nobody fills a real shop by a slip.

try {
  if (!process.env.DATABASE_URL) throw new Error("Name the database to fill in DATABASE_URL")
  const size = readSizeOptions(SMALL_SHOP)
  await initDataSource()
  const { owner, cashiers, password } = await fillShop(size)
  console.log(
    `Filled: ${size.products} products, ${size.customers} customers, ${size.tickets + size.today} tickets, ${size.purchases} purchases.`,
  )
  console.log(`Accounts: ${[owner, ...cashiers].map((seller) => seller.username).join(", ")}`)
  console.log(`Password of those that are new: ${password}`)
} catch (error) {
  console.error((error as Error).message)
  process.exitCode = 1
} finally {
  await closeDataSource()
}
