import { describe, expect, test } from "vitest"
import type { ProductPayload } from "../../../common/catalogue/product-requests.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { OWNER } from "../../../tests/support/drivers/rest-server.ts"
import { movementsOf, openCatalogue, pricesOf, recipeOf } from "../../../tests/support/fixtures/catalogue.ts"
import { getDataSource } from "../../database/data-source.ts"

useTestDatabase()
const { call, send, refusal, read, create, createCombo, edit, refusedEdit, createPackaging } =
  await openCatalogue()

test("a new product is stored trimmed, with the figures that its levels lack", async () => {
  const category = await send("POST /categories", { name: "Granos" })
  const packaging_id = await createPackaging(12, "Caja")
  const body = {
    ...{ name: " Arroz ", sku_code: " AR1 ", bar_code: " ", cost: 800, stock: 30, tax_rate_id: 3 },
    ...{ packaging_id, packaging_value: 5, category_id: category.id, is_purchasable: "yes" },
    prices: [{ sale_price: 1000 }, { sale_price: 1200, profit: 1 }],
  }
  const { status, reply } = await call("POST /inventory", { as: OWNER, body })
  const { id, created_at } = reply.payload
  expect([status, reply.payload]).toEqual([201, { id, name: "Arroz", created_by: "Ana Ruiz", created_at }])
  expect(await read(id)).toEqual({
    ...{ id, name: "Arroz", bar_code: null, sku_code: "AR1", description: null, product_type: "SIMPLE" },
    ...{ stock: 30, stock_display: 2.5, cost: 800, parent_id: null, packaging_id, category_id: category.id },
    ...{ show_in_pos: true, is_purchasable: false, archived: false, last_purchase_date: null },
    ...{ created_by: "Ana Ruiz", updated_by: null, created_at, updated_at: created_at, components: null },
    packaging: { id: packaging_id, name: "Caja", value: 12, is_auto: false },
    category: { id: category.id, name: "Granos" },
    prices: [
      { id: expect.any(Number), sale_price: 1000, profit: 200, margin: 20 },
      { id: expect.any(Number), sale_price: 1200, profit: 1, margin: 33.3333 },
    ],
  })
})

test("what is wrong with a payload is said in Spanish", async () => {
  await create({ name: "Sal", sku_code: "SAL", bar_code: "770" })
  const cases: [object, string][] = [
    [{ name: " Sal" }, "Ya existe un producto con este nombre."],
    [{ sku_code: "SAL" }, "Ya existe un producto con este código SKU. Lo tiene «Sal»."],
    [{ bar_code: "770 " }, "Ya existe un producto con este código de barras. Lo tiene «Sal»."],
    [{ name: "  " }, "El nombre es requerido."],
    [{ cost: "NaN" }, "El costo no es válido."],
    [{ cost: -1 }, "El costo no es válido."],
    [{ cost: 1e14 }, "Un número está fuera de rango"],
    [{ stock: -1 }, "El stock no puede ser negativo"],
    [{ prices: undefined }, "Los precios de venta son requeridos."],
    [{ prices: [{}] }, "El precio de venta no es válido."],
    [{ parent_id: 99_999 }, "Producto padre no encontrado."],
    [{ packaging_id: 99_999 }, "Empaque no encontrado."],
    [{ category_id: 99_999 }, "Categoría no encontrada."],
    [{ packaging_value: 0.004 }, "El valor del empaque debe ser mayor que 0."],
  ]
  for (const [wrong, message] of cases) {
    expect(await refusal("POST /inventory", { name: "Nuevo", prices: [], ...wrong })).toBe(`400 ${message}`)
  }
  expect(await refusal("PUT /inventory/99999", { name: "Nuevo" })).toBe("404 Producto no encontrado.")
})

