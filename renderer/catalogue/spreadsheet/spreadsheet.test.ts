import { CFB, utils, write } from "@e965/xlsx"
import { unzipSync, zipSync } from "fflate"
import { describe, expect, test } from "vitest"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { productRecord } from "../../../tests/support/fixtures/product-records.ts"
import { writeSheet } from "../../shell/export/sheet-file.ts"
import { parsePackaging, parseRows } from "./import-rows.ts"
import { buildProductSheet, templateSelection } from "./product-sheet.ts"
import { isValidFileExtension, type RawRow, readFileToRows } from "./read-file.ts"
import { validateRowsWithDuplicates } from "./row-validation.ts"
import { compareWithStored } from "./stored-changes.ts"
import {
  detectColumnPresence,
  findMissingHeaders,
  type ImportKey,
  TEMPLATE,
  TEMPLATE_HEADERS,
} from "./template.ts"
import { mapValidatedRowsToWireItems } from "./wire-items.ts"

const product = (
  { id = 1, name = "Arroz", ...values }: Partial<NormalizedProduct>,
  ...salePrices: number[]
) => productRecord(id, name, { created_at: "", salePrices, ...values })

type Cells = Partial<Record<ImportKey, RawRow[string]>>

/** The rows of a file that has just the columns that any of them names. */
function rawRowsOf(rows: Cells[]): RawRow[] {
  const keys = Object.keys(Object.assign({}, ...rows)) as ImportKey[]
  return rows.map((row) => Object.fromEntries(keys.map((key) => [TEMPLATE_HEADERS[key], row[key] ?? ""])))
}

/** The items as they travel. */
function itemsOf(rawRows: RawRow[], catalogue: NormalizedProduct[] = []) {
  const presence = detectColumnPresence(Object.keys(rawRows[0]!))
  const rows = validateRowsWithDuplicates(parseRows(rawRows), presence, catalogue)
  expect(rows.flatMap((row) => row.errors)).toEqual([])
  return JSON.parse(JSON.stringify(mapValidatedRowsToWireItems(rows, presence, catalogue)))
}

