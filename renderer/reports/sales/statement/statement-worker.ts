import { renderPdf } from "../../../shell/pdf/render-pdf.ts"
import { serveResults } from "../../../shell/worker.ts"
import { SalesStatementPdf } from "./sales-statement-pdf.ts"

export type StatementSource = Parameters<typeof SalesStatementPdf>[0]

serveResults((source: StatementSource) => renderPdf(SalesStatementPdf(source)))
