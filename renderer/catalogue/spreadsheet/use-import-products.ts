import { useEffect, useRef, useState } from "react"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { formatCount } from "../../../common/formats/numbers.ts"
import { bridge } from "../../shell/bridge.ts"
import { invalidateInventoryQueries } from "../../shell/catalogue/inventory-queries.ts"
import { alertFailure, failureAlert } from "../../shell/forms/alert-failure.ts"
import { useRunning } from "../../shell/forms/use-running.ts"
import { resultsFrom } from "../../shell/worker.ts"
import { listNames } from "../list-names.ts"
import { getProducts } from "../product-service.ts"
import type { ImportPreview, ImportSource } from "./import-worker.ts"
import { isValidFileExtension } from "./read-file.ts"
import { type ValidatedImportRow, validateRowsWithDuplicates } from "./row-validation.ts"
import { describeResult, sendInBatches } from "./send-items.ts"
import { compareWithStored } from "./stored-changes.ts"
import { findMissingHeaders } from "./template.ts"
import { lacksPriceColumns, mapValidatedRowsToWireItems } from "./wire-items.ts"

export function countRows(rows: readonly ValidatedImportRow[]) {
  const valid = rows.filter((row) => row.isValid)
  const toCreate = valid.filter((row) => row.action === "create").length
  return {
    valid: valid.length,
    invalid: rows.length - valid.length,
    toCreate,
    toUpdate: valid.length - toCreate,
  }
}

const tell: ReturnType<typeof bridge>["dialog"]["alert"] = (...values) => bridge().dialog.alert(...values)

/** Answers whether the rows can't be imported. */
function tellOfErrors(rows: readonly ValidatedImportRow[]): boolean {
  const hasErrors = rows.some((row) => !row.isValid)
  if (hasErrors) {
    void tell(
      "Se encontraron errores o duplicados en algunos datos del archivo. Revisa la información marcada en rojo, corrige el archivo e intenta nuevamente.",
      "warning",
      "Errores en el archivo",
    )
  }
  return hasErrors
}

/** Nothing for a file that cannot be previewed; a message box has then said why. */
async function previewFile(
  { name }: File,
  read: () => Promise<ImportPreview>,
): Promise<ImportPreview | undefined> {
  if (!isValidFileExtension(name)) {
    return void tell(
      "El archivo debe ser de tipo Excel (.xlsx, .xls) o CSV (.csv).",
      "error",
      "Archivo no válido",
    )
  }
  const preview = await read()
  const { columns, rows } = preview
  if (!rows[0]) return void tell("El archivo no contiene datos para importar.", "warning", "Archivo vacío")
  const missing = findMissingHeaders(columns)
  if (missing.length > 0) {
    return void tell(
      `El archivo no tiene las cabeceras correctas.\n\nCabeceras faltantes:\n${missing.join("\n")}\n\nDescarga la plantilla para usar el formato correcto.`,
      "error",
      "Cabeceras incorrectas",
    )
  }
  tellOfErrors(rows)
  return preview
}

const inWords = new Intl.ListFormat("es-CO")

/** Few of them: the question may hold several such lists. */
const MOST_NAMES = 5

const nameThem = (what: string, names: readonly string[]) =>
  names.length > 0 && `${what}: ${listNames(names, MOST_NAMES)}.`

/** Few are named: among them one sees the price that somebody else has raised since. */
const countThem = (names: readonly string[]) =>
  formatCount(names.length, "producto", "productos") +
  (names.length <= MOST_NAMES ? ` (${names.join(", ")})` : "")