describe("reading a file", () => {
  test("only by its ending", () => {
    expect(["a.XLSX", "a.b.csv", "a.xls", "a.ods", "csv"].filter(isValidFileExtension)).toHaveLength(3)
  })

  const TEXT =
    'Nombre;SKU;Costo;Nota\r\nPiña;007;3705,5;"a,b,c,d,e,f,g,h,i,j,k,l,m,n"\r\n;;; \r\n10-12;1E5;5.000\r\n'
  test.each([
    ["UTF-8", Buffer.from(TEXT)],
    ["UTF-8 with its mark", Buffer.from(`\uFEFF${TEXT}`)],
    ["Windows-1252", Buffer.from(TEXT, "latin1")],
    ["UTF-16 with tabs", Buffer.from(`\uFEFF${TEXT.replaceAll(";", "\t")}`, "utf16le")],
  ])("a CSV in %s comes as it was written", async (_, bytes) => {
    expect(await readFileToRows(new Blob([bytes]))).toEqual([
      { Nombre: "Piña", SKU: "007", Costo: "3705,5", Nota: "a,b,c,d,e,f,g,h,i,j,k,l,m,n" },
      { Nombre: "10-12", SKU: "1E5", Costo: "5.000", Nota: "" },
    ])
  })

  test.each(["xlsx", "xls"] as const)(
    "of an %s only the first sheet, with numbers, truths and errors",
    async (bookType) => {
      const cells = [[], ["A", "B", "C", "D"], [7702004001234, true, null, { t: "e", v: 0x2a }]]
      const workbook = utils.book_new(utils.aoa_to_sheet(cells), "Mía")
      utils.book_append_sheet(workbook, utils.aoa_to_sheet([["Z"], [1]]), "Productos")
      expect(await readFileToRows(new Blob([write(workbook, { type: "array", bookType })]))).toEqual([
        { A: 7702004001234, B: true, C: "", D: "#N/A" },
      ])
    },
  )

  test("one without data has no rows; one that is damaged says so", async () => {
    for (const text of ["", "Nombre,SKU\n"]) expect(await readFileToRows(new Blob([text]))).toEqual([])
    for (const text of ["PK\x03\x04 roto", "\x89PNG\0\0"]) {
      await expect(readFileToRows(new Blob([text]))).rejects.toThrow("Verifica que sea un archivo válido.")
    }
  })

  test("a quotation mark that nobody closes is named with its row, wherever the next one stands", async () => {
    const read = (...rows: string[]) =>
      readFileToRows(new Blob([["Nombre;Nota;Stock", ...rows].join("\r\n")]))
    const text = [`Tubo 1/2";"a;b\r\nc ""d""";1`, `"La 14" norte;;2`, `"";"";3`]
    expect((await read(...text)).map(({ Nota, Stock }) => [Nota, Stock])).toEqual([
      [`a;b\r\nc "d"`, "1"],
      ["", "2"],
      ["", "3"],
    ])
    for (const later of ["Sal;;4", `"Sal";"a;b";4`, `Sal;Tubo 1/2";4`]) {
      await expect(read(...text, `Pan;"La 14;3`, "Té;;5", later, "Ron;;6")).rejects.toThrow(
        'En la fila 6 del archivo se abren unas comillas que nadie cierra: "La 14;3',
      )
    }
  })

  test("a workbook that unpacks to far more than a list is refused, whatever it says of its sizes", async () => {
    const workbook = write(utils.book_new(utils.aoa_to_sheet([["A"], [1]])), { type: "array" })
    const files = unzipSync(new Uint8Array(workbook))
    const sheet = files["xl/worksheets/sheet1.xml"]!
    const flood = new Uint8Array(101_000_000).fill(32)
    flood.set(sheet, flood.length - sheet.length)
    const archive = zipSync({ ...files, "xl/worksheets/sheet1.xml": flood }, { level: 1 })
    const bytes = Buffer.from(archive.buffer)
    const size = Buffer.alloc(4)
    size.writeUInt32LE(flood.length)
    for (let at = bytes.indexOf(size); at >= 0; at = bytes.indexOf(size)) bytes.writeUInt32LE(1000, at)
    await expect(readFileToRows(new Blob([bytes]))).rejects.toThrow("demasiado grande")
  })

  test("headers match whatever their case, accents and blanks; five are optional", () => {
    const headers = [
      " DESCRIPCIÓN ",
      "\uFEFFcategoría",
      "Precio  de venta 1",
      "Nombreproducto",
      "Stock",
      "Costo",
    ]
    expect(findMissingHeaders(detectColumnPresence(headers))).toEqual([
      ...["Nombre del producto", "Codigo SKU", "Codigo de barras", "Mostrar en POS", "Es comprable"],
    ])
  })

  test("numbers count as they are typed in the fields", () => {
    const texts = ["1.500", "12,5", "1234.56", "2.3750", "$ 1.250.000,5", "-3", "1e3", " "]
    const rows = parseRows(rawRowsOf(texts.map((text) => ({ stock: text, cost: text }))))
    const numbers = [1500, 12.5, 1234.56, 2.375, 1_250_000.5, -3, 1000, null]
    expect(rows.map(({ stock }) => stock)).toEqual(numbers)
    expect(rows.map(({ cost }) => cost)).toEqual(numbers)
  })

  test.each(["xlsx", "biff8"] as const)(
    "of an %s the sheet and the values that a person sees there",
    async (bookType) => {
      const shown = {
        Fecha: { t: "n", v: 46_054, z: "m/d/yy" },
        Código: { t: "n", v: 70_123_456_789, z: "0000000000000" },
        Largo: { t: "n", v: 7.702e17 },
        Parte: { t: "n", v: 0.2, z: "0%" },
        Precio: { t: "n", v: 1234.5678, z: "#,##0.00" },
        Peso: { t: "n", v: 2.5, z: "00" },
        Texto: { t: "s", v: "'=1+1" },
      }
      const workbook = utils.book_new(utils.aoa_to_sheet([["Fecha"], ["del año pasado"]]), "Vieja")
      const sheet = utils.aoa_to_sheet([Object.keys(shown), Object.values(shown)])
      utils.book_append_sheet(workbook, sheet, "Lista")
      workbook.Workbook = { Sheets: [{ Hidden: 1 }, { Hidden: 0 }] }
      expect(await readFileToRows(new Blob([write(workbook, { type: "array", bookType })]))).toEqual([
        {
          ...{ Fecha: "1/2/2026", Código: "0070123456789", Largo: "7.702E+17", Parte: "20%" },
          ...{ Precio: 1234.5678, Peso: 2.5, Texto: "=1+1" },
        },
      ])
    },
  )

  test("an emoji that was written by its number, and Word's bullet as it is", async () => {
    const workbook = utils.book_new(utils.aoa_to_sheet([["Nombre"], ["\uF0B7 Piña NUMBER"]]))
    const archive = CFB.read(write(workbook, { type: "buffer", bookType: "xlsx" }), { type: "buffer" })
    const sheet = CFB.find(archive, "/xl/worksheets/sheet1.xml")!
    const xml = Buffer.from(sheet.content)
      .toString()
      .replace("NUMBER", "&#127821;&#x1F951;")
      .replace(/t="str"><v>(.*?)<\/v>/g, 't="inlineStr"><is><t>$1</t></is>')
    CFB.utils.cfb_add(archive, "/xl/worksheets/sheet1.xml", Buffer.from(xml))
    const bytes = CFB.write(archive, { type: "buffer", fileType: "zip" }) as Buffer<ArrayBuffer>
    expect(await readFileToRows(new Blob([bytes]))).toEqual([{ Nombre: "\uF0B7 Piña 🍍🥑" }])
  })

  test("a formula that no program has worked out yet is no 0", async () => {
    const sheet = utils.aoa_to_sheet([["Costo"], [{ t: "z", f: "20000*0.9" }]])
    const bytes = write(utils.book_new(sheet), { type: "array", bookType: "xlsx" })
    const rows = await readFileToRows(new Blob([bytes]))
    expect(rows).toEqual([{ Costo: "#SIN CALCULAR" }])
  })

  test("yes and no", () => {
    const cells = ["Sí", " SI ", 1, true, "No", 0, "FALSE", "Yes", "x", ""]
    expect(
      parseRows(rawRowsOf(cells.map((show_in_pos) => ({ show_in_pos })))).map((row) => row.show_in_pos),
    ).toEqual([...[true, true, true, true, false, false, false, undefined, undefined, undefined]])
  })

  test.each([
    ["MEDIA - LIBRA - 0.5", { packaging: { name: "MEDIA - LIBRA", value: 0.5 } }],
    ["UNIDAD-1", { packaging: { name: "UNIDAD", value: 1 } }],
    ["UNIDAD – 1", { error: 'El empaque debe tener el formato "NOMBRE - VALOR" (ej. "UNIDAD - 1").' }],
    ["- 1", { error: "El nombre del empaque no puede estar vacío." }],
    ["CAJA -", { error: 'Falta el valor numérico del empaque tras el "-".' }],
    ["MEDIA LIBRA - 0,5", { packaging: { name: "MEDIA LIBRA", value: 0.5 } }],
    ["KILO - 1.000", { packaging: { name: "KILO", value: 1000 } }],
    ["MEDIA LIBRA - ½", { error: 'El valor del empaque debe ser numérico (recibido: "½").' }],
    ["125 G - 0.125", { error: "El valor del empaque admite hasta 2 decimales." }],
    ["KILO - 1,000", { error: "El valor del empaque puede ser 1000 o 1: escribe uno de los dos." }],
    ["UNIDAD - 0", { error: "El valor del empaque debe ser mayor que 0." }],
  ])("the packaging %s", (text, expected) => {
    expect(parsePackaging(text)).toEqual(expected)
  })
})

