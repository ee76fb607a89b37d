import { useEffect, useRef, useState } from "react"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { bridge } from "../../shell/bridge.ts"
import { invalidateInventoryQueries } from "../../shell/catalogue/inventory-queries.ts"
import { alertFailure, failureAlert } from "../../shell/forms/alert-failure.ts"
import { resultsFrom } from "../../shell/worker.ts"
import { getProducts } from "../product-service.ts"
import type { ImportPreview, ImportSource } from "./import-worker.ts"
import { isValidFileExtension } from "./read-file.ts"
import type { ValidatedImportRow } from "./row-validation.ts"
import { describeResult, sendInBatches } from "./send-items.ts"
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
  if (rows.some((row) => !row.isValid)) {
    void tell(
      "Se encontraron errores o duplicados en algunos datos del archivo. Revisa la información marcada en rojo, corrige el archivo e intenta nuevamente.",
      "warning",
      "Errores en el archivo",
    )
  }
  return preview
}

function confirmImport({ rows }: ImportPreview) {
  const { toCreate, toUpdate } = countRows(rows)
  const created = toCreate === 1 ? "Se creará 1" : `Se crearán ${toCreate}`
  const updated = toUpdate === 1 ? "se actualizará 1 producto" : `se actualizarán ${toUpdate} productos`
  return bridge().dialog.confirm(
    `Esta acción modificará tu inventario.\n\n${created} y ${updated}.\n\n¿Deseas continuar?`,
    "Confirmar importación",
  )
}

async function importRows({ rows, columns }: ImportPreview, onProgress: (processed: number) => void) {
  // The levels that go back unchanged are read now, archived products' too: the page's list may hold old prices.
  const stored = lacksPriceColumns(columns) ? await getProducts(true) : []
  try {
    return await sendInBatches(mapValidatedRowsToWireItems(rows, columns, stored), onProgress)
  } finally {
    await invalidateInventoryQueries()
  }
}

/** One opening of the import dialog. `products` is the catalogue as the page holds it. */
export function useImportProducts(products: readonly NormalizedProduct[], onDone: () => void) {
  /** The name of the file that is being read. */
  const [processing, setProcessing] = useState<string>()
  const [preview, setPreview] = useState<ImportPreview>()
  /** While sending, the items that the server has answered. */
  const [processed, setProcessed] = useState<number>()

  /** The worker that reads the file. */
  const reader = useRef<Disposable>(null)
  // Whoever has closed the dialog meanwhile is told nothing of the file any more.
  useEffect(() => () => reader.current?.[Symbol.dispose](), [])

  async function processFile(file: File) {
    setProcessing(file.name)
    using worker = resultsFrom<ImportSource, ImportPreview>(
      new Worker(new URL("./import-worker.ts", import.meta.url), { type: "module" }),
    )
    reader.current = worker
    await previewFile(file, () => worker.make({ file, products })).then(
      setPreview,
      failureAlert("Error desconocido al procesar el archivo.", "Error al procesar"),
    )
    setProcessing(undefined)
  }

  async function submitProducts() {
    if (!preview || !(await confirmImport(preview))) return
    setProcessed(0)
    try {
      const result = await importRows(preview, setProcessed)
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
    processed,
    processFile,
    submitProducts,
    goBackToUpload: () => setPreview(undefined),
  }
}
