/*
 * Writes users, banks, wallets, customers and products straight into their tables, and builds
 * order requests in memory without touching the database. The ids that the inserts give back go
 * into `item`, its lines go into `cart`, and the result is what a sale service takes; `stockOf`
 * then shows what became of the product.
 */
import { randomUUID } from "node:crypto"
import type { Insertable } from "kysely"
import type { OrderCreateRequest, OrderItem } from "../../common/sales/orders.ts"
import type { CurrentUser } from "../../main/access/acting-user.ts"
import { getDataSource } from "../../main/database/data-source.ts"
import type { CustomerTable, ProductTable, UserTable } from "../../main/database/tables.ts"

// Rows of a small shop for the tests of services. Names are unique, so a file's tests can share its database.

const AUTHOR = { created_by: "Ana Ruiz", created_by_id: 1 }

/**
 * The name's default depends on the type, so any type but "owner" gets the second name. Two users
 * may share a name, since it is the random email that tells them apart.
 */
export async function addUser(
  type: UserTable["type"] = "owner",
  name = type === "owner" ? "Ana" : "Luis",
): Promise<CurrentUser> {
  const { id } = await getDataSource()
    .insertInto("users")
    .values({ name, lastname: "Ruiz", email: `${randomUUID()}@tienda.example`, password: "", type })
    .returning("id")
    .executeTakeFirstOrThrow()
  return { user_id: id, name, lastname: "Ruiz", full_name: `${name} Ruiz`, type, account: "user" }
}

export async function addBank(balance = 0): Promise<number> {
  const { id } = await getDataSource()
    .insertInto("banks")
    .values({ name: `Banco ${randomUUID()}`, account_number: "1", balance, ...AUTHOR })
    .returning("id")
    .executeTakeFirstOrThrow()
  return id
}

export async function addWallet(balance = 0): Promise<number> {
  const { id } = await getDataSource()
    .insertInto("wallets")
    .values({ name: `Billetera ${randomUUID()}`, balance, ...AUTHOR })
    .returning("id")
    .executeTakeFirstOrThrow()
  return id
}

/**
 * `values` is spread last, so what a test gives wins over the name and the author alike.
 */
export async function addCustomer(values: Partial<Insertable<CustomerTable>> = {}): Promise<number> {
  const { id } = await getDataSource()
    .insertInto("customers")
    .values({ name: "Marta Gil", ...AUTHOR, ...values })
    .returning("id")
    .executeTakeFirstOrThrow()
  return id
}

/**
 * The default cost of 600 is also that of `item`, so a line made with defaults agrees with its
 * product. A test that sets another cost here has to hand it to `item` too.
 */
export async function addProduct(values: Partial<Insertable<ProductTable>> = {}): Promise<number> {
  const { id } = await getDataSource()
    .insertInto("products")
    .values({ name: `Producto ${randomUUID()}`, cost: 600, stock: 100, ...AUTHOR, ...values })
    .returning("id")
    .executeTakeFirstOrThrow()
  return id
}

export const stockOf = async (productId: number): Promise<number> =>
  (
    await getDataSource()
      .selectFrom("products")
      .select("stock")
      .where("id", "=", productId)
      .executeTakeFirstOrThrow()
  ).stock

/** A line as the till computes it. */
export const item = (itemId: number, quantity = 1, price = 1000, cost = 600): OrderItem => ({
  item_id: itemId,
  name: `Producto ${itemId}`,
  cost,
  price,
  quantity,
  total: price * quantity,
  profit: (price - cost) * quantity,
  margin: ((price - cost) / price) * 100,
  price_mode: "fixed",
  price_position: 0,
})

/**
 * Sums the lines: 2 units and 1 unit at the default price give a total of 3000, a cost of 1800, a
 * profit of 1200 and a margin of 40. `extra` is spread last and nothing is worked out again, so a
 * total given there leaves profit and margin as the lines made them.
 */
export function cart(items: OrderItem[], extra: Partial<OrderCreateRequest> = {}): OrderCreateRequest {
  const add = (pick: (line: OrderItem) => number) => items.reduce((total, line) => total + pick(line), 0)
  const total = add((line) => line.total)
  const cost = add((line) => line.cost * line.quantity)
  return { items, total, cost, profit: total - cost, margin: ((total - cost) / total) * 100, ...extra }
}
