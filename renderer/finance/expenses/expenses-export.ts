/*
 * Prepares the expenses on screen for export as a table. Each column reads its value from a record
 * with `get`, and the hook adds a subtitle with the period and, if there is one, the search. It
 * does not filter: rows, range and search come from the caller and have to belong together.
 */
import type { DateRange } from "../../../common/formats/date-ranges.ts"
import { formatDayText, formatInBogota } from "../../../common/formats/date-time.ts"
import type { ExpenseRecord } from "../../../common/treasury/expenses.ts"
import { type OfferedColumn, useTableExport } from "../../shell/export/use-table-export.ts"
import { sourceMeta } from "../sources/source-kinds.ts"

const COLUMNS: OfferedColumn<ExpenseRecord>[] = [
  // In Bogota, as the period is: by the machine's clock an evening's expense could fall outside it.
  {
    key: "created_at",
    label: "Fecha",
    section: "Gasto",
    width: 20,
    get: (row) => formatInBogota(row.created_at, "DD/MM/YYYY h:mm a"),
  },
  { key: "description", label: "Descripción", section: "Gasto", width: 40, get: (row) => row.description },
  {
    key: "amount",
    label: "Monto",
    section: "Gasto",
    width: 14,
    format: "currency",
    align: "right",
    get: (row) => row.amount,
  },
  {
    key: "state",
    label: "Estado",
    section: "Gasto",
    width: 10,
    // Voiding is stored as `is_archived`. The amount of a voided row stays as it was, so a sum
    // over the whole column counts it too.
    get: (row) => (row.is_archived ? "Anulado" : "Activo"),
  },
  {
    key: "source_type",
    label: "Medio de pago",
    section: "Pago",
    width: 14,
    get: (row) => sourceMeta(row.source_type).label,
  },
  { key: "source_name", label: "Cuenta", section: "Pago", width: 26, get: (row) => row.source_name },
  { key: "created_by", label: "Registrado por", section: "Pago", width: 20, get: (row) => row.created_by },
]

/**
 * Takes a calendar day as text, without a time. The pattern drops a leading zero, so the day of
 * 2025-03-05 is written as 5.
 */
const dayLabel = (day: string) => formatDayText(day, "D MMM YYYY")

/** Voided expenses are exported too, marked as such. */
export const useExportExpenses = (rows: readonly ExpenseRecord[], { from, to }: DateRange, search: string) =>
  useTableExport({
    title: "Gastos",
    subtitle: `Periodo ${dayLabel(from)} → ${dayLabel(to)}${search && ` · Búsqueda: "${search}"`}`,
    rows,
    columns: COLUMNS,
  })
