import type { UseQueryResult } from "@tanstack/react-query"
import { type LucideIcon, Search } from "lucide-react"
import { type KeyboardEvent, type ReactNode, useId, useMemo, useRef, useState } from "react"
import { capitalize } from "../../../common/formats/date-time.ts"
import { KeyHints } from "../kit/keyboard/key-hints.tsx"
import { DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "../kit/layers/dialog.tsx"
import { focusOnOpen, TillDialog } from "../kit/layers/till-dialog.tsx"
import { ReportEmptyState } from "../kit/lists/report-rows.tsx"
import { useMarkedRow } from "../kit/lists/use-marked-row.ts"
import { VirtualList } from "../kit/lists/virtual-list.tsx"
import { Loaded } from "./loaded.tsx"

const rowHeight = () => 52
const idOf = ({ id }: { id: number }) => id
const inLowerCase = (text: string) => text.toLowerCase()

/** Nobody archived is taken by Enter before the others, unless by the number, which is nobody else's. */
function withArchivedLast<Row extends { id: number; is_archived?: boolean }>(rows: Row[], term: string) {
  const isLast = ({ id, is_archived }: Row) => is_archived === true && String(id) !== term
  return [...rows.filter((row) => !isLast(row)), ...rows.filter(isLast)]
}

/**
 * Picks one record of a list: a few letters narrow it, the arrows move, Enter takes. The text outlasts a closing
 * without a choice, unless the caller draws the dialog only while it is open.
 */
export function PickerDialog<Row extends { id: number; is_archived?: boolean }>({
  open,
  onClose,
  canDismiss = true,
  icon,
  plural,
  title,
  description,
  placeholder,
  closeLabel,
  list,
  searched,
  fold = inLowerCase,
  wraps = false,
  chosenId,
  notice,
  firstOption,
  actions,
  onPick,
  children,
}: {
  open: boolean
  onClose(): void
  /** Off while the work behind the dialog cannot go on without a choice. */
  canDismiss?: boolean
  icon: LucideIcon
  /** What the list holds, as its messages say it: "proveedores". */
  plural: string
  title: string
  description: string
  placeholder: string
  closeLabel?: string
  list: Pick<UseQueryResult<Row[]>, "data" | "error" | "refetch">
  /** The texts of a row that are searched, its name first. */
  searched(row: Row): (string | number | null)[]
  /** How texts are compared. */
  fold?(text: string): string
  /** Whether the arrows go round from one end to the other. */
  wraps?: boolean
  /** The record in force. */
  chosenId?: number | null
  notice?: ReactNode
  /** Stands over the list, whatever that shows. */
  firstOption?: ReactNode
  actions?: ReactNode
  onPick(row: Row): void
  /** What a row shows. */
  children(row: Row): ReactNode
}) {
  const [search, setSearch] = useState("")
  const input = useRef<HTMLInputElement>(null)
  const listId = useId()
  // Each row is prepared once, and none before somebody searches: the list may be long, and is read again all day.
  const [texts] = useState(() => new WeakMap<Row, string>())
  const rowsToPick = open && list.data
  const found = useMemo(() => {
    const term = fold(search.trim())
    if (!term || !rowsToPick) return withArchivedLast(rowsToPick || [], term)
    // Enter takes the first: "ana" means "Ana Ruiz", though "Adriana" stands before her, and "4" the number 4.
    const [same, begin, others]: Row[][] = [[], [], []]
    for (const row of rowsToPick) {
      const text = texts.get(row) ?? `\n${fold(searched(row).join("\n"))}\n`
      texts.set(row, text)
      if (text.includes(`\n${term}\n`)) same!.push(row)
      else if (text.startsWith(`\n${term}`)) begin!.push(row)
      else if (text.includes(term)) others!.push(row)
    }
    return withArchivedLast([...same!, ...begin!, ...others!], term)
  }, [rowsToPick, search, searched, fold, texts])
  const [highlighted, markRow] = useMarkedRow(found, search, idOf, { first: 0, isInUse: open })
  if (!open) return null

  const pick = (row: Row) => {
    setSearch("")
    markRow(-1)
    onPick(row)
  }
  const moveOrPick = (event: KeyboardEvent) => {
    const last = found.length - 1
    if (last < 0) return
    if (event.key === "ArrowDown") markRow(highlighted < last ? highlighted + 1 : wraps ? 0 : last)
    else if (event.key === "ArrowUp") markRow(highlighted > 0 ? highlighted - 1 : wraps ? last : 0)
    else if (event.key === "Enter" && found[highlighted]) pick(found[highlighted])
    else return
    event.preventDefault()
  }

  const rowId = (row: number) => `${listId}-${row}`
  const rows = () => (
    <VirtualList
      id={listId}
      aria-label={capitalize(plural)}
      count={found.length}
      rowHeight={rowHeight}
      highlightedRow={highlighted}
      subject={search}
    >
      {(index) => {
        const row = found[index]!
        return (
          <button
            type="button"
            role="option"
            id={rowId(index)}
            tabIndex={-1}
            className="picker-row"
            aria-selected={index === highlighted}
            aria-current={row.id === chosenId || undefined}
            onClick={() => pick(row)}
          >
            {children(row)}
          </button>
        )
      }}
    </VirtualList>
  )
  return (
    <TillDialog
      className="w-[560px]"
      hideClose={!canDismiss}
      closeLabel={closeLabel}
      onClose={() => canDismiss && onClose()}
      onOpenAutoFocus={focusOnOpen(input)}
    >
      <DialogHeader>
        <DialogTitle>{title}</DialogTitle>
        <DialogDescription>{description}</DialogDescription>
      </DialogHeader>
      {notice}
      <label className="input lg">
        <Search aria-hidden />
        <input
          ref={input}
          role="combobox"
          autoComplete="off"
          aria-expanded={found.length > 0}
          aria-controls={found.length > 0 ? listId : undefined}
          aria-activedescendant={found[highlighted] && rowId(highlighted)}
          aria-label={`Buscar ${plural}`}
          placeholder={placeholder}
          value={search}
          onChange={(event) => setSearch(event.target.value)}
          onKeyDown={moveOrPick}
        />
      </label>
      <div className="-mx-2 flex h-[338px] flex-col">
        {firstOption}
        <Loaded query={list} what={`la lista de ${plural}`}>
          {() =>
            found.length > 0 ? (
              rows()
            ) : (
              <ReportEmptyState
                className="my-auto"
                icon={icon}
                title={search ? `No se encontraron ${plural}` : `Sin ${plural} disponibles`}
              />
            )
          }
        </Loaded>
      </div>
      <DialogFooter className="items-center justify-between">
        <KeyHints hints={{ "↑↓": "Navegar", Enter: "Seleccionar", ...(canDismiss && { Esc: "Cerrar" }) }} />
        {actions}
      </DialogFooter>
    </TillDialog>
  )
}
