import { type Key, type ReactNode, type SyntheticEvent, useMemo, useState } from "react"
import { joinClasses } from "../join-classes.ts"
import { paginate } from "./pagination.ts"
import { ReportPagination } from "./report-pagination.tsx"
import { activateOnKey, ReportEmptyState, ReportSkeletonRows } from "./report-rows.tsx"
import { RowCheckbox } from "./row-checkbox.tsx"
import { SortHeader } from "./sort-header.tsx"
import { firstSorted, type Sorting, type SortValue } from "./sorting.ts"
import { useFocusInRows } from "./use-focus-in-rows.ts"

export interface DataColumn<Row> {
  id: string
  header: ReactNode
  cell: (row: Row) => ReactNode
  /** Without it the column does not sort. */
  sortBy?: (row: Row) => SortValue
  align?: "right" | "center"
  /** "hug" takes only what its content needs; "fill" takes what is left, and its `cut` texts are cut to it. */
  width?: "hug" | "fill"
  className?: string
}

interface Selection<Row, Id> {
  /** Also those of other pages, and those that a filter hides. */
  ids: readonly Id[]
  onChange: (ids: Id[]) => void
  labelOf: (row: Row) => string
  pageLabel?: string
}

const ALIGNMENTS = { right: "r", center: "c" }
const WIDTHS = { hug: "hug", fill: "w-full max-w-0" }
const classesOf = <Row,>({ align, width, className }: DataColumn<Row>) =>
  joinClasses(align && ALIGNMENTS[align], width && WIDTHS[width], className)

const keepFromRow = (event: SyntheticEvent) => event.stopPropagation()

/** A list of records that sorts and pages by itself. Only the page in view is drawn or ordered. */
export function DataTable<Row, Id extends Key>({
  columns,
  rows,
  rowId,
  pageSize = 10,
  question,
  arrange,
  isLoading = false,
  hasTwoLines,
  empty = <ReportEmptyState title="No hay registros" hint="Aún no se han agregado elementos a esta lista." />,
  selection,
  onOpen,
  actions,
  actionsLabel = "Acciones",
  rowClassName,
  className,
}: {
  columns: readonly DataColumn<Row>[]
  rows: readonly Row[]
  rowId: (row: Row, place: number) => Id
  pageSize?: number
  /**
   * What was asked for, such as the filters. Another question leads back to the first page, as a new sorting does;
   * other rows don't: whoever reads page 2 stays there while the shop sells.
   */
  question?: unknown
  /**
   * Sorts in place of the columns where some rows stay with others: a group counts once, and no page parts it.
   * Declare it outside the component: it runs once for each list and sorting.
   */
  arrange?: (rows: readonly Row[], sorting: Sorting) => readonly Row[][]
  isLoading?: boolean
  /** So that its rows are as high while they load as once they are there. */
  hasTwoLines?: boolean
  empty?: ReactNode
  selection?: Selection<Row, Id>
  onOpen?: (row: Row) => void
  /** The last cell, usually a `RowMenu`; nothing done in it opens the row. */
  actions?: (row: Row) => ReactNode
  actionsLabel?: string
  rowClassName?: (row: Row) => string | false | undefined
  className?: string
}) {
  const [sorting, setSorting] = useState<Sorting>([])
  const keptFocus = useFocusInRows(rows)
  const asked = JSON.stringify([question, sorting])
  const [paging, setPaging] = useState({ index: 0, asked })
  if (paging.asked !== asked) setPaging({ index: 0, asked })

  const groups = useMemo(() => arrange?.(rows, sorting), [arrange, rows, sorting])
  const page = paginate<Row | Row[]>(groups ?? rows, paging.index, pageSize)
  const sortBy = groups ? undefined : columns.find(({ id }) => id === sorting[0]?.id)?.sortBy
  const sorted = useMemo(
    () => sortBy && firstSorted(rows, page.last, sortBy, sorting[0]!.desc),
    [rows, page.last, sortBy, sorting],
  )
  const shown = (sorted?.slice(page.first - 1) ?? (page.rows.flat() as Row[])).map((row, place) => ({
    row,
    id: rowId(row, page.first - 1 + place),
  }))

  const selected = new Set(selection?.ids)
  const shownSelected = shown.filter(({ id }) => selected.has(id)).length
  const tick = (ids: Id[], isTicked: boolean) =>
    selection?.onChange([...(isTicked ? selected.union(new Set(ids)) : selected.difference(new Set(ids)))])

  return (
    <div className={joinClasses("data-table", className)}>
      <div className="table-scroll">
        <table className="grid-table" aria-busy={isLoading}>
          <thead>
            <tr>
              {selection && (
                <th scope="col" className="hug">
                  <RowCheckbox
                    label={selection.pageLabel ?? "Seleccionar todos los de esta página"}
                    checked={shownSelected > 0 && shownSelected === shown.length}
                    indeterminate={shownSelected > 0 && shownSelected < shown.length}
                    onChange={(isTicked) =>
                      tick(
                        shown.map(({ id }) => id),
                        isTicked,
                      )
                    }
                  />
                </th>
              )}
              {columns.map((column) =>
                column.sortBy ? (
                  <SortHeader
                    key={column.id}
                    id={column.id}
                    label={column.header}
                    sorting={sorting}
                    onSortingChange={setSorting}
                    align={column.align === "right" ? "right" : "left"}
                    className={classesOf(column)}
                  />
                ) : (
                  <th key={column.id} scope="col" className={classesOf(column)}>
                    {column.header}
                  </th>
                ),
              )}
              {actions && (
                <th scope="col" className="hug">
                  <span className="sr">{actionsLabel}</span>
                </th>
              )}
            </tr>
          </thead>
          <tbody {...keptFocus}>
            {isLoading && rows.length === 0 && (
              <ReportSkeletonRows
                hasTwoLines={hasTwoLines}
                columns={columns.length + (selection ? 1 : 0) + (actions ? 1 : 0)}
                wideColumn={
                  (selection ? 1 : 0) +
                  Math.max(
                    columns.findIndex(({ width }) => width === "fill"),
                    0,
                  )
                }
              />
            )}
            {shown.map(({ row, id }) => (
              <tr
                key={id}
                aria-selected={selection && selected.has(id)}
                tabIndex={onOpen && 0}
                className={joinClasses(onOpen && "cursor-pointer", rowClassName?.(row))}
                // Somebody marking a number to copy it is not asking for the record.
                onClick={onOpen && (() => getSelection()?.toString() || onOpen(row))}
                onKeyDown={onOpen && ((event) => activateOnKey(event, () => onOpen(row)))}
              >
                {selection && (
                  <td className="hug" onClick={keepFromRow} onKeyDown={keepFromRow}>
                    <RowCheckbox
                      label={selection.labelOf(row)}
                      checked={selected.has(id)}
                      onChange={(isTicked) => tick([id], isTicked)}
                    />
                  </td>
                )}
                {columns.map((column) => (
                  <td key={column.id} className={classesOf(column)}>
                    {column.cell(row)}
                  </td>
                ))}
                {actions && (
                  <td className="hug" onClick={keepFromRow} onKeyDown={keepFromRow}>
                    <span className="flex items-center justify-end gap-1">{actions(row)}</span>
                  </td>
                )}
              </tr>
            ))}
          </tbody>
        </table>
      </div>
      {!isLoading && rows.length === 0 && empty}
      <ReportPagination {...page} onPageChange={(index) => setPaging({ ...paging, index })} />
    </div>
  )
}
