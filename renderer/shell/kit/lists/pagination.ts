export interface Page<Row> {
  rows: Row[]
  pageIndex: number
  pageCount: number
  /** Places of the first and the last row shown, counted from 1; 0 in an empty list. */
  first: number
  last: number
  total: number
}

/** One page of a list; an index past the end gives the last page. */
export function paginate<Row>(rows: readonly Row[], pageIndex = 0, pageSize = 1): Page<Row> {
  const size = Math.max(Math.floor(pageSize) || 1, 1)
  const total = rows.length
  const pageCount = Math.max(Math.ceil(total / size), 1)
  const index = Math.min(Math.max(Math.floor(pageIndex) || 0, 0), pageCount - 1)
  const start = index * size
  const shown = rows.slice(start, start + size)
  return {
    rows: shown,
    pageIndex: index,
    pageCount,
    first: total && start + 1,
    last: start + shown.length,
    total,
  }
}
