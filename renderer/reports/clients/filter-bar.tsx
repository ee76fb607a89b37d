/*
 * Shows how many filters are in force and edits them in a dialog. The caller owns the values, and
 * this code keeps only which of its two dialogs are open. An edit goes through `change` to the
 * caller and comes back in the `filters` prop, so "Listo" has nothing to apply and just closes.
 * The customer picker works otherwise: it keeps a draft and reports once, when it is applied.
 */
import { RotateCcw, SlidersHorizontal, UsersRound, X } from "lucide-react"
import { useState } from "react"
import { formatCount } from "../../../common/formats/numbers.ts"
import type { CustomerRfmRow } from "../../../common/reports/customer-rfm.ts"
import { Button } from "../../shell/kit/button.tsx"
import { TypedNumber } from "../../shell/kit/fields/typed-number.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../shell/kit/layers/dialog.tsx"
import { CustomerPickerDialog } from "./customer-picker-dialog.tsx"
import { advancedFilterCount, NO_ADVANCED_FILTERS, type RfmFilters } from "./rfm-filters.ts"

/** The button of the filters, and their dialog. Every change holds at once. */
export function FilterBar({
  filters,
  onChange,
  customers,
}: {
  filters: RfmFilters
  /**
   * Gets the whole set of filters, not just the changed field, so the caller can store it as it
   * comes.
   */
  onChange: (filters: RfmFilters) => void
  /** All of the report. */
  customers: readonly CustomerRfmRow[]
}) {
  const [isOpen, setOpen] = useState(false)
  // Apart from `isOpen`, because the picker opens from within the filters dialog: closing it
  // leaves that dialog open.
  const [isPicking, setPicking] = useState(false)
  // Drives the look of the button, its badge and whether "Limpiar" can be pressed; at 0 there is
  // nothing to clear.
  const count = advancedFilterCount(filters)
  // Lays the changed fields over the current ones: typing 30 as the first minimum passes `{
  // minDaysSinceLast: 30 }` and the rest stays. `NO_ADVANCED_FILTERS` goes the same way, so a
  // filter it does not name survives "Limpiar". It starts from the filters of this render, so
  // fields that change together must go in one call; a second call in the same event would undo
  // the first.
  const change = (changed: Partial<RfmFilters>) => onChange({ ...filters, ...changed })
  const picked = filters.selectedCustomerIds.length

  // The picker gets all the customers and not the narrowed list, so it can also offer those that
  // the ranges currently leave out. It is inside the content of the filters dialog because it
  // opens on top of it.
  return (
    <>
      <Button variant="outline" className={joinClasses(count > 0 && "on")} onClick={() => setOpen(true)}>
        <SlidersHorizontal aria-hidden />
        Filtros
        {count > 0 && <span className="badge">{count}</span>}
      </Button>
      <Dialog open={isOpen} onOpenChange={setOpen}>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>Filtrar clientes</DialogTitle>
            <DialogDescription>
              Acota la lista por ritmo de compra o por clientes puntuales.
            </DialogDescription>
          </DialogHeader>
          <div className="grid gap-4" data-stored>
            <RangeField
              label="Días sin comprar"
              hint="Desde su última compra hasta el fin del rango"
              min={filters.minDaysSinceLast}
              max={filters.maxDaysSinceLast}
              onMin={(minDaysSinceLast) => change({ minDaysSinceLast })}
              onMax={(maxDaysSinceLast) => change({ maxDaysSinceLast })}
            />
            <RangeField
              label="Periodo entre compras (días)"
              hint="Excluye a quienes tienen una sola compra"
              min={filters.minAvgPeriod}
              max={filters.maxAvgPeriod}
              onMin={(minAvgPeriod) => change({ minAvgPeriod })}
              onMax={(maxAvgPeriod) => change({ maxAvgPeriod })}
            />
            <div className="field">
              <span className="label">Clientes puntuales</span>
              <div className="flex gap-2">
                <Button variant="outline" className="flex-1 justify-start" onClick={() => setPicking(true)}>
                  <UsersRound aria-hidden />
                  {picked === 0
                    ? "Todos los clientes"
                    : formatCount(picked, "cliente seleccionado", "clientes seleccionados")}
                </Button>
                {picked > 0 && (
                  <Button
                    variant="outline"
                    size="icon"
                    aria-label="Quitar selección de clientes"
                    title="Quitar selección de clientes"
                    onClick={() => change({ selectedCustomerIds: [] })}
                  >
                    <X aria-hidden />
                  </Button>
                )}
              </div>
            </div>
          </div>
          <DialogFooter>
            <Button variant="outline" disabled={count === 0} onClick={() => change(NO_ADVANCED_FILTERS)}>
              <RotateCcw aria-hidden />
              Limpiar
            </Button>
            <Button onClick={() => setOpen(false)}>Listo</Button>
          </DialogFooter>
          <CustomerPickerDialog
            open={isPicking}
            onClose={() => setPicking(false)}
            customers={customers}
            selectedIds={filters.selectedCustomerIds}
            onChange={(selectedCustomerIds) => change({ selectedCustomerIds })}
          />
        </DialogContent>
      </Dialog>
    </>
  )
}

/**
 * Two number fields for the ends of one range. It keeps no values: each field shows its prop and
 * reports through its own callback, so changing one end leaves the other alone. The two ends are
 * passed on as typed, without being compared.
 */
function RangeField({
  label,
  hint,
  min,
  max,
  onMin,
  onMax,
}: {
  label: string
  hint: string
  /**
   * Null is an end that is not set, while 0 is a number like any other.
   */
  min: number | null
  max: number | null
  onMin: (value: number | null) => void
  onMax: (value: number | null) => void
}) {
  // The label is repeated in the name of each field, giving "Días sin comprar: mínimo", because
  // the placeholder alone would not tell one range from the other. Two decimals leave room for an
  // average such as 7.25 days.
  return (
    <fieldset className="field">
      <legend className="label mb-1.5">{label}</legend>
      <div className="grid grid-cols-2 gap-3">
        <TypedNumber
          aria-label={`${label}: mínimo`}
          placeholder="Mínimo"
          decimalScale={2}
          value={min}
          onType={onMin}
        />
        <TypedNumber
          aria-label={`${label}: máximo`}
          placeholder="Máximo"
          decimalScale={2}
          value={max}
          onType={onMax}
        />
      </div>
      <span className="hint">{hint}</span>
    </fieldset>
  )
}
