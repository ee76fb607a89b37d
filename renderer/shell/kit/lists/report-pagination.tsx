import { ChevronLeft, ChevronRight } from "lucide-react"
import { Button } from "../button.tsx"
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

function PageButtons({
  pageIndex,
  pageCount,
  onPageChange,
}: {
  pageIndex: number
  pageCount: number
  onPageChange: (pageIndex: number) => void
}) {
  return (
    <span className="flex items-center gap-2">
      Página {pageIndex + 1} de {pageCount}
      <PageButton
        label="Página anterior"
        icon={ChevronLeft}
        disabled={pageIndex <= 0}
        onClick={() => onPageChange(pageIndex - 1)}
      />
      <PageButton
        label="Página siguiente"
        icon={ChevronRight}
        disabled={pageIndex >= pageCount - 1}
        onClick={() => onPageChange(pageIndex + 1)}
      />
    </span>
  )
}

function PageButton({
  label,
  icon: Icon,
  disabled,
  onClick,
}: {
  label: string
  icon: typeof ChevronLeft
  disabled: boolean
  onClick: () => void
}) {
  return (
    <Button
      variant="outline"
      size="icon-sm"
      aria-label={label}
      title={label}
      disabled={disabled}
      onClick={onClick}
    >
      <Icon aria-hidden />
    </Button>
  )
}
