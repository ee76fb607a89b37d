/*
 * Lets the user pick several options of one facet, with a text search once the list is long. The
 * selection belongs to the caller, who gets a new array on each click; only the search text is
 * kept here.
 */
import { useMemo, useState } from "react"
import { formatNumber } from "../../../common/formats/numbers.ts"
import { SearchField } from "../../shell/kit/fields/search-field.tsx"
import { ToggleChip, ToggleChips } from "../../shell/kit/fields/toggle-chips.tsx"
import { textFinder } from "../../shell/text-finder.ts"
import type { FacetOption } from "./facets.ts"
import type { FacetId } from "./inventory-filters.ts"

/**
 * The comparison is strict: 10 options show no search field, 11 do.
 */
const SEARCH_ABOVE = 10

const optionFinder = textFinder<FacetOption>(({ label }) => [label])

export function FacetChips({
  label,
  options,
  selected,
  onChange,
  emptyHint,
}: {
  label: string
  options: FacetOption[]
  selected: FacetId[]
  onChange: (selected: FacetId[]) => void
  emptyHint: string
}) {
  const [search, setSearch] = useState("")
  // The field keeps the text as typed; only the trimmed text searches.
  const text = search.trim()
  const shown = useMemo(() => optionFinder(options)(text), [options, text])
  // Stays below the hooks, which must run on each render.
  if (options.length === 0) return <p className="fine-print">{emptyHint}</p>

  return (
    <>
      {options.length > SEARCH_ABOVE && (
        <SearchField
          value={search}
          onChange={setSearch}
          placeholder={`Buscar ${label.toLowerCase()}`}
          className="max-w-none"
        />
      )}
      {shown.length === 0 && <p className="fine-print">Nada coincide con “{text}”.</p>}
      <ToggleChips ariaLabel={label}>
        {shown.map(({ id, label, count }) => {
          // null is an id like the others here: with [null, 2] selected, a click on the null chip
          // passes on [2].
          const isOn = selected.includes(id)
          return (
            <ToggleChip
              key={id ?? "none"}
              isOn={isOn}
              label={label}
              isPlaceholder={id === null}
              count={formatNumber(count)}
              onClick={() => onChange(isOn ? selected.filter((other) => other !== id) : [...selected, id])}
            />
          )
        })}
      </ToggleChips>
    </>
  )
}
