import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { serveResults } from "../../shell/worker.ts"
import { parseRows } from "./import-rows.ts"
import { readFileToRows } from "./read-file.ts"
import { type ValidatedImportRow, validateRowsWithDuplicates } from "./row-validation.ts"
import { detectColumnPresence, type ImportColumnPresence } from "./template.ts"

export interface ImportSource {
  file: File
  /** The catalogue that the rows are checked against, with what is archived. */
  products: readonly NormalizedProduct[]
}

export interface ImportPreview {
  fileName: string
  columns: ImportColumnPresence
  rows: ValidatedImportRow[]
}

serveResults(async ({ file, products }: ImportSource): Promise<ImportPreview> => {
  const rawRows = await readFileToRows(file)
  const columns = detectColumnPresence(Object.keys(rawRows[0] ?? {}))
  return {
    fileName: file.name,
    columns,
    rows: validateRowsWithDuplicates(parseRows(rawRows), columns, products),
  }
})
