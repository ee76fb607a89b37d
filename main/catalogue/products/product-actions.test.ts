/*
 * Exercises quick creation, duplication, archiving and the till's flag through the REST routes on
 * a test database, checking stored results as well as replies. Refusals are compared as one string
 * of status and message, so the Spanish texts are part of what is held fixed. Two tests let
 * requests overlap, one to show that copies get distinct names and one to show that archiving
 * waits for a combo in the making.
 */
import { expect, test } from "vitest"
import { untilBlocked, useTestDatabase } from "../../../tests/support/database.ts"
import { openCatalogue, pricesOf } from "../../../tests/support/fixtures/catalogue.ts"
import { addProduct } from "../../../tests/support/fixtures/shop.ts"
import { getDataSource } from "../../database/data-source.ts"

useTestDatabase()
const { send, refusal, read, create, createCombo, createPackaging } = await openCatalogue()

const duplicate = (id: number) => send(`POST /inventory/${id}/duplicate`)

test("a quick product can be bought, and stays off the till until it has a price", async () => {
  const packaging_id = await createPackaging(6)
  // The name is trimmed and the text "2500" becomes a number. With no sale price the level falls
  // back to the cost, hence 2500 with profit and margin 0.
  expect(await send("POST /inventory/quick", { name: " Panela ", cost: "2500", packaging_id })).toMatchObject(
    {
      ...{ name: "Panela", cost: 2500, stock_display: 0, show_in_pos: false, is_purchasable: true },
      packaging: { value: 6 },
      prices: [{ sale_price: 2500, profit: 0, margin: 0 }],
    },
  )
  // A price of 3500 over a cost of 2000 leaves the expected profit of 1500, and having a price is
  // what puts the product on the till.
  const priced = { name: "Jabón", cost: 2000, packaging_id: null, bar_code: " 770123 ", sale_price: 3500 }
  expect(await send("POST /inventory/quick", priced)).toMatchObject({
    ...{ bar_code: "770123", show_in_pos: true, is_purchasable: true },
    prices: [{ sale_price: 3500, profit: 1500 }],
  })
  // The two duplicate cases lean on the products made above: the trimmed bar code of "Jabón" and
  // the trimmed name "Panela".
  for (const [body, message] of [
    [{ name: "Otro", cost: 1, bar_code: "770123" }, "Ya existe un producto con este código de barras."],
    [{ cost: 1 }, "El nombre es requerido."],
    [{ name: "Miel" }, "El costo no es válido."],
    [{ name: "Miel", cost: -1 }, "El costo no es válido."],
    [{ name: "Panela", cost: 0 }, "Ya existe un producto con este nombre."],
  ]) {
    expect(await refusal("POST /inventory/quick", body)).toBe(`400 ${message}`)
  }
})

test("a copy has no stock and no codes, is never archived, and is numbered on the root's name", async () => {
  // These fields go into the source and are expected unchanged in the copy.
  const kept = { cost: 400, description: "Fino", show_in_pos: false, is_purchasable: true }
  const id = await create({
    ...kept,
    name: "Té",
    stock: 30,
    sku_code: "T",
    bar_code: "1",
    prices: pricesOf(500, 600),
  })
  // Archiving the source first shows both that an archived product can be copied and that the copy
  // does not inherit the state.
  await send("PUT /inventory/archive", { ids: [id] })
  const copy = await duplicate(id)
  expect(copy).toMatchObject({ name: "Té (copia)", source_id: id, created_by: "Ana Ruiz" })
  // At a cost of 400, the prices 500 and 600 give profits of 100 and 200.
  expect(await read(copy.id)).toMatchObject({
    ...{ ...kept, stock: 0, sku_code: null, bar_code: null, archived: false },
    prices: [{ profit: 100 }, { profit: 200 }],
  })
  // Both requests lock the same source, so the second picks its name after the first is done.
  // Either may win, hence the sort.
  const twice = await Promise.all([duplicate(copy.id), duplicate(copy.id)])
  expect(twice.map(({ name }) => name).sort()).toEqual(["Té (copia 2)", "Té (copia 3)"])
  // Together with the three copies above, this takes all 100 candidate names.
  for (let number = 4; number <= 100; number++) await addProduct({ name: `Té (copia ${number})` })
  expect(await refusal(`POST /inventory/${id}/duplicate`)).toBe(
    '400 Hay demasiadas copias de "Té". Renombra o archiva alguna antes de duplicar.',
  )
  expect(await refusal("POST /inventory/99999/duplicate")).toBe("404 Producto no encontrado.")
})

