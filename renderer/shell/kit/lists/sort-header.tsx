/*
 * Draws the head of a sortable column and tells assistive technology which way it sorts. The
 * parent owns the sorting: the head derives its state from it, and a click hands back the list
 * that `nextSorting` works out. The arrow therefore changes only once the parent passes that list
 * in again.
 */
import { ArrowDown, ArrowUp, ChevronsUpDown } from "lucide-react"
import type { ReactNode } from "react"
import { joinClasses } from "../join-classes.ts"
import { nextSorting, type Sorting } from "./sorting.ts"

/** "ascending", "descending" or "none", as a column's head announces it. */
export function sortStateOf(sorting: Sorting, id: string) {
  // A column in second place counts as "none", and so does each column while the list is empty.
  if (sorting[0]?.id !== id) return "none"
  return sorting[0].desc ? "descending" : "ascending"
}

/**
 * The keys are the results of `sortStateOf`, which `aria-sort` takes as they are.
 */
const MARKS = { ascending: ArrowUp, descending: ArrowDown, none: ChevronsUpDown }

export function SortButton({
  state,
  label,
  alignRight = false,
  onClick,
}: {
  state: keyof typeof MARKS
  label: ReactNode
  alignRight?: boolean
  onClick: () => void
}) {
  const Mark = MARKS[state]
  return (
    <button
      type="button"
      title="Ordenar por esta columna"
      className={joinClasses("sort", state !== "none" && "on", alignRight && "flex-row-reverse")}
      onClick={onClick}
    >
      {label}
      <Mark aria-hidden />
    </button>
  )
}

/** The head of a sortable column. */
export function SortHeader({
  id,
  label,
  sorting,
  onSortingChange,
  align = "left",
  className,
}: {
  id: string
  label: ReactNode
  sorting: Sorting
  onSortingChange: (sorting: Sorting) => void
  align?: "left" | "right"
  className?: string
}) {
  const state = sortStateOf(sorting, id)
  return (
    <th scope="col" aria-sort={state} className={joinClasses(align === "right" && "r", className)}>
      <SortButton
        state={state}
        label={label}
        alignRight={align === "right"}
        onClick={() => onSortingChange(nextSorting(sorting, id))}
      />
    </th>
  )
}
