/*
 * Prepares the export of the credits: the columns of the file, and a subtitle that says which
 * filters the rows passed. Rows and filters are handed in together and must belong together, as
 * the subtitle is not checked against the rows. The full list is given, not just the page on
 * display.
 */
import { formatDayText, formatInBogota } from "../../../common/formats/date-time.ts"
import type { CreditsReportRow } from "../../../common/reports/credits-report.ts"
import { creditStatusLook } from "../../shell/documents/credit-statuses.ts"
import { AUDIT, columnsFor, useTableExport } from "../../shell/export/use-table-export.ts"
import { CREDIT_STATUS_FILTERS, type CreditsReportFilterState } from "./use-credits-report.ts"

const column = columnsFor<CreditsReportRow>()
/**
 * Shared by the three money columns, so that they are formatted and aligned alike.
 */
const AMOUNT = { format: "currency", align: "right" } as const

/**
 * The raw value goes out unless a column brings its own getter, as the status does to give the
 * label seen on screen in place of the code.
 */
const COLUMNS = [
  // On the shop's clock, as on the page: by the machine's an evening's sale could fall outside the period.
  column("createdAt", "Fecha", 18, { get: (row) => formatInBogota(row.createdAt, "DD/MM/YYYY, hh:mm aa") }),
  column("ticketNumber", "N° Ticket", 14),
  column("customerName", "Cliente", 30),
  column("totalAmount", "Total", 16, AMOUNT),
  column("paidAmount", "Abonado", 16, AMOUNT),
  column("balance", "Saldo", 16, AMOUNT),
  column("status", "Estado", 12, { get: ({ status }) => creditStatusLook(status).label }),
  column("dueDate", "Vencimiento", 14, { format: "date" }),
  column("createdBy", "Registrado por", 18, AUDIT),
]

/**
 * Turns "2025-03-01" into "01/03/2025".
 */
const dayLabel = (day: string) => formatDayText(day, "DD/MM/YYYY")

/** Names a period only where the rows are of one. */
export function subtitleOf({ status, dateFrom, dateTo, search }: CreditsReportFilterState): string {
  const parts = [`Estado: ${CREDIT_STATUS_FILTERS.find(({ value }) => value === status)!.label}`]
  if (dateFrom && dateTo) parts.push(`Periodo ${dayLabel(dateFrom)} → ${dayLabel(dateTo)}`)
  // Trimmed for the test as well as for the text, so a search of blanks adds no part.
  if (search.trim()) parts.push(`Búsqueda: "${search.trim()}"`)
  return parts.join(" · ")
}

export const useExportCredits = (rows: readonly CreditsReportRow[], filters: CreditsReportFilterState) =>
  useTableExport({
    title: "Cartera",
    subtitle: subtitleOf(filters),
    description: "según los filtros actuales",
    failureText: "Error al exportar la cartera",
    rows,
    columns: COLUMNS,
  })
