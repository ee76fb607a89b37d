/*
 * Shows the chosen option on a button and opens a searchable list under it. `Combobox` holds
 * whether the list is open; `OptionList` holds the typed text and the marked row. Typing narrows
 * the options through `findOptions`, or leaves that to the caller with `manualFiltering`. The
 * focus stays in the search field while a mark moves over the rows, and both Enter and a click end
 * in `pick`, which leaves the list before it tells the caller.
 */
import { useVirtualizer } from "@tanstack/react-virtual"
import { Check, ChevronsUpDown, Plus, Search, X } from "lucide-react"
import { type KeyboardEvent, type ReactNode, useId, useRef, useState } from "react"
import { normalizeName } from "../../../../common/catalogue/names.ts"
import { textFinder } from "../../text-finder.ts"
import { Button } from "../button.tsx"
import { Cut } from "../cut.tsx"
import { joinClasses } from "../join-classes.ts"
import { Popover, PopoverContent, PopoverTrigger } from "../layers/popover.tsx"
import { useMarkedRow } from "../lists/use-marked-row.ts"
import { useFieldControl } from "./field.tsx"
import { useEnterAfterChoice } from "./use-enter-after-choice.ts"

export interface ComboboxOption {
  /**
   * Identifies the option in the list, for the choice, the mark and the row keys, so it must be
   * unique.
   */
  value: string
  /** What people see and search. */
  label: string
  icon?: ReactNode
  /** Quiet text after the label. */
  hint?: ReactNode
  /** A second, smaller line. */
  description?: ReactNode
  disabled?: boolean
}

interface ListProps {
  options: readonly ComboboxOption[]
  value: string | null | undefined
  /**
   * Also called when the option picked is the one already chosen.
   */
  onChange: (value: string) => void
  searchPlaceholder?: string
  emptyText?: string
  /** The first entry, always shown: it makes what the list lacks, by the name that was looked for. */
  createLabel?: string
  /**
   * Gets the search text trimmed, which is empty if nothing was typed.
   */
  onCreate?: (name: string) => void
  /** Offers "Quitar" under the list while something is chosen. */
  onClear?: () => void
  /** Whether the arrows go round from one end to the other. */
  wraps?: boolean
  onSearchChange?: (text: string) => void
  /** The caller narrows `options` itself, usually by a search on the server. */
  manualFiltering?: boolean
}

/**
 * Holds the place of the create entry among the rows that can be marked. Its label stays empty
 * because `createLabel` is drawn instead.
 */
const CREATE: ComboboxOption = { value: "create", label: "" }
const keyOf = ({ value }: ComboboxOption) => value
/**
 * Hints and descriptions aren't searched.
 */
const optionFinder = textFinder<ComboboxOption>(({ label }) => [label])
const IN_WORD = /[\p{L}\p{N}]/u

/** Words that begin so come first, for Enter takes the first: "paq" means a "Paquete" before "sin empaque". */
function findOptions(options: readonly ComboboxOption[], search: string) {
  // The label goes through the same normalising below, or the position of the term couldn't be
  // found in it.
  const term = normalizeName(search)
  const isInside = ({ label }: ComboboxOption) => {
    const text = normalizeName(label)
    // Looks at the character before the first occurrence. For "paq" in "sin empaque" that is the
    // "m" at index 5, a letter, so the match is inside a word. At the start of the text, or if the
    // term isn't found as a whole, `charAt` gets a negative index and returns nothing, which
    // counts as a beginning.
    return IN_WORD.test(text.charAt(text.indexOf(term) - 1))
  }
  // Grouping keeps the finder's order within both groups.
  const found = Map.groupBy(optionFinder(options)(search), isInside)
  return [...(found.get(false) ?? []), ...(found.get(true) ?? [])]
}