describe("checking rows", () => {
  const catalogue = [
    product({ name: "Café", sku_code: "CAF", bar_code: "770" }),
    product({ id: 2, name: "Café x100", parent_id: 1 }),
    product({ id: 3, name: "Pan", stock: -2, cost: 9, bar_code: "7-1" }, 8),
    product({ id: 4, name: "PAN", product_type: "COMBO" }, 8),
    product({ id: 5, name: "Lenteja", packaging: { id: 1, name: "Paca", value: 6, is_auto: false } }, 8),
    product({ id: 6, name: "Sal", packaging: { id: 2, name: "Unidad", value: 1, is_auto: false } }, 8),
    product({ id: 7, name: "Ron", archived: true }, 8),
    product({ id: 8, name: "Ron x1", parent_id: 7 }, 8),
  ]
  const check = (...cells: Cells[]) => {
    const rawRows = rawRowsOf(cells)
    const columns = detectColumnPresence(Object.keys(rawRows[0]!))
    return validateRowsWithDuplicates(parseRows(rawRows), columns, catalogue).map(({ action, errors }) =>
      [action, ...errors.map(({ field, message }) => `${field}: ${message}`)].join(" | "),
    )
  }
  const NO_NUMBER = "Escribe solo el número"
  const NO_RESULT = "La fórmula de esta celda no tiene resultado"
  const UNCLEAR = "Escríbelo sin punto: 2375 o 2,375"
  const TWO_NUMBERS = "Puede ser dos números. Escribe 4500 o 4,5"
  const AT_A_LOSS = "price_1: El precio de venta debe ser mayor o igual al costo"
  const NO_PACKAGING =
    "packaging: Hoy se cuenta en «Paca - 6»: escribe aquí el empaque de esta fila; si es otro, con costo y precios"
  const NO_PRICE = "price_1: Cambia el empaque: escribe el precio de «Par - 2»"
  const OTHER_PRODUCT =
    "name: Ya existe «Café» con otro código: cambia el nombre, o deja el código vacío para actualizarlo"
  const NEW = { name: "Té", price_1: 10 }

  test.each<[Cells, string]>([
    [{ name: "CAFE" }, "update"],
    [{ name: "Otro", bar_code: 770 }, "update"],
    [{ sku_code: "caf" }, "update | name: El nombre del producto es requerido"],
    [{ name: "Café", bar_code: "770-123" }, "update | bar_code: Solo se permiten letras y números"],
    [
      { name: "Café", cost: -1, stock: "-2" },
      "update | cost: El costo debe ser mayor o igual a 0 | stock: El stock no puede ser negativo",
    ],
    [{ name: "Café", cost: 9, price_3: 8 }, `update | ${AT_A_LOSS}`],
    [{ name: "Pan", bar_code: "7-1", stock: -2, cost: 9, price_1: 8, price_2: 12 }, "update"],
    [{ name: "PAN", stock: -1, cost: 900, price_1: 8 }, "update"],
    [
      { name: "Pan", stock: -3, cost: 9, price_1: 7 },
      `update | stock: El stock no puede ser negativo | ${AT_A_LOSS}`,
    ],
    [{ name: "Pan", cost: 10, price_1: 8 }, `update | ${AT_A_LOSS}`],
    [{ name: "Café", stock: "12 kg", cost: "1/2" }, `update | stock: ${NO_NUMBER} | cost: ${NO_NUMBER}`],
    [{ ...NEW, stock: "2.375", price_2: "0x10" }, `create | stock: ${UNCLEAR} | price_2: ${NO_NUMBER}`],
    [
      { name: "#N/A", sku_code: "#¡REF!", price_1: 10 },
      `create | name: ${NO_RESULT} | sku_code: ${NO_RESULT}`,
    ],
    [
      { ...NEW, stock: "4,500", price_1: "$ 4,500", cost: "4,500" },
      `create | price_1: Agrega al menos un precio de venta | stock: ${TWO_NUMBERS} | cost: ${TWO_NUMBERS} | price_1: ${TWO_NUMBERS}`,
    ],
    [{ ...NEW, stock: "2,375", price_1: "4500,5" }, "create"],
    [{ name: "Cafe\u00a0x100" }, "update"],
    [{ name: "Cafe", sku_code: "OTRO" }, `update | ${OTHER_PRODUCT}`],
    [{ name: "Cafe", sku_code: "OTRO", bar_code: "0770" }, "update"],
    [{ name: "CAFÉ", sku_code: "OTRO" }, "update"],
    [{ name: "Lenteja", packaging: "", stock: 50 }, `update | ${NO_PACKAGING}`],
    [{ name: "Lenteja", packaging: "", cost: 9 }, `update | ${NO_PACKAGING}`],
    [{ name: "Lenteja", packaging: "", price_1: 9 }, "update"],
    [{ name: "Lenteja", packaging: "Unidad - 1", stock: 50, cost: 5, price_1: 8 }, "update"],
    [
      { name: "Lenteja", packaging: "Par - 2", stock: 50 },
      `update | cost: Cambia el empaque: escribe el costo de «Par - 2» | ${NO_PRICE}`,
    ],
    [{ name: "Ron x1", base: "Ron", packaging: "Par - 2" }, `update | ${NO_PRICE}`],
    [{ name: "Ron x1", base: "Ron", packaging: "Unidad - 1" }, "update"],
    [
      { name: "Sal", price_1: "", price_2: 7 },
      "update | price_1: Escribe también este precio: otro quedaría en su lugar",
    ],
    [{ name: "Lenteja", stock: 50 }, "update"],
    [{ name: "Sal", packaging: "", stock: 50 }, "update"],
    [{ ...NEW, stock: "0.125", cost: "0.125", price_2: " 1e3 ", price_3: 5.125 }, "create"],
    [{ name: "Té", price_1: 0 }, "create | price_1: Agrega al menos un precio de venta"],
    [{ ...NEW, stock: -1 }, "create | stock: El stock no puede ser negativo"],
    [{ ...NEW, packaging: "X - 0" }, "create | packaging: El valor del empaque debe ser mayor que 0."],
    [{ ...NEW, base: "cafe", packaging: "X - 1", stock: "n/a", cost: -1 }, "create"],
    [
      { ...NEW, base: "Café x100" },
      'create | base: Producto base «Café x100» no encontrado (ni en el archivo ni en el inventario). | packaging: Una presentación requiere un empaque (columna "Empaque").',
    ],
  ])("%j: %s", (row, expected) => {
    expect(check(row)).toEqual([expected])
  })

  test.each([
    [["Pan", "PAN"], "update"],
    [["Pan", "pan"], "update | name: Nombre duplicado dentro del archivo"],
    [["Pan", "Pan"], "update | name: Nombre duplicado dentro del archivo"],
  ])("%j are duplicates unless each is a stored product", (names, expected) => {
    expect(check(...names.map((name) => ({ name })))).toEqual([expected, expected])
  })

  test("two rows are not one stored product, whatever each finds it by", () => {
    const expected =
      "update | name: Otra fila también es «Café»: corrige una, o importa antes, sola, la que le cambia el nombre"
    expect(check({ name: "Té", bar_code: 770 }, { name: "Cafe" })).toEqual([expected, expected])
  })

  test("every row of a duplicate is marked, also where only an accent or a tilde tells the names apart", () => {
    const names = ["MOÑO ROJO", "MONO ROJO", "Té", "TE"].map((name) => ({ ...NEW, name }))
    const duplicate = "create | name: Nombre duplicado dentro del archivo"
    expect(
      check(...names, { ...NEW, name: "X", sku_code: "ab1" }, { ...NEW, name: "Y", sku_code: "AB1" }),
    ).toEqual([
      ...Array(4).fill(duplicate),
      ...Array(2).fill("create | sku_code: SKU duplicado dentro del archivo"),
    ])
  })
})