test("a presentation's copy keeps its base; a combo's its recipe, if that still holds", async () => {
  const base = await create({ cost: 10 })
  const presentation = await read(await create({ parent_id: base, packaging_value: 2 }))
  expect(await read((await duplicate(presentation.id)).id)).toMatchObject({
    parent_id: base,
    packaging: presentation.packaging,
  })
  // The copy's cost is worked out from the recipe: 3 units at 10 make 30.
  const combo = await createCombo([[base, 3]])
  const copy = await read((await duplicate(combo)).id)
  expect(copy).toMatchObject({ cost: 30, components: [{ component_product_id: base, quantity: 3 }] })
  // The combos must go first, since a base in an active combo cannot be archived. After that the
  // recipe points to an archived component, and the copy is refused.
  for (const ids of [[combo, copy.id], [base]]) await send("PUT /inventory/archive", { ids })
  expect(await refusal(`POST /inventory/${combo}/duplicate`)).toBe(
    "400 Uno de los productos de la receta ya no existe o está archivado.",
  )
})

test("archiving takes all or none, and names the combos in its way", async () => {
  const [free, a, b] = [await create(), await create(), await create()]
  await createCombo(
    [
      [a, 1],
      [b, 1],
    ],
    { name: "Uno" },
  )
  const refused = (names: string) =>
    `400 No se puede archivar: el producto forma parte de ${names}. Quítalo de la receta primero.`
  // Both a and b are in "Uno", yet the combo is named once.
  expect(await refusal("PUT /inventory/archive", { ids: [free, a, b] })).toBe(refused('el combo "Uno"'))
  await createCombo([[b, 1]], { name: "Dos" })
  expect(await refusal("PUT /inventory/archive", { ids: [a, b] })).toBe(refused('los combos "Uno", "Dos"'))
  // The product free was in a refused request and could have been archived by itself, so finding
  // it untouched proves that nothing was applied.
  expect((await read(free)).archived).toBe(false)
  // An id without a row is passed over and not counted.
  expect(await send("PUT /inventory/archive", { ids: [free, 99_999] })).toEqual({ archived: 1 })
  expect(await send("PUT /inventory/archive", { ids: [] })).toEqual({ archived: 0 })
  expect(await refusal("PUT /inventory/archive", {})).toBe("400 ids debe ser un arreglo.")
})

test("a product is not archived from under a combo that is taking it up", async () => {
  const [part, { id: category_id }] = [await create(), await send("POST /categories", { name: "Anchetas" })]
  const { made, archived } = await getDataSource()
    .transaction()
    .execute(async (tx) => {
      // Holding the category row stalls the combo's creation while it already has its lock on the
      // component, so the archive request must then queue behind it.
      await tx.selectFrom("categories").select("id").where("id", "=", category_id).forUpdate().execute()
      const made = createCombo([[part, 1]], { category_id })
      await untilBlocked(1)
      const archived = refusal("PUT /inventory/archive", { ids: [part] })
      await untilBlocked(2)
      // The promises are returned inside an object so that they are not awaited here: the requests
      // can only go on once this transaction ends and frees the category.
      return { made, archived }
    })
  await made
  // Once the combo is committed, the archive request gets its lock, finds the product in a recipe
  // and refuses.
  expect(await archived).toMatch(/^400 No se puede archivar/)
})

test("the till's flag is set on the products named, and only to a yes or a no", async () => {
  const [a, b] = [await create(), await create()]
  const hidden = await send("PUT /inventory/show-in-pos", { ids: [a], show_in_pos: false })
  expect(hidden).toEqual({ updated: 1, show_in_pos: false })
  expect([(await read(a)).show_in_pos, (await read(b)).show_in_pos]).toEqual([false, true])
  expect(await refusal("PUT /inventory/show-in-pos", { ids: [b] })).toMatch(/^400 show_in_pos/)
})
