/*
 * Draws a table with a pager of ten rows a page, optional sortable heads and an optional column of
 * check boxes. Sorting and selection live here unless the caller passes them in, while the page
 * number is kept here in either case. The state is worked out on each render and handed to the
 * table library, whose callbacks write back through `next` to the caller's handler or to the own
 * state. An effect then reports the selected records.
 */
import {
  type ColumnDef,
  createPaginatedRowModel,
  createSortedRowModel,
  type Row,
  type RowData,
  type RowSelectionState,
  rowPaginationFeature,
  rowSelectionFeature,
  rowSortingFeature,
  tableFeatures,
  type Updater,
  useTable,
} from "@tanstack/react-table"
import { ChevronLeft, ChevronRight } from "lucide-react"
import { useEffect, useMemo, useState } from "react"
import { joinClasses } from "./join-classes.ts"
import { PageButton } from "./report-pagination.tsx"
import { activateOnKey, ReportEmptyState } from "./report-rows.tsx"
import { RowCheckbox } from "./row-checkbox.tsx"
import { SortButton, sortStateOf } from "./sort-header.tsx"
import type { Sorting } from "./sorting.ts"

/**
 * Read from `columnDef.meta` by heads and cells alike: `align` and `hug` go to both, so a heading
 * lines up with its values.
 */
interface ColumnDisplay {
  align?: "left" | "right"
  /** The column takes only the width that its content needs. */
  hug?: boolean
  headerClassName?: string
  cellClassName?: string
}

/**
 * Built once, outside the component, so that renders share one object and `Features` can be
 * derived from it. The empty `columnMeta` is there for its type, which lets `columnDef.meta` be
 * read as `ColumnDisplay`.
 */
const features = tableFeatures({
  rowSortingFeature,
  sortedRowModel: createSortedRowModel(),
  rowPaginationFeature,
  paginatedRowModel: createPaginatedRowModel(),
  rowSelectionFeature,
  columnMeta: {} as ColumnDisplay,
})
type Features = typeof features

/** A column of a `DataTable`; keep the list of columns outside the component or memoised. */
export type DataColumn<Record extends RowData> = ColumnDef<Features, Record>

/**
 * Marks the extra column that has no heading or cell definition of its own. The render compares
 * against this id and draws the check boxes itself, so no caller's column may use it.
 */
const SELECTION_COLUMN = "__select__"
const PAGE_SIZE = 10

/**
 * With `numeric`, "Caja 2" comes before "Caja 10". One collator serves all comparisons, as
 * building one for each pair would be slow.
 */
const alphabet = new Intl.Collator("es", { numeric: true })

/** Texts in Spanish order, anything else by size, missing values last. */
function compareByValue<Record extends RowData>(
  a: Row<Features, Record>,
  b: Row<Features, Record>,
  column: string,
) {
  const [left, right] = [a.getValue(column), b.getValue(column)]
  // A missing left value against 5 gives 1 - 0 = 1 and goes after it; two missing values give 0
  // and count as equal.
  if (left == null || right == null) return Number(left == null) - Number(right == null)
  if (typeof left === "string" && typeof right === "string") return alphabet.compare(left, right)
  // Dates compare by their milliseconds and booleans as 0 and 1, so false comes before true.
  return Number(left) - Number(right)
}

/**
 * The library hands over either a new state or a function of the old one; this turns both into the
 * new state.
 */
const next = <State,>(updater: Updater<State>, state: State): State =>
  updater instanceof Function ? updater(state) : updater

