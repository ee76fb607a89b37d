import { expect, test } from "vitest"
import type { BulkImportResult, ProductImportItem } from "../../../../common/catalogue/product-requests.ts"
import type { NormalizedProduct } from "../../../../common/catalogue/products.ts"
import { useTestDatabase } from "../../../../tests/support/database.ts"
import { movementsOf, openCatalogue, pricesOf } from "../../../../tests/support/fixtures/catalogue.ts"
import { addStaff } from "../../../../tests/support/fixtures/staff.ts"
import { getDataSource } from "../../../database/data-source.ts"

useTestDatabase()
const { call, send, refusal, read, create, createCombo, createPackaging } = await openCatalogue()

type Row = Partial<ProductImportItem>
const importRows = (...items: Row[]): Promise<BulkImportResult> => send("POST /inventory/bulk", { items })
const counts = (created: number, updated: number, skipped: number) => ({
  created,
  updated,
  skipped,
  conflicts: [],
})
const named = async (name: string): Promise<NormalizedProduct> =>
  (await send("GET /inventory?include_archived=true")).find(
    (product: NormalizedProduct) => product.name === name,
  )

const prices = pricesOf(1000)

test("only an owner imports, and only a list", async () => {
  const { claims } = await addStaff("Luis", ["canAccessInventory"])
  const { status, reply } = await call("POST /inventory/bulk", {
    as: claims,
    body: { items: [{ name: "A", prices }] },
  })
  expect([status, reply.error]).toEqual([403, "Solo un administrador puede importar productos masivamente."])
  expect(await refusal("POST /inventory/bulk", { items: {} })).toBe("400 items debe ser un arreglo.")
  expect(await send("GET /inventory")).toEqual([])
})

test("a family comes in in any order, and the same rows again change nothing", async () => {
  const rows: Row[] = [
    {
      ...{ name: "Linaza x5", base_name: " LINÁZA ", packaging: { name: "Bolsa", value: 5 } },
      ...{ stock: 9, cost: 9, category: "Otra", prices: [{ sale_price: 100, profit: 100, margin: 100 }] },
    },
    {
      ...{ name: " Linaza ", base_name: "", packaging: { name: "Bulto", value: 25 }, description: " " },
      ...{ stock: 2, cost: 440, category: "Granos", prices: pricesOf(0, 500, -1, 480) },
    },
  ]
  expect(await importRows(...rows)).toEqual(counts(2, 0, 0))
  const base = await named("Linaza")
  expect(base).toMatchObject({
    ...{ stock: 50, cost: 440, category: { name: "Granos" }, show_in_pos: true, is_purchasable: false },
    prices: [{ sale_price: 500, profit: 60, margin: 12 }, { sale_price: 480 }],
  })
  expect(await named("Linaza x5")).toMatchObject({
    ...{ parent_id: base.id, stock: 0, stock_display: 10, cost: 88, category: base.category },
    prices: [{ profit: 12, margin: 12 }],
  })
  const before = await send("GET /inventory")
  expect(await importRows(...rows)).toEqual(counts(0, 0, 2))
  expect(await importRows({ name: "Linaza" }, { name: "Linaza x5", stock: 10, cost: 88 })).toEqual(
    counts(0, 0, 2),
  )
  expect(await send("GET /inventory")).toEqual(before)
  expect(await send("GET /categories")).toMatchObject([{ name: "Granos" }])
})

test("a presentation keeps the cents that a receipt gave it, until its packaging or its base's cost is another", async () => {
  const parent_id = await create({ name: "Aceite", cost: 100, packaging_id: await createPackaging(3) })
  const packaging_id = await createPackaging(2, "Par")
  const pair = await create({ name: "Aceite x2", parent_id, packaging_id, cost: 66.66 })
  const row = { name: "Aceite x2", base_name: "Aceite", prices }
  const importPair = async (value: number) => {
    const { updated } = await importRows({ ...row, packaging: { name: "Par", value } })
    return [updated, (await read(pair)).cost]
  }
  expect(await importPair(2)).toEqual([0, 66.66])
  expect(await importPair(1)).toEqual([1, 33.33])
  await importRows({ name: "Aceite", cost: 300 }, row)
  expect((await read(pair)).cost).toBe(100)
})

