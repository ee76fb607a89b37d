/*
 * Reads the query of a sales report once into criteria, and turns those into the SQL condition
 * that picks the tickets. `parseSalesCriteria` comes first, and the other exports work on its
 * result. Values that name no known choice are dropped or fall back to a default, while missing
 * days are refused.
 */
import { sql } from "kysely"
import { invalidInput } from "../../../common/business-error.ts"
import type { NoteFilter } from "../../../common/reports/sales-report.ts"
import { type Bounds, parseDateRange, parseOptionalDay } from "../../service-access/rest/date-range.ts"
import { readId } from "../../service-access/rest/request-values.ts"
import { SALE_MOMENT, within } from "../sale-terms.ts"
import { matchingTicket } from "../ticket-heading.ts"

type Query = Record<string, unknown>

export interface SalesReportCriteria {
  bounds: Bounds
  /**
   * Decides which moment of the sale the bounds are held against; whatever is not "sold_at" means
   * "created_at".
   */
  dateField: "created_at" | "sold_at"
  search: unknown
  /** Empty lists filter nothing. */
  ticketTypes: string[]
  categoryIds: number[]
  noteFilter: unknown
  showDeleted: boolean
}

/** Joined by commas, or the parameter repeated. */
function readList(value: unknown): string[] {
  // "SALE,ORDER" gives two pieces, and so does the parameter sent twice; the pieces of a repeated
  // one are not split again.
  const pieces: unknown[] = typeof value === "string" ? value.split(",") : Array.isArray(value) ? value : []
  return pieces.filter((piece): piece is string => typeof piece === "string" && piece !== "")
}

export function parseSalesCriteria(query: Query): SalesReportCriteria {
  const [from, to] = [parseOptionalDay(query.dateFrom), parseOptionalDay(query.dateTo)]
  if (!from || !to) throw invalidInput("dateFrom y dateTo son requeridos")
  return {
    bounds: parseDateRange(from, to),
    dateField: query.dateField === "sold_at" ? "sold_at" : "created_at",
    search: query.search,
    ticketTypes: readList(query.ticketTypes),
    categoryIds: readList(query.categoryIds).flatMap((id) => readId(id) ?? []),
    noteFilter: query.noteFilter,
    showDeleted: query.showDeleted === "true",
  }
}

export const dateOf = ({ dateField }: SalesReportCriteria) =>
  dateField === "sold_at" ? SALE_MOMENT : sql`sale.created_at`

const hasNote = (condition = sql`true`) =>
  sql`exists (select from credit_notes note where note.original_invoice_id = sale.id and ${condition})`

/**
 * A Map, because `noteFilter` comes raw from the query: on a plain object, "constructor" would
 * find an inherited member and not undefined.
 */
const NOTE_FILTERS = new Map<unknown, ReturnType<typeof hasNote>>(
  Object.entries({
    ACTIVE_ONLY: sql`not sale.is_deleted and not ${hasNote()}`,
    VOIDED_ONLY: sql`sale.is_deleted`,
    FULL_VOID: hasNote(sql`operation_type = 'FULL_VOID'`),
    PARTIAL_VOID: hasNote(sql`operation_type = 'PARTIAL_VOID'`),
    DEBIT_NOTES: hasNote(sql`note_type = 'DEBIT'`),
    WITH_ADJUSTMENTS: hasNote(),
  } satisfies Record<NoteFilter, unknown>),
)

/** The condition that a `sale` meets to be listed. */
export function isListed(criteria: SalesReportCriteria) {
  // A known `noteFilter` replaces the rule of `showDeleted`, so VOIDED_ONLY lists voided sales
  // without it. Otherwise a voided sale is hidden unless `showDeleted` is set or one of its notes
  // was made within the bounds.
  const { bounds, search, ticketTypes, categoryIds, noteFilter, showDeleted } = criteria
  const conditions = [
    within(dateOf(criteria), bounds),
    matchingTicket(search),
    ticketTypes.length > 0 && sql`sale.ticket_type::text = any(${ticketTypes})`,
    categoryIds.length > 0 &&
      sql`exists (
        select from sale_invoice_lines line join products product on product.id = line.item_id
        where line.invoice_id = sale.id and product.category_id = any(${categoryIds}))`,
    NOTE_FILTERS.get(noteFilter) ??
      (!showDeleted && sql`(not sale.is_deleted or ${hasNote(within(sql`note.created_at`, bounds))})`),
  ]
  // A filter that was not asked for left `false` in the list, which must not reach the SQL.
  return sql.join(conditions.filter(Boolean), sql` and `)
}

/** A note has no category of its own, and no type but "NOTE". */
export const showsOrphans = ({ ticketTypes, categoryIds }: SalesReportCriteria): boolean =>
  categoryIds.length === 0 && (ticketTypes.length === 0 || ticketTypes.includes("NOTE"))