/** A whole table: it sorts, pages and selects by itself. */
export function DataTable<Record extends RowData>({
  columns,
  data,
  emptyMessage = "No hay registros",
  emptyDescription = "Aún no se han agregado elementos a esta lista.",
  selectable = false,
  getRowId,
  onSelectionChange,
  rowSelection,
  onRowSelectionChange,
  onRowClick,
  rowClassName,
  sortable = false,
  sorting,
  onSortingChange,
  manualSorting = false,
  className,
}: {
  columns: readonly DataColumn<Record>[]
  data: readonly Record[]
  emptyMessage?: string
  emptyDescription?: string
  selectable?: boolean
  /**
   * Without it the library names rows by their index in `data`, so a selection would stick to
   * positions and not to records when the data is reordered.
   */
  getRowId?: (record: Record) => string
  /** Receives the selected records of all pages, in the order of `data`. */
  onSelectionChange?: (records: Record[]) => void
  /**
   * Maps row ids to true. Pass it together with `onRowSelectionChange`: without the handler, a
   * click changes the own state, which isn't read while this is set.
   */
  rowSelection?: RowSelectionState
  onRowSelectionChange?: (selection: RowSelectionState) => void
  onRowClick?: (record: Record) => void
  rowClassName?: (record: Record) => string | undefined
  sortable?: boolean
  /**
   * Works in a pair with `onSortingChange`, as the selection does with its handler.
   */
  sorting?: Sorting
  onSortingChange?: (sorting: Sorting) => void
  /** The caller orders the rows; the heads only show and change the sorting. */
  manualSorting?: boolean
  className?: string
}) {
  const [ownSorting, setOwnSorting] = useState<Sorting>([])
  const [ownSelection, setOwnSelection] = useState<RowSelectionState>({})
  const [pageIndex, setPageIndex] = useState(0)
  const shownSorting = sorting ?? ownSorting
  const selection = rowSelection ?? ownSelection
  // The index counts from 0: 25 records give 3 - 1 = 2. An empty table gives -1, raised to 0, so
  // the pager reads "Página 1 de 1".
  const lastPage = Math.max(Math.ceil(data.length / PAGE_SIZE) - 1, 0)
  // The stored page may lie past the end once the data shrinks. With page index 4 stored and 12
  // records left, the last page is 1 and that one is shown. The stored number stays, so the old
  // page returns if the data grows again.
  const pagination = { pageIndex: Math.min(pageIndex, lastPage), pageSize: PAGE_SIZE }

  const table = useTable<Features, Record>({
    features,
    columns: useMemo(
      () => (selectable ? [{ id: SELECTION_COLUMN, enableSorting: false }, ...columns] : columns),
      [columns, selectable],
    ),
    data,
    getRowId: getRowId && ((record) => getRowId(record)),
    defaultColumn: { sortFn: compareByValue, sortDescFirst: false },
    manualSorting,
    enableMultiSort: false,
    // A refresh of the data leaves people on the page they were reading.
    autoResetPageIndex: false,
    state: {
      sorting: shownSorting,
      rowSelection: selection,
      pagination,
    },
    // Another order puts other records on the page, so reading starts again from the first one.
    onSortingChange: (updater) => {
      setPageIndex(0)
      const changeSorting = onSortingChange ?? setOwnSorting
      changeSorting(next(updater, shownSorting))
    },
    onRowSelectionChange: (updater) => {
      const changeSelection = onRowSelectionChange ?? setOwnSelection
      changeSelection(next(updater, selection))
    },
    // The updater gets the limited page, not the stored one. With 4 stored and 1 shown, going back
    // leads to 0; counting from 4 would lead to 3, and the same page would stay.
    onPaginationChange: (updater) => setPageIndex(next(updater, pagination).pageIndex),
  })

  // Runs after the first render too, so the caller also hears the initial selection. It compares
  // `selection` by identity: a caller that builds a new `rowSelection` object on each render gets
  // a report after each one.
  useEffect(() => {
    if (!selectable || !onSelectionChange) return
    // The core rows come before sorting and paging, which gives all pages in the order of `data`.
    // Selected ids without a record in the data drop out here.
    onSelectionChange(
      table
        .getCoreRowModel()
        .rows.filter((row) => selection[row.id])
        .map((row) => row.original),
    )
    // Only a change of the selection is reported, not a refresh of the data.
  }, [selection, selectable])

  // These rows are sorted and cut to the current page, ten at most.
  const { rows } = table.getRowModel()
  return (
    <div className={joinClasses("data-table", className)}>
      <div className="scroll">
        <table className="grid-table">
          <thead>
            {table.getHeaderGroups().map((group) => (
              <tr key={group.id}>
                {group.headers.map((header) => {
                  const { id, columnDef } = header.column
                  const { align, hug, headerClassName } = columnDef.meta ?? {}
                  // Its box speaks for the current page alone: ticking it leaves the selection on
                  // other pages as it was.
                  if (id === SELECTION_COLUMN) {
                    return (
                      <th key={id} scope="col" className="w-10">
                        <RowCheckbox
                          label="Seleccionar todo"
                          checked={table.getIsAllPageRowsSelected()}
                          indeterminate={table.getIsSomePageRowsSelected()}
                          onChange={(checked) => table.toggleAllPageRowsSelected(checked)}
                        />
                      </th>
                    )
                  }
                  // A column also has to be sortable for the library, which asks for a value to
                  // read. A column of buttons without an accessor keeps a plain heading.
                  const sorts = sortable && header.column.getCanSort()
                  const state = sortStateOf(shownSorting, id)
                  const content = header.isPlaceholder ? null : <table.FlexRender header={header} />
                  return (
                    <th
                      key={header.id}
                      scope="col"
                      colSpan={header.colSpan}
                      aria-sort={sorts ? state : undefined}
                      className={joinClasses(align === "right" && "r", hug && "hug", headerClassName)}
                    >
                      {sorts ? (
                        <SortButton
                          state={state}
                          label={content}
                          title="Ordenar por esta columna"
                          alignRight={align === "right"}
                          onClick={() => header.column.toggleSorting()}
                        />
                      ) : (
                        content
                      )}
                    </th>
                  )
                })}
              </tr>
            ))}
          </thead>
          <tbody>
            {rows.map((row) => (
              <tr
                key={row.id}
                aria-selected={selectable ? row.getIsSelected() : undefined}
                tabIndex={onRowClick ? 0 : undefined}
                className={joinClasses(onRowClick && "cursor-pointer", rowClassName?.(row.original))}
                onClick={onRowClick && (() => onRowClick(row.original))}
                onKeyDown={onRowClick && ((event) => activateOnKey(event, () => onRowClick(row.original)))}
              >
                {row.getAllCells().map((cell) => {
                  const { align, hug, cellClassName } = cell.column.columnDef.meta ?? {}
                  return (
                    <td
                      key={cell.id}
                      className={joinClasses(align === "right" && "r", hug && "hug", cellClassName)}
                    >
                      {cell.column.id === SELECTION_COLUMN ? (
                        <RowCheckbox
                          label="Seleccionar fila"
                          checked={row.getIsSelected()}
                          onChange={(checked) => row.toggleSelected(checked)}
                        />
                      ) : (
                        <table.FlexRender cell={cell} />
                      )}
                    </td>
                  )
                })}
              </tr>
            ))}
            {rows.length === 0 && (
              <tr className="no-rows">
                <td colSpan={table.getAllLeafColumns().length}>
                  <ReportEmptyState title={emptyMessage} hint={emptyDescription} />
                </td>
              </tr>
            )}
          </tbody>
        </table>
      </div>
      <div className="pager">
        <span>
          Página {pagination.pageIndex + 1} de {lastPage + 1}
        </span>
        <span className="flex gap-2">
          <PageButton
            label="Página anterior"
            icon={ChevronLeft}
            disabled={!table.getCanPreviousPage()}
            onClick={() => table.previousPage()}
          />
          <PageButton
            label="Página siguiente"
            icon={ChevronRight}
            disabled={!table.getCanNextPage()}
            onClick={() => table.nextPage()}
          />
        </span>
      </div>
    </div>
  )
}
