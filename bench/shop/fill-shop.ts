import { randomBytes } from "node:crypto"
import { sql } from "kysely"
import { getDataSource } from "../../main/database/data-source.ts"
import { runWithHttpUser } from "../../main/identity/acting-user.ts"
import { fillCatalogue } from "./catalogue.ts"
import { seededChance } from "./chance.ts"
import { fillPastSales } from "./past-sales.ts"
import { type Author, addCashiers, addCustomers, authorOf, findOrAddOwner } from "./people.ts"
import { fillPurchases } from "./purchases.ts"
import type { Shop } from "./shop.ts"
import { fillTodaysSales, type TicketFate } from "./todays-sales.ts"

export const SMALL_SHOP = {
  products: 120,
  customers: 40,
  cashiers: 2,
  /** The sales of the days before today, and how many those days are. */
  tickets: 600,
  days: 60,
  /** Today's tickets; every ten show all that can become of one. */
  today: 20,
  /** Every six show all that can become of one. */
  purchases: 12,
}

export type ShopSize = typeof SMALL_SHOP

/** Fills the open database, which must have no products or tickets yet, with a grocery of the given size. */
export async function fillShop({
  password = randomBytes(9).toString("base64url"),
  ...wanted
}: Partial<ShopSize> & { password?: string } = {}): Promise<
  Shop & { examples: Partial<Record<TicketFate, number>> }
> {
  const size = { ...SMALL_SHOP, ...wanted }
  if (size.products < 1 || size.customers < 1 || size.days < 1) {
    throw new Error("A shop needs a product, a customer and a day at least")
  }
  const db = getDataSource()
  const inUse = await sql`select from products union all select from sale_invoices limit 1`.execute(db)
  if (inUse.rows.length > 0)
    throw new Error("This database has products or tickets: only an empty one is filled")

  const chance = seededChance(2025)
  const since = new Date(Date.now() - (size.days + 1) * 86_400_000)
  const owner = await findOrAddOwner(password)
  const author = authorOf(owner)
  const { products, stocks } = await fillCatalogue(size.products, author, since, chance)
  const shop: Shop = {
    owner,
    password,
    products,
    cashiers: await addCashiers(size.cashiers, password, author),
    customers: await addCustomers(size.customers, author, since, chance),
    ...(await addAccounts(author)),
  }
  await fillPastSales(shop, stocks, size, chance)
  // A database that grew over years is tidy and has its statistics; one that was filled in a minute must be told.
  await sql`vacuum analyze`.execute(db)
  const examples = await fillTodaysSales(shop, size.today, chance)
  await runWithHttpUser(owner, () => fillPurchases(products, size.purchases, chance))
  return { ...shop, examples }
}

async function addAccounts(author: Author): Promise<Pick<Shop, "banks" | "walletId">> {
  const banks = await getDataSource()
    .insertInto("banks")
    .values([
      { name: "Banco Andino", account_number: "874-551203-18", available_in_pos: true, ...author },
      { name: "Pago Móvil", account_number: "3001234567", available_in_pos: true, ...author },
    ])
    .returning(["id", "name"])
    .execute()
  const wallet = await getDataSource()
    .insertInto("wallets")
    .values({ name: "Caja fuerte", ...author })
    .returning("id")
    .executeTakeFirstOrThrow()
  return { banks, walletId: wallet.id }
}
