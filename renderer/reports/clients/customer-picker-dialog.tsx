/*
 * Lets the user tick customers in a searchable list and hands over the ticked ids. The customers
 * are sorted by name, then narrowed by the search, and the virtual list draws its rows by their
 * index in that result. The ticks are a set of ids kept apart from the rows, so a customer that
 * the search hides stays ticked. "Cancelar" only closes, leaving the caller's ids as they were.
 */
import { Check, UsersRound } from "lucide-react"
import { useMemo, useState } from "react"
import { compareTexts } from "../../../common/catalogue/names.ts"
import { formatCount, formatNumber } from "../../../common/formats/numbers.ts"
import type { CustomerRfmRow } from "../../../common/reports/customer-rfm.ts"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { SearchField } from "../../shell/kit/fields/search-field.tsx"
import {
  Dialog,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../shell/kit/layers/dialog.tsx"
import { VirtualList } from "../../shell/kit/lists/virtual-list.tsx"
import { rfmFinder } from "./rfm-filters.ts"

const ROW_HEIGHT = 52
/**
 * Kept outside the component so that the list gets the same function on every render.
 */
const rowHeight = () => ROW_HEIGHT

interface PickerProps {
  onClose: () => void
  customers: readonly CustomerRfmRow[]
  selectedIds: readonly number[]
  onChange: (ids: number[]) => void
}

export const CustomerPickerDialog = ({ open, ...picker }: PickerProps & { open: boolean }) => (
  <Dialog open={open} onOpenChange={picker.onClose}>
    <DialogContent>
      <CustomerPicker {...picker} />
    </DialogContent>
  </Dialog>
)

/** Nothing is applied before "Aplicar". */
function CustomerPicker({ onClose, customers, selectedIds, onChange }: PickerProps) {
  const [search, setSearch] = useState("")
  // A draft that copies `selectedIds` when the component mounts; later changes to that prop do not
  // reach it. A tick makes a new set instead of changing this one, or React would not see a
  // change: {4, 9} toggled with 9 gives {4}, and toggled with 5 gives {4, 9, 5}.
  const [selection, setSelection] = useState<ReadonlySet<number>>(() => new Set(selectedIds))
  // `toSorted` makes a copy, which leaves the caller's array in its own order. The sort is
  // repeated only when the customers change, not with each letter typed.
  const sorted = useMemo(
    () => customers.toSorted((a, b) => compareTexts(a.customerName, b.customerName)),
    [customers],
  )
  const listed = useMemo(() => rfmFinder(sorted)(search), [sorted, search])

  return (
    <>
      <DialogHeader>
        <DialogTitle icon={UsersRound}>Filtrar clientes</DialogTitle>
      </DialogHeader>
      <SearchField
        className="max-w-none"
        value={search}
        onChange={setSearch}
        placeholder="Buscar cliente por nombre, documento o teléfono…"
      />
      <div className="flex items-center gap-2 text-sm">
        <span role="status" className="quiet mr-auto">
          {formatNumber(selection.size)} de {formatNumber(customers.length)} seleccionados
        </span>
        <Button
          variant="link"
          onClick={() => setSelection(new Set(listed.map(({ customerId }) => customerId)))}
        >
          Seleccionar todos
        </Button>
        ·
        <Button variant="link" onClick={() => setSelection(new Set())}>
          Limpiar
        </Button>
      </div>
      {listed.length === 0 ? (
        <p className="empty">Sin resultados.</p>
      ) : (
        <VirtualList
          aria-label="Clientes"
          aria-multiselectable
          className="customer-picks"
          count={listed.length}
          rowHeight={rowHeight}
          highlightedRow={-1}
          subject={search}
        >
          {(row) => (
            <PickableCustomer
              customer={listed[row]!}
              isPicked={selection.has(listed[row]!.customerId)}
              onToggle={(id) => setSelection(selection.symmetricDifference(new Set([id])))}
            />
          )}
        </VirtualList>
      )}
      <DialogFooter>
        <Button variant="outline" onClick={onClose}>
          Cancelar
        </Button>
        <Button
          onClick={() => {
            onChange([...selection])
            onClose()
          }}
        >
          Aplicar
        </Button>
      </DialogFooter>
    </>
  )
}

/**
 * Holds no state of its own: a click reports the id, and the picker's set decides the tick on the
 * next render.
 */
function PickableCustomer({
  customer: { customerId, customerName, docNumber, phone, purchaseDates },
  isPicked,
  onToggle,
}: {
  customer: CustomerRfmRow
  isPicked: boolean
  onToggle: (id: number) => void
}) {
  // Missing parts are dropped before joining, so a phone alone has no stray separator. With
  // neither, the text is empty and the line is not drawn.
  const contact = [docNumber, phone].filter(Boolean).join(" · ")
  return (
    <button type="button" role="option" aria-selected={isPicked} onClick={() => onToggle(customerId)}>
      <span className="tick">{isPicked && <Check aria-hidden />}</span>
      <span className="min-w-0 flex-1">
        <Cut as="b" className="block font-medium" text={customerName} />
        {contact && <small>{contact}</small>}
      </span>
      <span className="quiet text-sm">{formatCount(purchaseDates, "compra", "compras")}</span>
    </button>
  )
}
