/*
 * Tells which rows of a list are in view and, when there is more than one page, offers arrows to
 * turn it. It keeps no state: an arrow hands the neighbouring index to `onPageChange`, and the
 * page shown changes only when new props come back.
 */
import { ChevronLeft, ChevronRight } from "lucide-react"
import { IconButton } from "../icon-button.tsx"
import type { Page } from "./pagination.ts"

/** The pager under a report's table, fed with the page that `paginate` gives. */
export function ReportPagination({
  first,
  last,
  total,
  pageIndex,
  pageCount,
  onPageChange,
}: Omit<Page<unknown>, "rows"> & { onPageChange: (pageIndex: number) => void }) {
  if (total === 0) return null
  return (
    <div className="pager">
      <span>
        Mostrando{" "}
        <b>
          {first}–{last}
        </b>{" "}
        de <b>{total}</b>
      </span>
      {pageCount > 1 && (
        <PageButtons pageIndex={pageIndex} pageCount={pageCount} onPageChange={onPageChange} />
      )}
    </div>
  )
}

type PageTurner = Pick<Page<unknown>, "pageIndex" | "pageCount"> & {
  onPageChange: (pageIndex: number) => void
}

/**
 * `pageIndex` counts from 0 and the text from 1, so index 0 reads "Página 1".
 */
const PageButtons = (turner: PageTurner) => (
  <span className="flex items-center gap-2">
    Página {turner.pageIndex + 1} de {turner.pageCount}
    <PageArrows {...turner} />
  </span>
)

/**
 * The disabled arrows keep the index in range: of 3 pages, index 0 stops the way back and index 2
 * the way on.
 */
export const PageArrows = ({ pageIndex, pageCount, onPageChange }: PageTurner) => (
  <>
    <IconButton
      variant="outline"
      icon={ChevronLeft}
      label="Página anterior"
      disabled={pageIndex <= 0}
      onClick={() => onPageChange(pageIndex - 1)}
    />
    <IconButton
      variant="outline"
      icon={ChevronRight}
      label="Página siguiente"
      disabled={pageIndex >= pageCount - 1}
      onClick={() => onPageChange(pageIndex + 1)}
    />
  </>
)
