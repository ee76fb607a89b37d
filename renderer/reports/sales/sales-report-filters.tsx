/*
 * Draws the button and dialog that narrow the sales report by type of ticket, category, state of
 * the notes and deleted tickets. The choices are not kept here: they come in as `filters`, and
 * each click sends out the one field it changes, so what is ticked follows from what the owner
 * passes back. The only state of its own is the text that searches the categories. These are read
 * from their service when the list is drawn, and a failed read is kept apart from a shop without
 * categories.
 */
import { Eye, EyeOff, FileText, Receipt, RotateCcw, ShoppingCart, SlidersHorizontal, Tag } from "lucide-react"
import { useState } from "react"
import { formatCount } from "../../../common/formats/numbers.ts"
import { useCategories } from "../../catalogue/groupings/category-service.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { CheckChoice, Choices, RadioCards } from "../../shell/kit/fields/choices.tsx"
import { SearchField } from "../../shell/kit/fields/search-field.tsx"
import { Switch } from "../../shell/kit/fields/switch.tsx"
import { ToggleChip, ToggleChips } from "../../shell/kit/fields/toggle-chips.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  DialogTrigger,
} from "../../shell/kit/layers/dialog.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { textFinder } from "../../shell/text-finder.ts"
import type { SalesReportFilterState } from "./use-sales-report.ts"

/**
 * `as const` keeps the values as literal types, so they go into the filter state without a cast.
 * The order here is the order on screen.
 */
const TICKET_TYPES = [
  { value: "SALE", label: "Ventas", icon: Receipt },
  { value: "ORDER", label: "Pedidos", icon: ShoppingCart },
] as const

/**
 * These are radio cards, so exactly one value holds at a time, unlike the types and categories,
 * which are lists. The hints are what tells similar choices apart: "ACTIVE_ONLY" asks for tickets
 * without any note, "VOIDED_ONLY" for those that no longer count, with no word on notes.
 */
const NOTE_FILTERS = [
  { value: "ALL", label: "Todos", hint: "Con notas o sin ellas" },
  { value: "ACTIVE_ONLY", label: "Sin ajustes", hint: "Vigentes y sin ninguna nota" },
  { value: "VOIDED_ONLY", label: "Anulados", hint: "Solo los que ya no cuentan" },
  { value: "FULL_VOID", label: "Anulación total", hint: "Con una nota por todo su valor" },
  { value: "PARTIAL_VOID", label: "Devolución parcial", hint: "Con una nota por una parte" },
  { value: "DEBIT_NOTES", label: "Notas débito", hint: "Con un cargo adicional" },
  { value: "WITH_ADJUSTMENTS", label: "Con ajustes", hint: "Con cualquier nota" },
] as const

/**
 * The limit itself is still without a search box: 8 categories show just their chips, 9 bring the
 * box.
 */
const CATEGORY_SEARCH_ABOVE = 8

/**
 * Adds the value if it is absent and removes it if present: [1, 2] with 2 gives [1], with 3 gives
 * [1, 2, 3]. The result is a new list and the old one is left untouched, as it belongs to the
 * owner's state. Values are compared by identity, which suits the ids and type names used here,
 * not objects. Nothing keeps the last value in, so the list can become empty.
 */
const toggled = <Value,>(list: readonly Value[], value: Value) =>
  list.includes(value) ? list.filter((other) => other !== value) : [...list, value]

/**
 * Shared by the dialog and its list of categories, which is handed the same two props unchanged.
 */
interface Editing {
  filters: SalesReportFilterState
  /**
   * Gets only the fields that change, to be laid over the others. Treating the argument as the
   * whole state would lose every other filter.
   */
  onChange: (changes: Partial<SalesReportFilterState>) => void
}

