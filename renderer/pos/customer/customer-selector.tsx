import { useQuery } from "@tanstack/react-query"
import { UserPlus, Users } from "lucide-react"
import { useEffect } from "react"
import { foldText } from "../../../common/catalogue/names.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { PosCustomer } from "../../../common/treasury/till-data.ts"
import { PickerDialog } from "../../shell/forms/picker-dialog.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { catchUpWithShop } from "../../shell/till-data/shop-news.ts"
import { POS_CUSTOMERS_QUERY } from "../../shell/till-data/till-queries.ts"
import { usePOSStore } from "../pos-store.ts"

const searched = ({ name, address, phone, id }: PosCustomer) => [name, address, phone ?? null, id]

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
  const customers = useQuery(POS_CUSTOMERS_QUERY)
  useEffect(() => {
    if (open) catchUpWithShop("customers")
  }, [open])

  // The till's customer may have been picked from a list that was about to be read again.
  useEffect(() => {
    const { customer, setCustomer } = usePOSStore.getState()
    const current = customer && customers.data?.find(({ id }) => id === customer.id)
    if (current) setCustomer(current)
  }, [customers.data])

  return (
    <PickerDialog
      open={open}
      onClose={onClose}
      icon={Users}
      plural="clientes"
      title="Seleccionar Cliente"
      description="Busca y selecciona un cliente para la factura"
      placeholder="Buscar por nombre, dirección o ID..."
      list={customers}
      searched={searched}
      fold={foldText}
      wraps
      actions={
        <Button variant="outline" title="Crear cliente (Ctrl+C)" onClick={onOpenQuickCustomer}>
          <UserPlus aria-hidden />
          Nuevo
        </Button>
      }
      onPick={(customer) => {
        usePOSStore.getState().setCustomer(customer)
        onCustomerSelected()
      }}
    >
      {({ id, name, address, phone, advance_balance, is_archived }) => (
        <>
          <span className="min-w-0 flex-1">
            <Cut as="strong" text={name} />
            <Cut as="small" text={address || phone || ""} />
          </span>
          {is_archived && <Badge>Archivado</Badge>}
          {advance_balance > 0 && <Badge tone="good">Anticipo {formatCurrency(advance_balance)}</Badge>}
          <small>#{id}</small>
        </>
      )}
    </PickerDialog>
  )
}
