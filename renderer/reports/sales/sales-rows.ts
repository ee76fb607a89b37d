import type { SalesReportRow } from "../../../common/reports/sales-report.ts"
import { firstSorted, type Sorting } from "../../shell/kit/lists/sorting.ts"

// The rows come from the server as tickets, each followed by its notes, and then the notes of other tickets.

export const isNoteRow = ({ rowType }: SalesReportRow) => rowType === "NOTE"

/** The ticket above holds this note already, as the cloud service sends it. */
export const isAlreadyIncluded = (row: SalesReportRow) => isNoteRow(row) && row.signedTotal !== undefined

export const displayTotalOf = (row: SalesReportRow) => row.signedTotal ?? row.consolidatedTotal
export const displayProfitOf = (row: SalesReportRow) => row.signedProfit ?? row.profit

/** Orders are sales where the business counts them in its reports. */
export const isSaleRow = ({ rowType, ticketType }: SalesReportRow, includeOrders: boolean) =>
  rowType === "INVOICE" && (ticketType === "SALE" || (ticketType === "ORDER" && includeOrders))

export const notesByTicket = (rows: readonly SalesReportRow[]) =>
  Map.groupBy(rows.filter(isNoteRow), ({ parentInvoiceId }) => parentInvoiceId)

export const SORT_VALUES = {
  ticketNumber: (row: SalesReportRow) => row.saleNumber || row.ticketNumber,
  customerName: (row: SalesReportRow) => row.customerName,
  paymentType: (row: SalesReportRow) => row.paymentType,
  isPending: (row: SalesReportRow) => Number(row.isPending),
  createdAt: (row: SalesReportRow) => Date.parse(row.createdAt),
  consolidatedTotal: (row: SalesReportRow) => row.consolidatedTotal,
  profit: (row: SalesReportRow) => row.profit,
  margin: (row: SalesReportRow) => row.margin,
}
export type SalesColumnId = keyof typeof SORT_VALUES

/** No note ever leaves its ticket; those whose ticket is not listed stay last. */
export function sortSalesPreservingNotes(rows: readonly SalesReportRow[], [by]: Sorting) {
  if (!by) return rows
  const sort = (some: SalesReportRow[]) =>
    firstSorted(some, some.length, SORT_VALUES[by.id as SalesColumnId], by.desc)
  const unclaimed = notesByTicket(rows)
  const sorted = sort(rows.filter((row) => !isNoteRow(row))).flatMap((ticket) => {
    const own = unclaimed.get(ticket.id)
    unclaimed.delete(ticket.id)
    return own ? [ticket, ...sort(own)] : ticket
  })
  return sorted.concat(sort(rows.filter((row) => isNoteRow(row) && unclaimed.has(row.parentInvoiceId))))
}

/** A ticket with the notes under it is one group, and so is a note without its ticket. */
export function groupWithNotes(rows: readonly SalesReportRow[]): SalesReportRow[][] {
  const groups: SalesReportRow[][] = []
  for (const row of rows) {
    const [head] = groups.at(-1) ?? []
    if (head && !isNoteRow(head) && isNoteRow(row) && row.parentInvoiceId === head.id)
      groups.at(-1)!.push(row)
    else groups.push([row])
  }
  return groups
}
