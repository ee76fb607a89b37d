/*
 * Starts a REST server and wraps its catalogue requests in short calls made as the owner. `send`
 * is for requests that must succeed and `refusal` for those that must not; the other calls are
 * built on these two. An edit first reads the product and then sends it back whole, as a form
 * would. The functions at the end need no server: two shape parts of a payload, and one reads
 * stock movements straight from the database.
 */
import { randomUUID } from "node:crypto"
import { expect } from "vitest"
import type { ProductPayload } from "../../common/catalogue/product-requests.ts"
import type { NormalizedProduct } from "../../common/catalogue/products.ts"
import { getDataSource } from "../../main/database/data-source.ts"
import { OWNER, startRestServer } from "./rest-server.ts"

type Signature = `${string} /${string}`

/** The catalogue as its owner works it over REST. Names are unique unless given, so tests can share a database. */
export async function openCatalogue() {
  const call = await startRestServer()

  /** The payload of a request that must succeed. */
  async function send(signature: Signature, body?: unknown) {
    const { reply } = await call(signature, { as: OWNER, body })
    expect(reply.error).toBeUndefined()
    return reply.payload
  }

  /** The status and text of a refusal. */
  async function refusal(signature: Signature, body?: unknown) {
    const { status, reply } = await call(signature, { as: OWNER, body })
    // A request that succeeds does not throw here: its text ends in "undefined", which the test's
    // comparison then catches.
    return `${status} ${reply.error}`
  }

  const read = (id: number): Promise<NormalizedProduct> => send(`GET /inventory/${id}`)

  // What `payload` gives replaces the default of the same name whole; its prices are not added to
  // the 1000.
  const create = async (payload: Partial<ProductPayload> = {}): Promise<number> =>
    (await send("POST /inventory", { name: randomUUID(), prices: [{ sale_price: 1000 }], ...payload })).id

  const createCombo = (recipe: [id: number, quantity: number][], payload: Partial<ProductPayload> = {}) =>
    create({ product_type: "COMBO", components: recipeOf(recipe), ...payload })

  /** What a form sends for a product when only `changes` were touched. */
  async function formOf(id: number, changes: Partial<ProductPayload>) {
    // Stock and cost are taken out of what was read, so they are sent only when `changes` names
    // them. A null recipe becomes undefined.
    const { stock: _stock, cost: _cost, components, ...loaded } = await read(id)
    return { ...loaded, components: components ?? undefined, ...changes }
  }

  const edit = async (id: number, changes: Partial<ProductPayload>) =>
    send(`PUT /inventory/${id}`, await formOf(id, changes))

  // Only the PUT may fail: the product is read through `send` first, so it must exist.
  const refusedEdit = async (id: number, changes: Partial<ProductPayload>) =>
    refusal(`PUT /inventory/${id}`, await formOf(id, changes))

  const createPackaging = async (value: number, name = `x${value}`): Promise<number> =>
    (await send("POST /packagings", { name, value })).id

  return { call, send, refusal, read, create, createCombo, edit, refusedEdit, createPackaging }
}

export const recipeOf = (recipe: [id: number, quantity: number][]) =>
  recipe.map(([component_product_id, quantity]) => ({ component_product_id, quantity }))

export const pricesOf = (...prices: number[]) => prices.map((sale_price) => ({ sale_price }))

/**
 * Ordered by id, so that each row can be compared with the one before it.
 */
export const movementsOf = (productId: number) =>
  getDataSource()
    .selectFrom("inventory_movements")
    .select(["reason", "stock_before", "stock_after", "description"])
    .where("product_id", "=", productId)
    .orderBy("id")
    .execute()
