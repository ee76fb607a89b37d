import type { CompanyIdentity } from "../../../../common/access/business.ts"
import { daysOfMonth, type MonthText } from "../../../../common/formats/months.ts"
import { downloadFile } from "../../../shell/download-file.ts"
import { resultsFrom } from "../../../shell/worker.ts"
import { getSalesReport } from "../sales-report-service.ts"
import { buildStatement, statementFileName, statementZipName } from "./sales-statement.ts"
import type { StatementSource } from "./statement-worker.ts"

/** By the day of the sale, as the daily closure counts; the voided ones come along to be struck out. */
async function readStatement(month: MonthText) {
  const { from, to } = daysOfMonth(month)
  const { tickets, summary } = await getSalesReport({
    dateFrom: from,
    dateTo: to,
    dateField: "sold_at",
    showDeleted: true,
  })
  return buildStatement(month, tickets, summary)
}

/** One month as a PDF, several as one archive of them; all or nothing. Each is built before the next is read. */
export async function downloadStatements(
  months: readonly MonthText[],
  company: CompanyIdentity | null,
  onProgress: (done: number) => void,
) {
  using worker = resultsFrom<StatementSource, Blob>(
    new Worker(new URL("./statement-worker.ts", import.meta.url), { type: "module" }),
  )
  const pdfs: [name: string, pdf: Blob][] = []
  for (const month of months) {
    const statement = await readStatement(month)
    const pdf = await worker.make({ statement, company, generatedAt: new Date().toISOString() })
    pdfs.push([statementFileName(month), pdf])
    onProgress(pdfs.length)
  }
  if (pdfs.length === 1) return downloadFile(pdfs[0]![1], pdfs[0]![0])

  const { zipSync } = await import("fflate")
  const contents = await Promise.all(pdfs.map(async ([name, pdf]) => [name, await pdf.bytes()] as const))
  // A PDF is compressed already.
  const archive = zipSync(Object.fromEntries(contents), { level: 0 })
  downloadFile(new Blob([archive], { type: "application/zip" }), statementZipName(months))
}
