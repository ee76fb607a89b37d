/*
 * Exercises the packaging and category routes from creation to archiving, over one catalogue
 * opened for the whole module. Each test builds its rows first, then checks the lists, the changes
 * and finally the refusals, whose expected text joins the status and the message. The steps depend
 * on their order, since later expectations rest on rows renamed or archived earlier.
 */
import { expect, test } from "vitest"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { openCatalogue } from "../../../tests/support/fixtures/catalogue.ts"

useTestDatabase()
const { send, refusal, read, create, createPackaging } = await openCatalogue()

const namesAt = async (path: string) => (await send(`GET /${path}`)).map(({ name }: { name: string }) => name)

test("packagings: listed by name without automatic and archived ones, whose products still name them", async () => {
  // The spaces around the name must be gone in the list below, where this packaging and the next
  // Paca stand side by side: packaging names may repeat.
  const id = await createPackaging(12, " Paca ")
  for (const name of ["caja", "Paca", "Ánfora"]) await createPackaging(6, name)
  const base = await create({ name: "Soda", cost: 1200, stock: 24, packaging_id: id })
  await create({ name: "Media soda", parent_id: base, packaging_id: id })
  // A value without a packaging_id gives this product an automatic packaging, which the list must
  // leave out.
  await create({ parent_id: base, packaging_value: 0.5 })
  // Archived at once, so this product must be missing from the packaging's products further down.
  await send("PUT /inventory/archive", { ids: [await create({ packaging_id: id })] })
  // Neither case nor accent counts in the order: Ánfora precedes caja.
  expect(await namesAt("packagings")).toEqual(["Ánfora", "caja", "Paca", "Paca"])

  expect(await send(`PUT /packagings/${id}`, { name: "Bandeja", value: "24" })).toEqual({
    ...{ id, name: "Bandeja", value: 24, is_archived: false },
    created_at: expect.stringMatching(/Z$/),
  })
  // Raising the value from 12 to 24 leaves cost and stock alone; only the displayed stock follows,
  // 24 / 24 = 1.
  expect(await read(base)).toMatchObject({ cost: 1200, stock: 24, stock_display: 1 })
  expect(await send(`PUT /packagings/${id}/archive`)).toEqual({ archived: true })
  expect(await namesAt("packagings")).toEqual(["Ánfora", "caja", "Paca"])
  expect(await send(`GET /packagings/${id}/products`)).toMatchObject([
    { name: "Media soda", parent: { id: base, name: "Soda" } },
    { name: "Soda", stock: 24, cost: 1200, parent: null, packaging: { id, name: "Bandeja" } },
  ])
  const gone = "404 Empaque no encontrado."
  expect(await refusal(`PUT /packagings/${id}`, { name: "X", value: 1 })).toBe(gone)
  expect(await refusal(`PUT /packagings/${id}/archive`)).toBe(gone)
  expect(await refusal("GET /packagings/99999/products")).toBe(gone)
  expect(await refusal("POST /packagings", { value: 1 })).toBe("400 El nombre es requerido.")
  for (const value of [0, "NaN", undefined]) {
    expect(await refusal("POST /packagings", { name: "X", value })).toBe(
      "400 El valor del empaque debe ser mayor que 0.",
    )
  }
})

test("categories: one of each name, archived ones included", async () => {
  const { id } = await send("POST /categories", { name: " Lácteos " })
  const other = (await send("POST /categories", { name: "Aseo" })).id
  await create({ name: "Leche", category_id: id })
  expect(await send(`PUT /categories/${other}`, { name: "Bebidas" })).toMatchObject({ name: "Bebidas" })
  expect(await namesAt("categories")).toEqual(["Bebidas", "Lácteos"])
  expect(await send(`PUT /categories/${id}/archive`)).toEqual({ archived: true })
  expect(await namesAt("categories")).toEqual(["Bebidas"])
  expect(await send(`GET /categories/${id}`)).toMatchObject({ name: "Lácteos", is_archived: true })
  expect(await namesAt(`categories/${id}/products`)).toEqual(["Leche"])

  const [taken, gone] = ["409 Ya existe una categoría con ese nombre", "404 Categoría no encontrada."]
  // The holder of this name is archived by now and still blocks it.
  expect(await refusal("POST /categories", { name: "Lácteos" })).toBe(taken)
  expect(await refusal(`PUT /categories/${other}`, { name: "Lácteos" })).toBe(taken)
  expect(await refusal(`PUT /categories/${other}`, { name: " " })).toBe("400 El nombre es requerido.")
  // The same blank name gets 400 on a live category but 404 on this archived one, so the category
  // is checked before the body.
  expect(await refusal(`PUT /categories/${id}`, { name: " " })).toBe(gone)
  expect(await refusal(`PUT /categories/${id}/archive`)).toBe(gone)
  expect(await refusal("GET /categories/99999/products")).toBe(gone)
})