/** Every choice takes effect at once, behind the dialog. */
export function SalesReportFilters({
  activeFilterCount: count,
  onReset,
  filters,
  onChange,
}: Editing & { activeFilterCount: number; onReset: () => void }) {
  // The count comes from the owner, so what counts as active is not decided here. With 2, the
  // button gets the badge and a spoken name that includes the number, and the reset reads
  // "Restablecer (2)"; with 0, the badge goes and the reset is disabled. "Ver resultados" merely
  // closes the dialog, as there is nothing left to apply.
  return (
    <Dialog>
      <DialogTrigger asChild>
        <Button
          variant="outline"
          className={joinClasses(count > 0 && "on")}
          aria-label={count > 0 ? `Filtros (${formatCount(count, "activo", "activos")})` : "Filtros"}
        >
          <SlidersHorizontal aria-hidden />
          Filtros
          {count > 0 && <span className="badge">{count}</span>}
        </Button>
      </DialogTrigger>
      <DialogContent className="max-h-[85vh] w-[600px]">
        <DialogHeader>
          <DialogTitle icon={SlidersHorizontal}>Filtros avanzados</DialogTitle>
          <DialogDescription>Personaliza la vista del reporte</DialogDescription>
        </DialogHeader>
        <Choices legend="Tipo de ticket">
          {TICKET_TYPES.map(({ value, label, icon: Icon }) => (
            <CheckChoice
              key={value}
              className="card items-center"
              checked={filters.ticketTypes.includes(value)}
              onChange={() => onChange({ ticketTypes: toggled(filters.ticketTypes, value) })}
            >
              <Icon aria-hidden />
              <strong>{label}</strong>
            </CheckChoice>
          ))}
        </Choices>
        <Categories filters={filters} onChange={onChange} />
        <Choices legend="Estado de documentos">
          <RadioCards
            name="note-filter"
            options={NOTE_FILTERS}
            value={filters.noteFilter}
            onChange={(noteFilter) => onChange({ noteFilter })}
          />
        </Choices>
        <Choices legend="Opciones">
          {/* biome-ignore lint/a11y/noLabelWithoutControl: the switch is a native checkbox */}
          <label className="choice card col-span-full items-center">
            {filters.showDeleted ? <Eye aria-hidden className="is-due" /> : <EyeOff aria-hidden />}
            <span className="flex-1">
              <strong>Tickets eliminados</strong>
              <small>{filters.showDeleted ? "Visibles en el reporte" : "Ocultos del reporte"}</small>
            </span>
            <Switch
              checked={filters.showDeleted}
              onCheckedChange={(showDeleted) => onChange({ showDeleted })}
            />
          </label>
        </Choices>
        <DialogFooter className="justify-between!">
          <Button variant="ghost" disabled={count === 0} onClick={onReset}>
            <RotateCcw aria-hidden />
            Restablecer{count > 0 && ` (${count})`}
          </Button>
          <DialogClose asChild>
            <Button>
              <FileText aria-hidden />
              Ver resultados
            </Button>
          </DialogClose>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

/**
 * Made once for the module, as it depends on no props: it says which texts of a category are
 * searched, here just the name. It takes the list first and the search text after.
 */
const categoryFinder = textFinder<{ id: number; name: string }>(({ name }) => [name])

/**
 * Four things can stand in place of the chips: the wait, the failure with its retry, a note that
 * the shop has no categories, and a note that none matches the search. The link that clears the
 * choice appears only while something is chosen, and its label carries the number.
 */
function Categories({ filters: { categoryIds }, onChange }: Editing) {
  // `isRead` is needed because `categories` can be used as a list even before the answer is there.
  // Without it, a slow or failed read would look like a shop that has no categories.
  const { data: categories, isRead, error, refetch } = useCategories()
  // The search narrows what is shown, not what is chosen: a category that is picked and then
  // filtered out of sight stays in `categoryIds` and in the number beside "Limpiar".
  const [search, setSearch] = useState("")
  // Spaces around the words are ignored for the match and in the message that nothing was found,
  // while the box keeps them, so that a second word can be typed.
  const text = search.trim()
  const shown = categoryFinder(categories)(text)
  // The box stands outside the loaded part, so it is governed by the number of categories alone.
  // The dialog's grid is reduced to one column here, as the chips wrap by themselves.
  return (
    <Choices
      legend="Categorías"
      className="grid-cols-1!"
      picks={
        categoryIds.length > 0
          ? { [`Limpiar (${categoryIds.length})`]: () => onChange({ categoryIds: [] }) }
          : undefined
      }
    >
      {categories.length > CATEGORY_SEARCH_ABOVE && (
        <SearchField
          value={search}
          onChange={setSearch}
          placeholder="Buscar categoría..."
          className="mb-2 max-w-none"
        />
      )}
      <Loaded
        query={{ data: isRead ? categories : undefined, error, refetch }}
        text="No se pudieron cargar las categorías."
        waiting={
          <p role="status" className="quiet flex items-center gap-2 text-sm">
            <Spinner />
            Cargando categorías...
          </p>
        }
      >
        {() =>
          categories.length === 0 ? (
            <p className="quiet flex items-center gap-2 text-sm">
              <Tag aria-hidden className="size-4" />
              No hay categorías registradas
            </p>
          ) : shown.length === 0 ? (
            <p className="quiet text-sm">Sin coincidencias para “{text}”</p>
          ) : (
            <ToggleChips ariaLabel="Categorías">
              {shown.map(({ id, name }) => (
                <ToggleChip
                  key={id}
                  icon={Tag}
                  label={name}
                  isOn={categoryIds.includes(id)}
                  onClick={() => onChange({ categoryIds: toggled(categoryIds, id) })}
                />
              ))}
            </ToggleChips>
          )
        }
      </Loaded>
      <p className="quiet mt-2 text-xs">
        Muestra tickets con al menos un producto de las categorías elegidas.
      </p>
    </Choices>
  )
}
