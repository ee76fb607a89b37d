import { readFileSync, writeFileSync } from "node:fs"
import { join } from "node:path"
import { read, utils, write } from "@e965/xlsx"
import { sql } from "kysely"
import type { Dialog, Page } from "puppeteer-core"
import { beforeAll, describe, expect, test } from "vitest"
import { listProducts } from "../../../main/catalogue/products/product-reads.ts"
import { getDataSource } from "../../../main/database/data-source.ts"
import { inTransaction } from "../../../main/database/transaction.ts"
import { useTestDatabase } from "../../support/database.ts"
import { findBarriers } from "../../support/drivers/accessibility.ts"
import { useApplication } from "../../support/drivers/application.ts"
import { activate, dismissMessageBox, textOf, waitForText } from "../../support/drivers/keyboard.ts"
import { addProduct } from "../../support/fixtures/shop.ts"
import { PATIENCE_MS } from "../../support/patience.ts"
import { callerAt } from "../../support/stand-ins/cloud/caller.ts"

useTestDatabase()
const shop = useApplication()

let page: Page
beforeAll(async () => {
  page = await shop.goTo("/dashboard/inventory")
})

const HEADERS =
  "Nombre del producto;Código SKU;Código de barras;Categoría;Base;Empaque;Stock;Costo;Precio de venta 1;Precio de venta 2;Mostrar en POS;Es comprable;Descripción"

/** 800 bases and 200 presentations, each of these above its base. */
const THOUSAND_ROWS = Array.from({ length: 1000 }, (_, row) => {
  const codes = `${String(row).padStart(5, "0")};0770${1_000_000 + row}`
  return row % 5 === 0
    ? `Media piña ${row};${codes};;Piña ${row + 1};Media - 0.5;;;${900 + row};;Sí;No;`
    : `Piña ${row};${codes};Frutas ${row % 7};;Caja - ${3 * (row % 4) + 3};${row % 40}.3333;${3000 + row}.55;${5000 + row};${row % 2 ? 4800 + row : ""};Sí;Sí;Dulce, 10-12`
})

/** As Excel saves it on a Colombian machine. */
function saveCsv(name: string, lines: string[]): string {
  writeFileSync(join(shop.folder, name), lines.join("\r\n"), "latin1")
  return join(shop.folder, name)
}

/** A CSV that a spreadsheet in Spanish has opened and saved: what reads as a number there has become one. */
function savedInSpanish(csv: string): string {
  const { Sheets } = read(readFileSync(csv, "utf8"), { type: "string", raw: true })
  const texts = utils.sheet_to_json<string[]>(Object.values(Sheets)[0]!, { header: 1, defval: "" })
  const asCell = (text: string) =>
    /^-?(\d{1,3}(\.\d{3})+|\d+)(,\d+)?$/.test(text)
      ? Number(text.replaceAll(".", "").replace(",", "."))
      : text
  const sheet = utils.aoa_to_sheet(texts.map((row) => row.map(asCell)))
  const path = join(shop.folder, "guardado.xlsx")
  writeFileSync(path, write(utils.book_new(sheet), { type: "buffer", bookType: "xlsx" }))
  return path
}

async function choose(path: string) {
  const picker = await page.waitForSelector("[role=dialog] input[type=file]")
  await picker!.uploadFile(path)
}

const dialogIsGone = () => page.waitForSelector("[role=dialog]", { hidden: true })

async function openPreview(path: string) {
  await page.locator("button::-p-text(Importar)").click()
  await choose(path)
  await waitForText(page, "Vista Previa de Importación")
}

/** Answers what the confirmation said. */
async function startImport(path: string) {
  await openPreview(path)
  await activate(page, "Importar ")
  return dismissMessageBox(page)
}

async function importResult() {
  await page.waitForSelector("[role=dialog]", { hidden: true, timeout: 3 * PATIENCE_MS })
  return dismissMessageBox(page)
}

