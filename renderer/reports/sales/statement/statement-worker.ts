import { serveFiles } from "../../../shell/file-worker.ts"
import { renderPdf } from "../../../shell/pdf/render-pdf.ts"
import { SalesStatementPdf } from "./sales-statement-pdf.ts"

export type StatementSource = Parameters<typeof SalesStatementPdf>[0]

serveFiles((source: StatementSource) => renderPdf(SalesStatementPdf(source)))