test("a refused name or code leads to the archived product that has it, which can give it up: also a combo of archived goods", async () => {
  const beer = await create({ name: "Cerveza Poker", bar_code: "7702004" })
  const six = await createCombo([[beer, 6]], { name: "Seis Poker", sku_code: "SEIS", bar_code: "7702005" })
  await send("PUT /inventory/archive", { ids: [six] })
  await send("PUT /inventory/archive", { ids: [beer] })
  const way = "archivado: búscalo en Productos con el filtro «Activos y archivados» y"
  for (const [taken, message] of [
    [{ name: "Cerveza Poker" }, `este nombre. Lo tiene «Cerveza Poker», ${way} cámbiale el nombre.`],
    [{ bar_code: "7702004" }, `este código de barras. Lo tiene «Cerveza Poker», ${way} quítale el código.`],
    [{ sku_code: "SEIS" }, `este código SKU. Lo tiene «Seis Poker», ${way} quítale el código.`],
  ] as const) {
    expect(await refusal("POST /inventory", { name: "Nueva", prices: [], ...taken })).toBe(
      `400 Ya existe un producto con ${message}`,
    )
  }
  const recipe = () =>
    getDataSource()
      .selectFrom("combo_components")
      .select(["component_product_id", "quantity"])
      .where("combo_product_id", "=", six)
      .execute()
  const { cost } = await read(six)
  await edit(six, { sku_code: null, components: undefined })
  expect(await read(six)).toMatchObject({ product_type: "COMBO", sku_code: null, bar_code: "7702005", cost })
  expect(await recipe()).toEqual([{ component_product_id: beer, quantity: 6 }])
  await create({ name: "Otro seis", sku_code: "SEIS" })
})

test("a variable weight gets one automatic packaging for each value, until that is archived", async () => {
  const parent_id = await create()
  const packagingFor = async (packaging_value: number) =>
    (await read(await create({ parent_id, packaging_value }))).packaging!
  const first = await packagingFor(0.333)
  expect(first).toMatchObject({ value: 0.33, is_auto: true })
  expect(await packagingFor(0.334)).toEqual(first)
  await send(`PUT /packagings/${first.id}/archive`)
  expect((await packagingFor(0.33)).id).not.toBe(first.id)
})

describe("an update", () => {
  test("moves stock through the ledger, only when it differs, and never below zero", async () => {
    const id = await create({ name: "Lenteja", stock: 12.5, cost: 100 })
    await edit(id, { stock: 12.5 })
    await edit(id, {})
    expect(await edit(id, { stock: 10 })).toMatchObject({ id, name: "Lenteja", updated_by: "Ana Ruiz" })
    expect(await refusedEdit(id, { stock: -1, cost: 200 })).toBe(
      "422 Stock insuficiente para Lenteja: disponible 10, intento de descontar 11.",
    )
    expect(await read(id)).toMatchObject({ stock: 10, cost: 100 })
    expect(await movementsOf(id)).toEqual([
      {
        ...{ reason: "MANUAL_ADJUSTMENT", stock_before: 12.5, stock_after: 10 },
        description: "Ajuste manual desde edición de producto (12.5 → 10)",
      },
    ])
  })

  test.each([
    [{ stock: 66, seen_stock: 72 }, 64],
    [{ stock: 0, seen_stock: 72 }, 0],
    [{ stock: 75.5, seen_stock: 69.5 }, 76],
    [{ stock: 66 }, 66],
  ])("with %j leaves %d of 70 in stock", async (changes, stock) => {
    const id = await create({ stock: 70 })
    await edit(id, changes)
    expect(await read(id)).toMatchObject({ stock })
  })

  test("clears codes, packaging and category that it leaves out, and keeps name, cost and levels", async () => {
    const category_id = (await send("POST /categories", { name: "Aseo" })).id
    const id = await create({ name: "Jabón", cost: 400, sku_code: "J", category_id, packaging_value: 2 })
    await send(`PUT /inventory/${id}`, {})
    expect(await read(id)).toMatchObject({
      ...{ name: "Jabón", cost: 400, sku_code: null, category: null, packaging: null },
      prices: [{ sale_price: 1000, profit: 600 }],
    })
  })

  test.each<[string, (ids: number[], foreign: number) => (number | null | undefined)[], (number | "new")[]]>([
    ["by position when none has an id", () => [undefined, undefined], [0, 1]],
    ["by id when one has", (ids) => [ids[1], undefined], [1, "new"]],
    ["by id when one says null", () => [null, undefined], ["new", "new"]],
    ["never with another product's", (ids, foreign) => [ids[2], foreign], [2, "new"]],
    ["never two with one", (ids) => [ids[0], ids[0]], [0, "new"]],
  ])("pairs price levels %s", async (_, sentIds, expected) => {
    const id = await create({ prices: pricesOf(1, 2, 3) })
    const other = await read(await create())
    const ids = (await read(id)).prices.map((level) => level.id)
    const sent = sentIds(ids, other.prices[0]!.id)
    await edit(id, { prices: sent.map((levelId, index) => ({ id: levelId, sale_price: 10 + index })) })
    const { prices } = await read(id)
    expect(prices.map((level) => (ids.includes(level.id) ? ids.indexOf(level.id) : "new"))).toEqual(expected)
    expect(prices.map((level) => level.sale_price)).toEqual([10, 11])
    expect(await read(other.id)).toEqual(other)
  })

  test.each<[string, Partial<ProductPayload>, number]>([
    ["a cost without levels", { cost: 700, prices: [] }, 300],
    ["levels without a cost", { prices: [{ sale_price: 900, profit: 900, margin: 100 }] }, 500],
  ])("with %s leaves profit and margin true to the stored cost", async (_, changes, profit) => {
    const id = await create({ cost: 400 })
    await edit(id, changes)
    const [level] = (await read(id)).prices
    expect(level).toMatchObject({ profit, margin: expect.closeTo((profit / level!.sale_price) * 100, 3) })
  })
})