describe("the items", () => {
  test("of the template are its two examples", async () => {
    expect(itemsOf(await readFileToRows(await writeSheet(TEMPLATE, "xlsx")))).toMatchObject([
      {
        ...{ name: "LINAZA X LIBRA", base_name: "", stock: 20, cost: 3705, is_purchasable: true },
        prices: [{ sale_price: 5000, profit: 1295, margin: 25.9 }],
      },
      { base_name: "LINAZA X LIBRA", packaging: { name: "MEDIA LIBRA", value: 0.5 }, is_purchasable: false },
    ])
  })

  test("say nothing of an empty cell or an absent column, even of a product that the window doesn't know", () => {
    expect(
      itemsOf(rawRowsOf([{ name: "Archivado", stock: " ", cost: "", sku_code: "", price_2: 8, price_4: 5 }])),
    ).toEqual([
      {
        ...{ name: "Archivado", product_type: "SIMPLE" },
        prices: [8, 5].map((sale_price) => ({ sale_price, profit: sale_price, margin: 100 })),
      },
    ])
  })

  test.each<[Cells, number[]]>([
    [{ price_1: 9 }, [9, 2, 3]],
    [{ price_1: 9, price_2: "" }, [9, 3]],
    [{ price_1: 9, price_2: "", price_3: "", price_4: "" }, [9]],
    [{ price_1: "" }, []],
  ])("keep the stored levels of the price columns that are absent: %j", (cells, prices) => {
    const catalogue = [product({ name: "Nuevo" }, 7, 7), product({ sku_code: "A" }, 1, 2, 3)]
    const [item] = itemsOf(rawRowsOf([{ name: "Nuevo", sku_code: "A", ...cells }]), catalogue)
    expect(item.prices).toMatchObject(prices.map((sale_price) => ({ sale_price })))
  })

  test.each<[Cells, string, boolean]>([
    [{ price_1: 1, price_2: "", price_3: 3 }, "one is emptied", true],
    [{ price_1: 1, price_2: "", price_3: 3, price_4: 4 }, "another comes in its place", true],
    [{ price_1: 1, price_2: 0, price_3: 3 }, "one is set to 0", true],
    [{ price_1: 9, price_2: 2, price_3: 3, price_4: "" }, "none had stood there", false],
    [{ price_1: 9 }, "their columns are absent", false],
    [{ price_1: "", price_2: "", price_3: "", price_4: "" }, "all are emptied", false],
  ])("take a price away, %j, where %s: %s", (cells, _, isLost) => {
    const rows = rawRowsOf([{ name: "Arroz", ...cells }])
    const data = parseRows(rows)[0]!
    const columns = detectColumnPresence(Object.keys(rows[0]!))
    const { lostPrices } = compareWithStored([{ data }], columns, [product({}, 1, 2, 3)])
    expect(lostPrices).toEqual(isLost ? ["Arroz"] : [])
  })

  test("say nothing of what the row repeats, whether of the product or of its export", () => {
    const packaging = { id: 1, name: "Paca", value: 6, is_auto: false }
    const seen = product({ stock: 12, cost: 900, packaging }, 1500)
    const row = { name: "Arroz", packaging: "Paca - 6", cost: 900, price_1: 1500 }
    const sent = (cells: Cells, exported?: number) => {
      const [raw] = rawRowsOf([{ ...row, ...cells }])
      const rows = parseRows([{ ...raw, ...(exported !== undefined && { "Stock al exportar": exported }) }])
      const [item] = mapValidatedRowsToWireItems(
        rows.map((data) => ({ data })),
        detectColumnPresence(Object.keys(raw!)),
        [],
        [seen],
      )
      return [item!.stock, item!.cost, item!.prices.length]
    }
    // A formula's price, which is stored in cents.
    expect(sent({ stock: 2, price_1: 1500.001 })).toEqual([undefined, undefined, 0])
    expect(sent({ stock: 5, cost: 950, price_1: 1600 })).toEqual([5, 950, 1])
    expect(sent({ stock: 5 }, 5)).toEqual([undefined, undefined, 0])
    expect(sent({ stock: 5 }, 4)).toEqual([5, undefined, 0])
    // Five single pieces are no five packs.
    expect(sent({ stock: 5, packaging: "Unidad - 1" }, 5)).toEqual([5, undefined, 0])
  })

  test("travel bases first", () => {
    const rows = ["B", "", "A", ""].map((base, index) => ({
      name: "XAYB"[index]!,
      base,
      packaging: "U - 1",
      price_1: 1,
    }))
    expect(itemsOf(rawRowsOf(rows)).map(({ name }: { name: string }) => name)).toEqual(["A", "B", "X", "Y"])
  })
})