test("what a form saved is unchanged too, whatever its blanks, its twin's accents or its packaging's fate", async () => {
  await createPackaging(6, "Six")
  const packaging_id = await createPackaging(6, "Six")
  await create({ name: "Cafe" })
  await create({ name: " Café ", sku_code: "", description: " Tostado ", stock: 12, cost: 5, packaging_id })
  await send(`PUT /packagings/${packaging_id}/archive`)
  const row = {
    name: "Café",
    description: "Tostado",
    stock: 2,
    cost: 5,
    packaging: { name: "Six", value: 6 },
    prices,
  }
  expect(await importRows(row, { name: "Cafe", prices })).toEqual(counts(0, 0, 2))
})

test.each([
  ["stock", 15],
  ["cost", 450],
])("a row is written again when sales or receipts have moved its %s", async (column, moved) => {
  const row = { name: `Movido ${column}`, stock: 20, cost: 400, prices }
  await importRows(row)
  const { id, prices: levels } = await named(row.name)
  await getDataSource()
    .updateTable("products")
    .set({ [column]: moved })
    .where("id", "=", id)
    .execute()
  expect(await importRows(row)).toEqual(counts(0, 1, 0))
  expect(await read(id)).toMatchObject({ stock: 20, cost: 400, prices: levels })
  expect(await movementsOf(id)).toHaveLength(column === "stock" ? 1 : 0)
})

test("a row that says what is stored by now changes nothing, whatever was saved last", async () => {
  const packaging = { name: "Tres", value: 3 }
  const packaging_id = await createPackaging(3, "Tres")
  const id = await create({ name: "Sobrevendido", stock: 9, packaging_id, prices: pricesOf(0, 500) })
  await create({ name: "Suelto", parent_id: id, packaging_id })
  await createCombo([[await create({ cost: 30 }), 1]], { name: "Ancheta" })
  await getDataSource().updateTable("products").set({ stock: -10 }).where("id", "=", id).execute()
  await send("PUT /inventory/archive", { ids: [id] })
  const before = await send("GET /inventory?include_archived=true")
  expect(
    await importRows(
      { name: "Sobrevendido", base_name: "", packaging, stock: -10 / 3, prices: pricesOf(500) },
      { name: "Suelto", base_name: "Sobrevendido", packaging, prices },
      // Its components may have moved these two since the export.
      { name: "Ancheta", base_name: "", stock: 7, cost: 25, show_in_pos: true, prices },
    ),
  ).toEqual(counts(0, 0, 3))
  expect(await send("GET /inventory?include_archived=true")).toEqual(before)
})

test("a product is found by SKU, else by bar code, else by name, and keeps what the row leaves out", async () => {
  const bySku = await create({
    sku_code: "S1",
    description: "Queda",
    stock: 3,
    cost: 400,
    show_in_pos: false,
  })
  const [mainPrice] = (await read(bySku)).prices
  const byBarCode = await create({ bar_code: "B2", name: "Nombre viejo" })
  const byName = await create({ name: "Ñame", cost: 400 })
  await send("PUT /inventory/archive", { ids: [byName] })
  expect(
    await importRows(
      { name: "Uno", sku_code: " S1 ", prices: pricesOf(800, 700) },
      { name: "Dos", sku_code: "S2", bar_code: "B2" },
      { name: "NAME", cost: 900 },
      { name: "Nombre viejo", prices },
      { name: "dos", description: "Hallado por su nombre nuevo" },
    ),
  ).toEqual(counts(1, 4, 0))
  expect(await read(bySku)).toMatchObject({
    ...{ name: "Uno", description: "Queda", stock: 3, cost: 400, show_in_pos: false },
    // The same level: a form that is open would take another for one beside its own.
    prices: [{ id: mainPrice!.id, profit: 400 }, { profit: 300 }],
  })
  expect(await read(byBarCode)).toMatchObject({ name: "dos", sku_code: "S2" })
  expect(await read(byName)).toMatchObject({ archived: true, prices: [{ profit: 100, margin: 10 }] })
})