describe("a family stays one level deep", () => {
  test("every way to a deeper one is refused, and changes nothing", async () => {
    const base = await create({ name: "Maní" })
    const presentation = await create({ name: "Maní x100", parent_id: base })
    const [lone, pasas] = [await create(), await create()]
    const combo = await createCombo([[pasas, 1]], { name: "Mix" })
    const asCombo = { product_type: "COMBO" as const, components: recipeOf([[lone, 1]]) }
    const hasPresentations = '"Maní" tiene presentaciones. Archívalas o asígnales otro producto base primero.'
    const inCombo = 'el producto forma parte de el combo "Mix". Quítalo de la receta primero.'
    const noBase = "no puede tener presentaciones. Elige un producto base."
    const before = await send("GET /inventory")
    const cases: [number, Partial<ProductPayload>, string][] = [
      [base, asCombo, `No se puede convertir en combo: ${hasPresentations}`],
      [base, { parent_id: lone }, `No se puede convertir en presentación: ${hasPresentations}`],
      [pasas, asCombo, `No se puede convertir en combo: ${inCombo}`],
      [pasas, { parent_id: lone }, `No se puede convertir en presentación: ${inCombo}`],
      [lone, { parent_id: lone }, "Un producto no puede ser presentación de sí mismo."],
      [lone, { parent_id: presentation }, `"Maní x100" es una presentación: ${noBase}`],
      [lone, { parent_id: combo }, `"Mix" es un combo: ${noBase}`],
    ]
    for (const [id, changes, message] of cases) expect(await refusedEdit(id, changes)).toBe(`400 ${message}`)
    expect(await refusal("POST /inventory", { name: "Nieto", parent_id: presentation, prices: [] })).toBe(
      `400 "Maní x100" es una presentación: ${noBase}`,
    )
    expect(await send("GET /inventory")).toEqual(before)
  })

  test("also when two products take each other as base at the same moment", async () => {
    for (let round = 0; round < 5; round++) {
      const [a, b] = [await create(), await create()]
      const answers = await Promise.all([
        call(`PUT /inventory/${a}`, { as: OWNER, body: { parent_id: b } }),
        call(`PUT /inventory/${b}`, { as: OWNER, body: { parent_id: a } }),
      ])
      expect(answers.map(({ status }) => status).sort()).toEqual([200, 400])
    }
  })

  test("a base that becomes a presentation gives up its stock through the ledger", async () => {
    const id = await create({ stock: 7 })
    await edit(id, { parent_id: await create({ stock: 9 }), packaging_value: 2 })
    expect(await read(id)).toMatchObject({ stock: 0, stock_display: 4 })
    expect(await movementsOf(id)).toMatchObject([{ stock_before: 7, stock_after: 0 }])
  })
})