describe("an export", () => {
  const packaging = { id: 1, name: "Caja - fuerte", value: 3, is_auto: false }
  const texts = {
    name: '=Ñame, "10-12"',
    sku_code: "007",
    bar_code: "0770200400123456789",
    description: "a;b\nc",
  }
  const base = product({ ...texts, stock: 10, stock_display: 10 / 3, cost: 1234.56, packaging }, 2000, 0)
  const presentation = product({ id: 2, name: "Media", parent_id: 1, packaging }, 900)

  test.each(["xlsx", "csv"] as const)("as %s reads back to the last digit", async (format) => {
    const sheet = buildProductSheet([base], [base], templateSelection([base]))
    expect(itemsOf(await readFileToRows(await writeSheet(sheet, format)), [base])).toMatchObject([
      {
        ...texts,
        stock: 10 / 3,
        cost: 1234.56,
        packaging: { name: "Caja - fuerte", value: 3 },
        show_in_pos: true,
      },
    ])
  })

  test("has the chosen columns in their order, and names a base that the filters hide", () => {
    const selection = {
      fields: new Set(["type", "created_at", "base"]),
      priceSlots: new Set([1]),
      priceBreakdown: true,
    }
    expect(buildProductSheet([presentation], [base, presentation], selection).rows).toEqual([
      ["Base", "Precio de venta 2", "Ganancia 2", "Margen 2 (%)", "Tipo", "Fecha de creación"],
      [base.name, "", "", "", `Presentación de ${base.name}`, ""],
    ])
    const prices = { fields: new Set<string>(), priceSlots: new Set([1, 0]), priceBreakdown: true }
    expect(buildProductSheet([base], [base], prices).rows[1]).toEqual([2000, 765.44, 38.27, 0, -1234.56, 0])
  })
})
