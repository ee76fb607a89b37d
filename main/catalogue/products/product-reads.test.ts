import { randomUUID } from "node:crypto"
import type { Insertable } from "kysely"
import { expect, test } from "vitest"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { openCatalogue } from "../../../tests/support/fixtures/catalogue.ts"
import { item } from "../../../tests/support/fixtures/shop.ts"
import { getDataSource } from "../../database/data-source.ts"
import type { PurchaseTable, SaleInvoiceTable } from "../../database/tables.ts"

useTestDatabase()
const { send, refusal, read, create, createCombo, createPackaging } = await openCatalogue()

const list = (query = ""): Promise<NormalizedProduct[]> => send(`GET /inventory${query}`)

test("the list: newest base first, each followed by its presentations; archived ones only when asked for", async () => {
  const old = await create({ name: "A", stock: 10 })
  const young = await create({ name: "B", stock: 10 })
  await create({ name: "A1", parent_id: old, packaging_value: 4 })
  await create({ name: "B1", parent_id: young, packaging_value: 3 })
  await create({ name: "A2", parent_id: old })
  await createCombo([[old, 2]], { name: "C" })
  const shown = async (query?: string) =>
    (await list(query)).map((one) => `${one.name}:${one.stock_display}`).join(" ")
  expect(await shown()).toBe("C:5 B:10 B1:3 A:10 A2:10 A1:2")
  for (const product of await list()) expect(await read(product.id)).toEqual(product)

  await send("PUT /inventory/archive", { ids: [young] })
  expect(await shown()).toBe("C:5 A:10 A2:10 A1:2")
  expect(await shown("?include_archived=true")).toBe("C:5 B:10 B1:3 A:10 A2:10 A1:2")
  expect((await read(young)).archived).toBe(true)
  expect(await refusal("GET /inventory/image-settings")).toBe("404 Producto no encontrado.")
})

test("an archived combo no longer shows components that were archived after it", async () => {
  const base = await create({ stock: 9 })
  const combo = await createCombo([[base, 1]])
  for (const id of [combo, base]) await send("PUT /inventory/archive", { ids: [id] })
  expect(await read(combo)).toMatchObject({ components: [], stock_display: 0 })
})

const addSupplier = async (legal_name: string) =>
  (
    await getDataSource()
      .insertInto("suppliers")
      .values({ legal_name })
      .returning("id")
      .executeTakeFirstOrThrow()
  ).id

async function addPurchase(
  product_id: number,
  supplier_id: number,
  day: number,
  values: Partial<Insertable<PurchaseTable>> = {},
) {
  const invoice_date = new Date(Date.UTC(2025, 0, day))
  const { id } = await getDataSource()
    .insertInto("purchases")
    .values({ purchase_number: randomUUID(), supplier_id, supplier_name: "", invoice_date, ...values })
    .returning("id")
    .executeTakeFirstOrThrow()
  await getDataSource()
    .insertInto("purchase_lines")
    .values({ purchase_id: id, product_id, supplier_id, name: "", unit_price: day })
    .execute()
}

test("what was bought: the last receipt, a supplier's last ten lines, and each supplier's last price", async () => {
  const packaging_id = await createPackaging(12, "Caja")
  const base = await create({ name: "Atún", packaging_id })
  const presentation = await create({ parent_id: base })
  const [andina, pacifico] = [await addSupplier("Andina"), await addSupplier("Pacífico")]
  const received = (received_at: string) => ({ status: "RECEIVED" as const, received_at })
  await addPurchase(base, pacifico, 20, received("2025-02-02T10:00:00.000Z"))
  await addPurchase(base, pacifico, 19, received("2025-02-01T10:00:00.000Z"))
  await addPurchase(base, pacifico, 21, { ...received("2025-02-03T10:00:00.000Z"), is_deleted: true })
  for (let day = 1; day <= 11; day++) await addPurchase(base, andina, day)

  expect((await list()).slice(0, 2).map((one) => one.last_purchase_date)).toEqual([
    "2025-02-02T10:00:00.000Z",
    null,
  ])
  const { history } = await send(`GET /inventory/${presentation}/supplier-history/${andina}`)
  expect(history.map((line: { unit_price: number }) => line.unit_price)).toEqual([
    11, 10, 9, 8, 7, 6, 5, 4, 3, 2,
  ])
  expect(history[0]).toMatchObject({ invoice_date: "2025-01-11T00:00:00.000Z", purchase_status: "PENDING" })
  expect(await send(`GET /inventory/${presentation}/price-comparison`)).toMatchObject({
    product: {
      id: base,
      name: "Atún",
      sku_code: null,
      packaging: { id: packaging_id, name: "Caja", value: 12 },
    },
    requested_product_id: presentation,
    resolved_to_parent: true,
    suppliers: [
      { supplier_name: "Andina", unit_price: 11 },
      { supplier_name: "Pacífico", unit_price: 20 },
    ],
  })
  for (const path of ["price-comparison", "supplier-history/1"]) {
    expect(await refusal(`GET /inventory/99999/${path}`)).toBe("404 Producto no encontrado.")
  }
})

test("what was sold: every line on a sale that stands, newest first, with its totals", async () => {
  const id = await create()
  expect(await send(`GET /inventory/${id}/sales-history`)).toEqual({
    sales: [],
    summary: {
      timesInvoiced: 0,
      totalQuantity: 0,
      totalSales: 0,
      totalCost: 0,
      totalProfit: 0,
      averageMargin: 0,
    },
  })
  async function addTicket(quantities: number[], values: Partial<Insertable<SaleInvoiceTable>>) {
    const ticket = await getDataSource()
      .insertInto("sale_invoices")
      .values({
        ticket_type: "SALE",
        ticket_number: randomUUID(),
        total: 0,
        cost: 0,
        profit: 0,
        margin: 0,
        ...values,
      })
      .returning("id")
      .executeTakeFirstOrThrow()
    const lines = quantities.map((quantity) => ({ ...item(id, quantity, 900, 600), invoice_id: ticket.id }))
    await getDataSource().insertInto("sale_invoice_lines").values(lines).execute()
  }
  await addTicket([0.1, 0.2], { customer_name: "" })
  await addTicket([2], { customer_name: "Marta" })
  await addTicket([5], { is_deleted: true })
  await addTicket([5], { ticket_type: "ORDER" })
  expect(await send(`GET /inventory/${id}/sales-history`)).toMatchObject({
    sales: [{ customerName: "Marta", total: 1800 }, { customerName: "CONSUMIDOR FINAL" }, { quantity: 0.1 }],
    summary: {
      timesInvoiced: 3,
      totalQuantity: 2.3,
      totalSales: 2070,
      totalCost: 1380,
      totalProfit: 690,
      averageMargin: 33.33,
    },
  })
})
