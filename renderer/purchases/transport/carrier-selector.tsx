/*
 * A form field that shows the chosen carrier and opens a dialog to pick, clear or create one. The
 * caller owns the value and hears of a change by id through onChange; the field itself remembers
 * just whether the picking is under way. Picker and creation form are mounted together and take
 * turns through the carrier form store: while the form is open the picker is closed, and a carrier
 * that has just been created is chosen at once.
 */
import { ChevronDown, Plus, Truck, X } from "lucide-react"
import { useState } from "react"
import type { Carrier } from "../../../common/purchasing/carriers.ts"
import { PickerDialog } from "../../shell/forms/picker-dialog.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { useFieldControl } from "../../shell/kit/fields/field.tsx"
import { IconButton } from "../../shell/kit/icon-button.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { CarrierForm, useCarrierFormStore } from "../carriers/carrier-form.tsx"
import { useCarriers } from "../carriers/carrier-service.ts"

/**
 * The texts that the picker's search goes by, the same three that its placeholder names. A plain
 * function outside the component keeps its identity between draws.
 */
const searched = ({ name, identification, phone }: Carrier) => [name, identification, phone]

/** The field for choosing who brings a purchase. */
export function CarrierSelector({
  value,
  onChange,
  disabled = false,
  placeholder = "Selecciona transportista",
  allowClear = true,
  autoFocus,
}: {
  /**
   * Null means that no carrier is chosen; the tests below compare with null, not by truth.
   */
  value: number | null
  onChange(carrierId: number | null): void
  disabled?: boolean
  placeholder?: string
  allowClear?: boolean
  autoFocus?: boolean
}) {
  const [isPicking, setPicking] = useState(false)
  const { data: carriers, isLoading } = useCarriers()
  // Stays undefined without a value, before the list is there and when no carrier has this id; the
  // button then shows the placeholder. The clear button goes by value instead, so an id that finds
  // no carrier can still be removed.
  const chosen = carriers?.find(({ id }) => id === value)
  // During the first load the button says "Cargando..." even if no carrier is chosen.
  const isAwaited = isLoading && !chosen
  return (
    <div className="flex items-center gap-1">
      <button
        type="button"
        className="input min-w-0"
        aria-haspopup="dialog"
        aria-label={chosen ? `Transportista: ${chosen.name}` : placeholder}
        data-placeholder={chosen ? undefined : ""}
        disabled={disabled}
        // biome-ignore lint/a11y/noAutofocus: a dialog gives the keyboard to its first field
        autoFocus={autoFocus}
        onClick={() => setPicking(true)}
        {...useFieldControl({})}
      >
        <span className="flex min-w-0 items-center gap-2">
          {isAwaited ? <Spinner /> : <Truck aria-hidden className="size-4 flex-none" />}
          <Cut text={isAwaited ? "Cargando..." : (chosen?.name ?? placeholder)} />
        </span>
        <ChevronDown aria-hidden />
      </button>
      {allowClear && value !== null && !disabled && (
        <IconButton icon={X} label="Quitar transportista" onClick={() => onChange(null)} />
      )}
      {isPicking && (
        <>
          <CarrierPickerDialog
            allowClear={allowClear}
            selectedId={value}
            onClose={() => setPicking(false)}
            onSelect={onChange}
          />
          <CarrierForm />
        </>
      )}
    </div>
  )
}

/** Drawn only while it is open: each opening starts with an empty search. */
function CarrierPickerDialog({
  allowClear,
  selectedId,
  onClose,
  onSelect,
}: {
  /**
   * Allowing it is not enough for the "Sin transportista" row: it appears when there is also a
   * choice to clear.
   */
  allowClear: boolean
  selectedId: number | null
  onClose(): void
  onSelect(carrierId: number | null): void
}) {
  const carriers = useCarriers()
  // Without this right existing carriers can be picked, but the button for a new one is not drawn.
  const { canAccessCarriers } = usePermissions()
  // Listens to this one flag, so typing in the creation form does not redraw the picker. If the
  // form closes without a new carrier, the flag falls and the picker opens again.
  const isCreating = useCarrierFormStore((form) => form.isOpen)
  // The shared end of picking, clearing and creating. The choice is reported first, then onClose
  // takes this dialog and the creation form off the page. Picking the carrier that is already
  // chosen reports its id once more.
  const choose = (id: number | null) => {
    onSelect(id)
    onClose()
  }
  // The name typed in the search goes along to openCreate, together with the callback that chooses
  // the new carrier by its id.
  return (
    <PickerDialog
      open={!isCreating}
      onClose={onClose}
      icon={Truck}
      plural="transportistas"
      title="Seleccionar transportista"
      description="Busca y selecciona el transportista del envío"
      placeholder="Buscar por nombre, identificación o teléfono..."
      closeLabel="Cerrar selector de transportista"
      list={carriers}
      searched={searched}
      chosenId={selectedId}
      firstOption={
        allowClear &&
        selectedId !== null && (
          <button type="button" className="picker-row" onClick={() => choose(null)}>
            <X aria-hidden className="size-4 flex-none" />
            <span>
              <strong>Sin transportista</strong>
              <small>Limpia la selección actual</small>
            </span>
          </button>
        )
      }
      actions={(typedName) =>
        canAccessCarriers && (
          <Button
            variant="outline"
            onClick={() => useCarrierFormStore.getState().openCreate(({ id }) => choose(id), typedName)}
          >
            <Plus aria-hidden />
            Nuevo transportista
          </Button>
        )
      }
      onPick={({ id }) => choose(id)}
    >
      {({ name, identification, phone }) => (
        <>
          <Truck aria-hidden className="size-4 flex-none" />
          <span className="min-w-0">
            <Cut as="strong" text={name} />
            <Cut as="small" text={`${identification || "Sin identificación"} · ${phone || "Sin teléfono"}`} />
          </span>
        </>
      )}
    </PickerDialog>
  )
}
