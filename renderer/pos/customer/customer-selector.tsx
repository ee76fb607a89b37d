import { useQuery } from "@tanstack/react-query"
import { Search, UserPlus, Users } from "lucide-react"
import { type KeyboardEvent, useEffect, useMemo, useRef, useState } from "react"
import { foldText } from "../../../common/catalogue/names.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { PosCustomer } from "../../../common/treasury/till-data.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { KeyHints } from "../../shell/kit/keyboard/key-hints.tsx"
import { DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "../../shell/kit/layers/dialog.tsx"
import { focusOnOpen, TillDialog } from "../../shell/kit/layers/till-dialog.tsx"
import { VirtualList } from "../../shell/kit/lists/virtual-list.tsx"
import { POS_CUSTOMERS_QUERY } from "../../shell/till-data/till-queries.ts"
import { usePOSStore } from "../pos-store.ts"

const rowHeight = () => 52

function filterCustomers(customers: PosCustomer[], text: string) {
  if (!text.trim()) return customers
  const term = foldText(text)
  return customers.filter(({ name, address, id }) => foldText(`${name}\n${address}\n${id}`).includes(term))
}

/** Text and highlight outlast a closing without a choice. */
function useCustomerSelector(onSelectCallback: () => void) {
  const customers = useQuery(POS_CUSTOMERS_QUERY).data
  const [{ searchQuery, highlightedIndex }, setSearch] = useState({ searchQuery: "", highlightedIndex: 0 })
  const filteredCustomers = useMemo(
    () => filterCustomers(customers ?? [], searchQuery),
    [customers, searchQuery],
  )
  const setSearchQuery = (text: string) => setSearch({ searchQuery: text, highlightedIndex: 0 })

  // The till's customer may have been picked from a list that was about to be read again.
  useEffect(() => {
    const { customer, setCustomer } = usePOSStore.getState()
    const current = customer && customers?.find(({ id }) => id === customer.id)
    if (current) setCustomer(current)
  }, [customers])

  const handleSelect = (customer: PosCustomer) => {
    usePOSStore.getState().setCustomer(customer)
    setSearchQuery("")
    onSelectCallback()
  }

  const handleKeyDown = (event: KeyboardEvent) => {
    const count = filteredCustomers.length
    const step = { ArrowDown: 1, ArrowUp: count - 1 }[event.key]
    const highlighted = filteredCustomers[highlightedIndex]
    if (count > 0 && step !== undefined)
      setSearch({ searchQuery, highlightedIndex: (highlightedIndex + step) % count })
    else if (event.key === "Enter" && highlighted) handleSelect(highlighted)
    else return
    event.preventDefault()
  }

  return { searchQuery, setSearchQuery, filteredCustomers, highlightedIndex, handleKeyDown, handleSelect }
}

export function CustomerSelector({
  open,
  onClose,
  onCustomerSelected,
  onOpenQuickCustomer,
}: {
  open: boolean
  onClose(): void
  onCustomerSelected(): void
  onOpenQuickCustomer(): void
}) {
  const { searchQuery, filteredCustomers, highlightedIndex, ...selector } =
    useCustomerSelector(onCustomerSelected)
  const inputRef = useRef<HTMLInputElement>(null)
  if (!open) return null
  return (
    <TillDialog className="w-[560px]" onClose={onClose} onOpenAutoFocus={focusOnOpen(inputRef)}>
      <DialogHeader>
        <DialogTitle>Seleccionar Cliente</DialogTitle>
        <DialogDescription>Busca y selecciona un cliente para la factura</DialogDescription>
      </DialogHeader>
      <label className="input lg">
        <Search aria-hidden />
        <input
          ref={inputRef}
          autoComplete="off"
          aria-label="Buscar cliente"
          placeholder="Buscar por nombre, dirección o ID..."
          value={searchQuery}
          onChange={(event) => selector.setSearchQuery(event.target.value)}
          onKeyDown={selector.handleKeyDown}
        />
      </label>
      <div className="-mx-2 flex h-[338px] flex-col">
        {filteredCustomers.length > 0 ? (
          <VirtualList
            aria-label="Clientes"
            count={filteredCustomers.length}
            rowHeight={rowHeight}
            highlightedRow={highlightedIndex}
            subject={searchQuery}
          >
            {(row) => (
              <CustomerItem
                customer={filteredCustomers[row]!}
                isHighlighted={row === highlightedIndex}
                onClick={selector.handleSelect}
              />
            )}
          </VirtualList>
        ) : (
          <div className="empty my-auto">
            <span className="glyph">
              <Users aria-hidden />
            </span>
            <strong>{searchQuery ? "No se encontraron clientes" : "Sin clientes disponibles"}</strong>
          </div>
        )}
      </div>
      <DialogFooter className="items-center justify-between">
        <KeyHints hints={{ "↑↓": "Navegar", Enter: "Seleccionar", Esc: "Cerrar" }} />
        <Button variant="outline" title="Crear cliente (Ctrl+C)" onClick={onOpenQuickCustomer}>
          <UserPlus aria-hidden />
          Nuevo
        </Button>
      </DialogFooter>
    </TillDialog>
  )
}

function CustomerItem({
  customer,
  isHighlighted,
  onClick,
}: {
  customer: PosCustomer
  isHighlighted: boolean
  onClick(customer: PosCustomer): void
}) {
  return (
    <button
      type="button"
      role="option"
      tabIndex={-1}
      className="customer-item"
      aria-selected={isHighlighted}
      onClick={() => onClick(customer)}
    >
      <span className="min-w-0 flex-1">
        <strong className="cut">{customer.name}</strong>
        <small className="cut">{customer.address}</small>
      </span>
      {customer.advance_balance > 0 && (
        <Badge tone="good">Anticipo {formatCurrency(customer.advance_balance)}</Badge>
      )}
      <small>#{customer.id}</small>
    </button>
  )
}