test("a file that cannot be imported says why, and the template can be", async () => {
  await activate(page, "Importar")
  await activate(page, "Descargar")
  const template = await shop.downloaded(/Plantilla carga de inventario\.xlsx$/)
  expect(await findBarriers(page, "import-upload")).toEqual([])
  for (const [name, lines, said] of [
    ["lista.ods", [HEADERS], "Archivo no válido: El archivo debe ser de tipo Excel"],
    ["lista.csv", [HEADERS], "Archivo vacío: El archivo no contiene datos para importar."],
    [
      "lista.csv",
      [HEADERS.replace("Stock;Costo", "A;B"), "Sal"],
      "Cabeceras faltantes:\nStock\nCosto\n\nDescarga",
    ],
    ["lista.xlsx", ["PK\x03\x04"], "Error al procesar: Error al leer el archivo. Verifica"],
  ] as const) {
    await choose(saveCsv(name, [...lines]))
    expect(await dismissMessageBox(page)).toContain(said)
  }

  const wrong = THOUSAND_ROWS.with(701, "Piña 701;00702;770-1;;;Caja;2.375;3.705;5000;;;;")
  await choose(saveCsv("errores.csv", [HEADERS, ...wrong]))
  expect(await dismissMessageBox(page)).toContain("Errores en el archivo")
  // The table has gone to the first wrong row by itself.
  await waitForText(page, "2.375Escríbelo sin punto: 2375 o 2,375")
  expect(await textOf(page)).toContain("1.000 productos998 válidos998 a crear2 con errores")
  expect(await page.$eval("[role=dialog] footer button:last-child", (button) => button.disabled)).toBe(true)
  expect(await findBarriers(page, "import-errors")).toEqual([])

  await activate(page, "Volver")
  await choose(template)
  await waitForText(page, "2 productos2 válidos2 a crear")
  await page.keyboard.press("Escape")
  await dialogIsGone()
  expect(await listProducts()).toEqual([])
})

test("a thousand rows come in, whatever is tried meanwhile", async () => {
  const path = saveCsv("mil.csv", [HEADERS, ...THOUSAND_ROWS])
  // The import waits behind this lock while every way out of the dialog is tried.
  await inTransaction(async (tx) => {
    await sql`lock table products in exclusive mode`.execute(tx)
    expect(await startImport(path)).toContain("Se crearán 1000 y se actualizarán 0 productos.")
    await waitForText(page, "Importando productos...0 / 1000")
    await page.keyboard.press("Escape")
    await page.mouse.click(5, 5)
    // Nor does a reloaded page end it half way without a question.
    const question = new Promise<Dialog>((ask) => page.once("dialog", ask))
    await page.evaluate(() => void setTimeout(() => location.reload()))
    await (await question).dismiss()
    expect((await question).type()).toBe("beforeunload")
    expect(await findBarriers(page, "import-sending")).toEqual([])
    expect(await textOf(page)).toContain("Importando productos...")
  })
  expect(await importResult()).toBe(
    "Importación finalizada: Importación completada.\n\nCreados: 1000 | Actualizados: 0 | Sin cambios: 0",
  )
  expect((await listProducts()).slice(-2)).toMatchObject([
    {
      name: "Piña 1",
      sku_code: "00001",
      bar_code: "07701000001",
      stock: 7.9998,
      description: "Dulce, 10-12",
    },
    { name: "Media piña 0", cost: 250.13, stock_display: 15, category: { name: "Frutas 1" } },
  ])
})

describe("a thousand rows go out and come in again without a change", () => {
  let stored: Awaited<ReturnType<typeof listProducts>>

  // Some weeks later: a combo, a product that is oversold and one that sells at a loss.
  beforeAll(async () => {
    const [oversold, dear, boxed] = (await listProducts()).filter(({ parent_id }) => parent_id === null)
    const components = [{ component_product_id: oversold!.id, quantity: 2 }]
    await shop.ask("offline:create-item", {
      name: "Ancheta",
      product_type: "COMBO",
      components,
      prices: [{ sale_price: 10 }],
    })
    await shop.ask("offline:update-item", dear!.id, { ...dear!, cost: 9000, components: undefined })
    const setStock = (id: number, stock: number) =>
      getDataSource().updateTable("products").set({ stock }).where("id", "=", id).execute()
    await setStock(oversold!.id, -10)
    // 2,375 of its boxes.
    await setStock(boxed!.id, 2.375 * boxed!.packaging!.value)
    stored = await listProducts()
    await page.reload()
  })

  test.each(["Excel", "CSV"])("as %s", async (format) => {
    await waitForText(page, "Ancheta")
    await page.locator("button::-p-text(Exportar)").click()
    await waitForText(page, "1.001 productos · el archivo conserva")
    await page.locator(`.choice ::-p-text(${format})`).click()
    expect(await findBarriers(page, "export-products")).toEqual([])
    await activate(page, "Exportar")
    await dialogIsGone()
    const ending = format === "CSV" ? "csv" : "xlsx"
    const exported = await shop.downloaded(new RegExp(`Inventario \\d{4}-\\d\\d-\\d\\d\\.${ending}$`))
    const returned = format === "CSV" ? savedInSpanish(exported) : exported
    expect(await startImport(returned)).toBe(
      "Confirmar importación: Esta acción modificará tu inventario.\n\nSe crearán 0 y se actualizarán 1001 productos.\n\n¿Deseas continuar?",
    )
    expect(await importResult()).toContain("Creados: 0 | Actualizados: 0 | Sin cambios: 1001")
    expect(await listProducts()).toEqual(stored)
  })
})