describe("a combo", () => {
  test("takes cost and stock from its recipe, whatever the form says", async () => {
    const packaging_id = await createPackaging(12, "Docena")
    const eggs = await create({ name: "Huevos", cost: 60, stock: 10, packaging_id })
    const bread = await create({ name: "Pan", cost: 15, stock: 5 })
    const id = await createCombo(
      [
        [eggs, 3],
        [bread, 2],
      ],
      {
        ...{ cost: 99, stock: 8, packaging_id, parent_id: bread, is_purchasable: true },
        prices: [{ sale_price: 100, profit: 1, margin: 1 }],
      },
    )
    expect(await read(id)).toMatchObject({
      ...{ cost: 45, stock: 0, stock_display: 2, packaging_id: null, parent_id: null, is_purchasable: false },
      prices: [{ profit: 55, margin: 55 }],
      components: [
        {
          name: "Huevos",
          quantity: 3,
          cost: 15,
          component_stock: 10,
          packaging: { name: "Docena", value: 12 },
        },
        { name: "Pan", quantity: 2, cost: 30, component_stock: 5, packaging: null },
      ],
    })
  })

  test("keeps the order of the lines that stay, and loses its recipe when it turns simple", async () => {
    const [a, b, c] = [await create({ cost: 1 }), await create({ cost: 10 }), await create({ cost: 10_000 })]
    const id = await createCombo([
      [a, 1],
      [b, 1],
    ])
    await edit(id, {
      components: recipeOf([
        [c, 0.00005],
        [b, 2],
      ]),
    })
    expect(await read(id)).toMatchObject({
      cost: 21,
      components: recipeOf([
        [b, 2],
        [c, 0.0001],
      ]),
    })
    await edit(id, { product_type: "SIMPLE", stock: 4 })
    expect(await read(id)).toMatchObject({ cost: 21, stock_display: 4, components: null })
    expect(await send("PUT /inventory/archive", { ids: [a, b, c] })).toEqual({ archived: 3 })
  })

  test("refuses a recipe that cannot be", async () => {
    const [base, archived] = [await create(), await create()]
    await send("PUT /inventory/archive", { ids: [archived] })
    const presentation = await create({ name: "Media", parent_id: base })
    const other = await createCombo([[base, 1]], { name: "Otro" })
    const id = await createCombo([[base, 1]])
    const quantity = "La cantidad de cada producto de la receta debe ser mayor que 0"
    const cases: [[number, number][], string][] = [
      [[], "Un combo debe tener al menos un producto en su receta."],
      [[[1.5, 1]], "Hay un producto inválido en la receta del combo."],
      [
        [
          [base, 1],
          [base, 0],
        ],
        "Un mismo producto no puede aparecer dos veces en la receta. Suma las cantidades en una sola línea.",
      ],
      [[[base, -1]], `${quantity}.`],
      [[[base, 0.00004]], `${quantity} (máximo 4 decimales).`],
      [
        [
          [99_999, 1],
          [id, 1],
        ],
        "Un combo no puede incluirse a sí mismo en su receta.",
      ],
      [[[archived, 1]], "Uno de los productos de la receta ya no existe o está archivado."],
      [[[other, 1]], '"Otro" es un combo. Un combo no puede contener otro combo.'],
      [[[presentation, 1]], '"Media" es una presentación. La receta solo admite productos base.'],
    ]
    for (const [recipe, message] of cases) {
      expect(await refusedEdit(id, { components: recipeOf(recipe) })).toBe(`400 ${message}`)
    }
  })
})