test("a packaging is the same only by name and value", async () => {
  const dozen = await createPackaging(12, "Caja")
  await importRows(
    ...[12, 24, 24].map((value, index) => ({
      name: `C${index}`,
      stock: 1,
      packaging: { name: "CAJA", value },
      prices,
    })),
  )
  const [first, second, third] = await Promise.all(["C0", "C1", "C2"].map(named))
  expect(first!.packaging_id).toBe(dozen)
  expect(second).toMatchObject({ stock: 24, stock_display: 1, packaging_id: third!.packaging_id })
})

test("only the Base column moves a product in its family", async () => {
  const parent_id = await create({ name: "Queso", cost: 100, stock: 8 })
  const id = await create({ name: "Tajada", parent_id, packaging_value: 0.5, cost: 50 })
  await importRows({ name: "Tajada", stock: 16, cost: 1, packaging: { name: "Cuarto", value: 0.25 } })
  expect(await read(id)).toMatchObject({ parent_id, stock: 0, cost: 25 })
  await importRows({ name: "Tajada", base_name: "", stock: 4 })
  expect(await read(id)).toMatchObject({ parent_id: null, stock: 1 })
  await importRows({ name: "Tajada", base_name: "queso", packaging: { name: "Libra", value: 2 } })
  expect(await read(id)).toMatchObject({ parent_id, stock: 0, cost: 200 })
})

test("a bad row is a conflict that leaves nothing behind and stops no other", async () => {
  const inCombo = await create({ name: "Papa", stock: 1 })
  await createCombo([[inCombo, 1]], { name: "Salchipapa" })
  await create({ name: "Yuca frita", parent_id: await create({ name: "Yuca" }) })
  await create({ name: "Arepa", sku_code: "AREPA" })
  const packaging = { name: "Efímero", value: 3 }
  const IS_COMBO = "Es un combo: se edita desde su formulario, no por importación."
  const cases: [Row, string][] = [
    [{ name: "Salchipapa", prices: pricesOf(900) }, IS_COMBO],
    [{ name: "Salchipapa", category: "Efímera" }, IS_COMBO],
    [{ name: "Gratis", prices: pricesOf(0) }, "No tiene precios válidos."],
    [
      { name: "Papa", sku_code: "AREPA", packaging, category: "Efímera" },
      "Ya existe un producto con este nombre.",
    ],
    [{ name: "Papa", stock: -1 }, "Stock insuficiente para Papa: disponible 1, intento de descontar 2."],
    [{ name: "Caro", cost: 1e15, prices }, "Un número está fuera de rango"],
    [{ prices }, "El nombre es requerido."],
    [{ name: "Salchipapa", base_name: "Yuca" }, IS_COMBO],
    [{ name: "H", base_name: "Salchipapa", packaging, prices }, 'Producto base "Salchipapa" no encontrado.'],
    [{ name: "H", base_name: "Yuca frita", packaging, prices }, 'Producto base "Yuca frita" no encontrado.'],
    [{ name: "H", base_name: "Yuca", prices }, 'Una presentación requiere un empaque (columna "Empaque").'],
    [{ name: "Arepa", base_name: "Arepa", packaging }, "Un producto no puede ser presentación de sí mismo."],
    [
      { name: "Papa", base_name: "Arepa", packaging },
      'No se puede convertir en presentación: el producto forma parte de el combo "Salchipapa". Quítalo de la receta primero.',
    ],
    [
      { name: "Yuca", base_name: "Arepa", packaging },
      'No se puede convertir en presentación: "Yuca" tiene presentaciones. Archívalas o asígnales otro producto base primero.',
    ],
  ]
  const stored = () => Promise.all(["/packagings", "/inventory"].map((path) => send(`GET /${path.slice(1)}`)))
  const [packagings, products] = await stored()
  expect(
    await importRows(...cases.map(([row]) => row), { name: "Bueno", category: "Efímera", prices }),
  ).toEqual({
    ...counts(1, 0, 0),
    conflicts: cases.map(([{ name = "unknown" }, reason]) => ({ name, reason })),
  })
  expect(await stored()).toEqual([packagings, [await named("Bueno"), ...products]])
})
