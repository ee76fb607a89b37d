import { servePdfs } from "../../../shell/pdf/pdf-worker.ts"
import { SalesStatementPdf } from "./sales-statement-pdf.ts"

servePdfs(SalesStatementPdf)