/** A list may be of last week: what it sets back is counted against the products as they are now. */
async function confirmImport({ rows, columns }: ImportPreview, products: readonly NormalizedProduct[]) {
  const { toCreate, toUpdate } = countRows(rows)
  const { stock, cost, prices, ...names } = compareWithStored(rows, columns, products)
  const created = toCreate === 1 ? "Se creará 1" : `Se crearán ${toCreate}`
  const updated = toUpdate === 1 ? "se actualizará 1 producto" : `se actualizarán ${toUpdate} productos`
  const setBack = [
    stock.length > 0 && `el stock de ${countThem(stock)}`,
    cost.length > 0 && `el costo de ${countThem(cost)}`,
    prices.length > 0 && `el precio de ${countThem(prices)}`,
  ].filter((part) => part !== false)
  // Not of prices: beside others an empty cell takes one away.
  const advice =
    stock.length + cost.length > 0 ? " Para no cambiar stock ni costo, deja esas celdas vacías." : ""
  const parts = [
    "Esta acción modificará tu inventario.",
    `${created} y ${updated}.`,
    setBack.length > 0 && `Frente a lo que hay ahora cambiará ${inWords.format(setBack)}.${advice}`,
    nameThem("Perderán los precios cuya celda está vacía o en 0", names.lostPrices),
    nameThem("Cambiarán de nombre", names.renamed),
    nameThem("Cambiarán de empaque, y su stock, costo y precios deben ser los del nuevo", names.repacked),
    nameThem("Perderán su stock, porque serán presentaciones", names.toPresentation),
    nameThem(
      "Con «Base» vacía dejarán de ser presentaciones y tendrán un stock aparte del de su base",
      names.toBase,
    ),
    nameThem("Están archivados, y seguirán sin verse en el inventario y el POS", names.archived),
    "¿Deseas continuar?",
  ]
  return bridge().dialog.confirm(parts.filter(Boolean).join("\n\n"), "Confirmar importación")
}

async function importRows(
  { rows, columns }: ImportPreview,
  seen: readonly NormalizedProduct[],
  onProgress: (processed: number) => void,
) {
  // The levels that go back unchanged are read now, archived products' too: the page's list may hold old prices.
  const stored = lacksPriceColumns(columns) ? await getProducts(true) : []
  try {
    return await sendInBatches(mapValidatedRowsToWireItems(rows, columns, stored, seen), onProgress)
  } finally {
    await invalidateInventoryQueries()
  }
}

/** One opening of the import dialog. */
export function useImportProducts(onDone: () => void) {
  /** The name of the file that is being read. */
  const [processing, setProcessing] = useState<string>()
  const [preview, setPreview] = useState<ImportPreview>()
  /** While sending, the items that the server has answered. */
  const [processed, setProcessed] = useState<number>()
  const [isSubmitting, submit] = useRunning()

  /** The worker that reads the file. */
  const reader = useRef<Disposable>(null)
  // Whoever has closed the dialog meanwhile is told nothing of the file any more.
  useEffect(() => () => reader.current?.[Symbol.dispose](), [])

  const isSending = processed !== undefined
  // The rows that have not been sent would be left out without a word.
  useEffect(() => {
    if (!isSending) return
    const ask = (event: BeforeUnloadEvent) => event.preventDefault()
    window.addEventListener("beforeunload", ask)
    return () => window.removeEventListener("beforeunload", ask)
  }, [isSending])

  async function processFile(file: File) {
    setProcessing(file.name)
    using worker = resultsFrom<ImportSource, ImportPreview>(
      new Worker(new URL("./import-worker.ts", import.meta.url), { type: "module" }),
    )
    reader.current = worker
    // Not the page's list: another machine may have changed what the rows are checked against.
    const read = async () => worker.make({ file, products: await getProducts(true) })
    await previewFile(file, read).then(
      setPreview,
      failureAlert("Error desconocido al procesar el archivo.", "Error al procesar"),
    )
    setProcessing(undefined)
  }

  async function importPreview(preview: ImportPreview) {
    try {
      // Somebody may have packed a product otherwise while the preview stood.
      const products = await getProducts(true)
      const data = preview.rows.map((row) => row.data)
      const checked = { ...preview, rows: validateRowsWithDuplicates(data, preview.columns, products) }
      setPreview(checked)
      if (tellOfErrors(checked.rows) || !(await confirmImport(checked, products))) return
      setProcessed(0)
      const result = await importRows(checked, products, setProcessed)
      onDone()
      void tell(
        describeResult(result),
        result.conflicts.length > 0 ? "warning" : "info",
        "Importación finalizada",
      )
    } catch (failure) {
      alertFailure(failure, "Error desconocido al importar productos.", "Error al importar")
    } finally {
      setProcessed(undefined)
    }
  }

  return {
    processing,
    preview,
    isSubmitting,
    processed,
    processFile,
    submitProducts: () => preview && submit(() => importPreview(preview)),
    goBackToUpload: () => setPreview(undefined),
  }
}
