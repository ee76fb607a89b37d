/*
 * Makes export files in a worker and hands them over as downloads. A list is first read into plain
 * data, because its columns hold `get` functions, which can't be posted to a worker; a ready sheet
 * is sent as it is.
 */
import { downloadFile } from "../download-file.ts"
import type { ExportFormat } from "../kit/layers/export-fields-modal.tsx"
import { resultsFrom } from "../worker.ts"
import type { ExportSource } from "./export-file.ts"
import { type ExportPayload, readTable } from "./export-payload.ts"
import type { Sheet, SheetFormat } from "./sheet-file.ts"

/** Ends when the file has been handed over as a download. `fileName` comes without its extension. */
async function download(source: ExportSource, fileName: string): Promise<void> {
  // Each download has a worker of its own, and `using` disposes of it whether the file is made or
  // fails.
  using worker = resultsFrom<ExportSource, Blob>(
    new Worker(new URL("./export-worker.ts", import.meta.url), { type: "module" }),
  )
  downloadFile(await worker.make(source), `${fileName}.${source.format}`)
}

export const downloadSheet = (sheet: Sheet, format: SheetFormat, fileName: string) =>
  download({ format, sheet }, fileName)

export const exportTo = <Row>(format: ExportFormat, payload: ExportPayload<Row>) =>
  download({ format, table: readTable(payload) }, payload.fileName)
