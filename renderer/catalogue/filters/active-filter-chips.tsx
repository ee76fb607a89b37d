/*
 * Shows the active filters as removable chips and keeps no state of its own.
 */
import { X } from "lucide-react"
import { Button } from "../../shell/kit/button.tsx"
import type { FilterChip } from "./filter-chips.ts"
import type { FilterKey } from "./inventory-filters.ts"

export function ActiveFilterChips({
  chips,
  onRemove,
  onClearAll,
}: {
  chips: FilterChip[]
  /**
   * Called only for clicks with a detail under 2: the second click of a double click cannot remove
   * the chip that has moved into its place, while a keyboard click, with detail 0, still counts.
   */
  onRemove: (key: FilterKey) => void
  onClearAll: () => void
}) {
  // Takes the clear button away too.
  if (chips.length === 0) return null
  return (
    <fieldset className="chips active-filters" aria-label="Filtros activos">
      {chips.map(({ key, label }) => (
        <span key={key} className="filter-chip">
          {label}
          <button
            type="button"
            aria-label={`Quitar filtro ${label}`}
            onClick={({ detail }) => detail < 2 && onRemove(key)}
          >
            <X aria-hidden />
          </button>
        </span>
      ))}
      <Button variant="link" className="text-sm" onClick={onClearAll}>
        Limpiar filtros
      </Button>
    </fieldset>
  )
}