/** A select with a search field, for lists of any length. */
export function Combobox({
  placeholder = "Seleccionar...",
  disabled,
  autoFocus,
  className,
  id,
  ariaLabel,
  ...list
}: ListProps & {
  placeholder?: string
  disabled?: boolean
  autoFocus?: boolean
  className?: string
  id?: string
  ariaLabel?: string
}) {
  const [open, setOpen] = useState(false)
  const trigger = useRef<HTMLButtonElement>(null)
  // A value that isn't among the options shows the placeholder.
  const selected = list.options.find((option) => option.value === list.value)
  // The key handler is taken out of the hook's props because the button needs its own, which calls
  // this one after opening on the down arrow.
  const { onKeyDown, ...afterList } = useEnterAfterChoice()
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger asChild>
        <button
          ref={trigger}
          type="button"
          role="combobox"
          aria-expanded={open}
          aria-label={ariaLabel}
          data-placeholder={selected ? undefined : ""}
          disabled={disabled}
          // biome-ignore lint/a11y/noAutofocus: a dialog gives the keyboard to its first field
          autoFocus={autoFocus}
          className={joinClasses("input", className)}
          {...afterList}
          onKeyDown={(event) => {
            if (event.key === "ArrowDown") setOpen(true)
            onKeyDown(event)
          }}
          {...useFieldControl(id ? { id } : {})}
        >
          <Cut text={selected?.label ?? placeholder} />
          <ChevronsUpDown aria-hidden />
        </button>
      </PopoverTrigger>
      <PopoverContent
        align="start"
        className="combobox-list"
        // The search field starts empty at each opening, and so does what was found with it.
        onOpenAutoFocus={() => list.onSearchChange?.("")}
      >
        <OptionList
          {...list}
          onLeave={() => {
            trigger.current?.focus()
            setOpen(false)
          }}
        />
      </PopoverContent>
    </Popover>
  )
}