test("new main prices outlast a lost connection, keep the other levels as they are by now, and name conflicts", async () => {
  await getDataSource()
    .updateTable("product_prices")
    .set({ sale_price: 4700 })
    .where("sale_price", "=", 4801)
    .execute()
  const lines = [
    HEADERS.replace(";Precio de venta 2", ""),
    "Piña 1;;;;;;;;6000;;;",
    "Piña 4;00003;;;;;;;6000;;;",
  ]
  await openPreview(saveCsv("precios.csv", lines))
  await page.setOfflineMode(true)
  await activate(page, "Importar 2 productos")
  expect(await dismissMessageBox(page)).toBe(
    "Error al importar: Servidor no disponible. Verifica la conexión.",
  )
  await page.setOfflineMode(false)
  await activate(page, "Importar 2 productos")
  expect(await dismissMessageBox(page)).toContain("ahora cambiará el precio de 2 productos (Piña 1, Piña 3).")
  expect(await importResult()).toContain(
    "Actualizados: 1 | Sin cambios: 0\n\nProductos con conflictos (1):\n• Piña 4: Ya existe un producto con este nombre.",
  )
  expect((await listProducts()).at(-2)).toMatchObject({
    stock: 7.9998,
    prices: [{ sale_price: 6000 }, { sale_price: 4700 }],
  })
})

test("a list of last week says what it sets back, and takes no count whose packaging came since", async () => {
  const lentils = await addProduct({ name: "Lenteja", stock: 50, cost: 1000 }, 2000)
  const chickpeas = await addProduct({ name: "Garbanzo", stock: 5, cost: 900 }, 1500)
  await addProduct({ name: "Fríjol rojo", bar_code: "7709" }, 3000)
  await addProduct({ name: "Lenteja x2" }, 4000)
  const list = saveCsv("semana.csv", [
    HEADERS,
    "Lenteja;;;;;;50;1000;2100;;;;",
    "Garbanzo;;;;;Par - 2;;900;1500;;;;",
    "Piña 1;00001;;;;;;;6100;;;;",
    "Fríjol negro;;7709;;;;;;;;;;",
    "Lenteja x2;;;;Lenteja;Par - 2;;;4000;;;;",
    "Media piña 0;00000;;;;Media - 0.5;3;;;;;;",
  ])
  const change = (id: number, values: object) =>
    getDataSource().updateTable("products").set(values).where("id", "=", id).execute()
  await change(lentils, { stock: 70 })
  await change(chickpeas, { archived: true })
  const question = await startImport(list)
  expect(question).toContain(
    "cambiará el stock de 1 producto (Lenteja) y el precio de 2 productos (Lenteja, Piña 1). Para no cambiar stock ni costo,",
  )
  expect(question).toContain("Perderán los precios cuya celda está vacía o en 0: Piña 1.")
  expect(question).toContain("Cambiarán de nombre: Fríjol rojo → Fríjol negro.")
  expect(question).toContain("deben ser los del nuevo: Garbanzo → Par - 2.")
  expect(question).toContain("Perderán su stock, porque serán presentaciones: Lenteja x2 (100).")
  expect(question).toContain("y tendrán un stock aparte del de su base: Media piña 0 (3).")
  expect(question).toContain("en el inventario y el POS: Garbanzo.")
  await importResult()

  const { id: packaging_id } = await callerAt(shop, "owner")<{ id: number }>("POST /packagings", {
    name: "Paca",
    value: 6,
  })
  // While the preview stands, too.
  await openPreview(list)
  await change(lentils, { packaging_id })
  await activate(page, "Importar 6 productos")
  expect(await dismissMessageBox(page)).toContain("Errores en el archivo")
  await waitForText(page, "Hoy se cuenta en «Paca - 6»: escribe aquí el empaque")
  await activate(page, "Volver")
  await choose(list)
  expect(await dismissMessageBox(page)).toContain("Errores en el archivo")
  await waitForText(page, "Hoy se cuenta en «Paca - 6»: escribe aquí el empaque")
})