function OptionList({
  options,
  value,
  onChange,
  searchPlaceholder = "Buscar...",
  emptyText = "Sin resultados",
  createLabel,
  onCreate,
  onClear,
  wraps = true,
  onSearchChange,
  manualFiltering = false,
  onLeave,
}: ListProps & {
  /** Closes the list and gives the keyboard back at once, so that Tab goes on from there. */
  onLeave: () => void
}) {
  // Undefined until the first key, which tells an untouched field from one that was emptied again:
  // the first starts at the chosen option, the second at the top.
  const [typed, setSearch] = useState<string>()
  const search = typed ?? ""
  const listId = useId()
  const scroller = useRef<HTMLDivElement>(null)

  const matches = manualFiltering || !search.trim() ? options : findOptions(options, search)
  // An index into `options`. It serves as a row number only while nothing is typed, when `matches`
  // is the same list.
  const selectedRow = options.findIndex((option) => option.value === value)
  // The create entry is row -1, before the first match.
  const firstRow = onCreate ? -1 : 0
  // The hook counts from 0 with the create entry included, while rows here start at -1 when there
  // is one. With option 3 of ten chosen, `first` is 3 + 1 = 4, and `active` comes back as 4 - 1 =
  // 3. With no match it is -1 + 1 = 0, the create entry.
  const marked = useMarkedRow(onCreate ? [CREATE, ...matches] : matches, `${typed}`, keyOf, {
    first: Math.min(typed === undefined ? Math.max(selectedRow, 0) : 0, matches.length - 1) - firstRow,
    // What can't be chosen yet answers the search before.
    isInUse: !matches[0]?.disabled,
  })
  const active = marked[0] + firstRow
  const markRow = (row: number) => marked[1](row - firstRow)

  // Renders the rows in view and eight more at either end, so long lists stay quick.
  const rows = useVirtualizer({
    count: matches.length,
    getScrollElement: () => scroller.current,
    // A first guess for rows with and without a second line; `measureElement` replaces it once a
    // row is drawn.
    estimateSize: (index) => (matches[index]?.description ? 48 : 32),
    getItemKey: (index) => matches[index]!.value,
    // Opens with the chosen option in view and three rows above it: row 10 gives 7 * 32 = 224
    // pixels. With nothing chosen it is 0.
    initialOffset: () => Math.max(selectedRow - 3, 0) * 32,
    overscan: 8,
  })

  const pick = (index: number) => {
    const option = matches[index]
    // A row with an option is refused if disabled. Without an option, only -1 passes, and only if
    // something can be created, so Enter on an empty result does nothing.
    if (option ? option.disabled : index !== -1 || !onCreate) return
    // The trigger has the focus again before the caller's handler runs.
    onLeave()
    if (option) onChange(option.value)
    else onCreate?.(search.trim())
  }

  const moveTo = (index: number) => {
    markRow(index)
    // The create entry stands outside the scrolling part and has no index there.
    if (index >= 0) rows.scrollToIndex(index)
  }

  const moveOrPick = (event: KeyboardEvent) => {
    const last = matches.length - 1
    // The default isn't prevented: the focus is on the trigger by now, and the browser moves on
    // from there.
    if (event.key === "Tab") return onLeave()
    // With five matches and a create entry, the down arrow on row 4 goes to -1 if the list wraps
    // and stays on 4 otherwise.
    const [afterLast, beforeFirst] = wraps ? [firstRow, last] : [last, firstRow]
    if (event.key === "ArrowDown") moveTo(active >= last ? afterLast : active + 1)
    else if (event.key === "ArrowUp") moveTo(active <= firstRow ? beforeFirst : active - 1)
    else if (event.key === "PageDown") moveTo(Math.min(active + 8, last))
    else if (event.key === "PageUp") moveTo(Math.max(active - 8, firstRow))
    else if (event.key === "Enter") pick(active)
    else return
    // Keeps the arrows from moving the text cursor and Enter from submitting a form around the
    // field. Other keys have returned above and type as usual.
    event.preventDefault()
  }

  return (
    <>
      <div className="search-in">
        <Search aria-hidden />
        <input
          type="text"
          role="combobox"
          autoComplete="off"
          aria-expanded
          aria-controls={listId}
          aria-activedescendant={active < firstRow ? undefined : `${listId}-${active}`}
          aria-label={searchPlaceholder}
          placeholder={searchPlaceholder}
          value={search}
          onChange={(event) => {
            setSearch(event.target.value)
            // The mark goes back to the top with a new search, so the view has to follow.
            rows.scrollToOffset(0)
            onSearchChange?.(event.target.value)
          }}
          onKeyDown={moveOrPick}
        />
      </div>
      <div role="listbox" id={listId} aria-label={searchPlaceholder} className="contents">
        {onCreate && (
          <>
            <Row
              id={`${listId}--1`}
              active={active === -1}
              className="create"
              onPoint={() => markRow(-1)}
              onPick={() => pick(-1)}
            >
              <Plus aria-hidden />
              {createLabel}
            </Row>
            <hr aria-hidden />
          </>
        )}
        {matches.length === 0 && <p className="none">{emptyText}</p>}
        <div ref={scroller} className="options" hidden={matches.length === 0}>
          <div style={{ height: rows.getTotalSize() }}>
            {rows.getVirtualItems().map((row) => {
              const option = matches[row.index]!
              return (
                <Row
                  key={row.key}
                  ref={rows.measureElement}
                  index={row.index}
                  offset={row.start}
                  id={`${listId}-${row.index}`}
                  active={row.index === active}
                  selected={option.value === value}
                  disabled={option.disabled}
                  onPoint={() => markRow(row.index)}
                  onPick={() => pick(row.index)}
                >
                  {option.icon}
                  <span className="text">
                    {option.label}
                    {option.hint && <span className="quiet"> {option.hint}</span>}
                    {option.description && <small>{option.description}</small>}
                  </span>
                  {option.value === value && <Check aria-hidden />}
                </Row>
              )
            })}
          </div>
        </div>
      </div>
      {onClear && selectedRow >= 0 && (
        <div className="chosen">
          <Cut text={options[selectedRow]!.label} />
          <Button
            variant="ghost"
            size="sm"
            onClick={() => {
              onLeave()
              onClear()
            }}
          >
            <X aria-hidden />
            Quitar
          </Button>
        </div>
      )}
    </>
  )
}

/**
 * Draws both the create entry, which stays in the normal flow, and the options, which are moved to
 * their `offset`. Preventing the default of a mouse press keeps the focus in the search field.
 */
function Row({
  ref,
  id,
  index,
  offset,
  active,
  selected = false,
  disabled,
  className,
  onPoint,
  onPick,
  children,
}: {
  ref?: (element: Element | null) => void
  id: string
  /**
   * Ends up in `data-index`, where the virtualizer reads which row it is measuring.
   */
  index?: number
  offset?: number
  active: boolean
  selected?: boolean
  disabled?: boolean
  className?: string
  onPoint: () => void
  onPick: () => void
  children: ReactNode
}) {
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the keys are handled by the search field, which keeps the focus
    <div
      ref={ref}
      id={id}
      role="option"
      tabIndex={-1}
      data-index={index}
      aria-selected={selected}
      aria-disabled={disabled}
      data-highlighted={active ? "" : undefined}
      className={joinClasses("option", className)}
      style={offset === undefined ? undefined : { transform: `translateY(${offset}px)` }}
      onMouseDown={(event) => event.preventDefault()}
      onPointerMove={onPoint}
      onClick={onPick}
    >
      {children}
    </div>
  )
}
