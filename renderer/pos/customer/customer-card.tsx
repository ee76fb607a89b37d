import { History, X } from "lucide-react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { PosCustomer } from "../../../common/treasury/till-data.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { IconButton } from "../../shell/kit/icon-button.tsx"
import { useCustomerCredits } from "./credits/use-customer-credits.ts"
import { useOpenCustomerCredits, useOpenCustomerHistory } from "./viewed-customer.ts"

export function CustomerCard({ customer, onClear }: { customer: PosCustomer; onClear(): void }) {
  const { data: pending, error } = useCustomerCredits(customer.id)
  const openHistory = useOpenCustomerHistory()
  const openCredits = useOpenCustomerCredits()
  const totalOwed = pending?.totalOwed ?? 0
  // A card without "Debe" says that nothing is owed, which an old read can't know.
  const mayOwe = totalOwed > 0 || error !== null
  const advance = customer.advance_balance
  return (
    <div className="customer-card">
      <Cut as="strong" text={customer.name} />
      <Cut as="small" text={customer.address || customer.phone || ""} />
      <div className="tools">
        <IconButton
          icon={History}
          size="icon"
          label="Historial de compras (F3)"
          onClick={() => openHistory(customer)}
        />
        <IconButton icon={X} size="icon" label="Remover cliente" onClick={onClear} />
      </div>
      {(customer.is_archived || mayOwe || advance > 0) && (
        <div className="owes">
          {customer.is_archived && <Badge>Archivado</Badge>}
          {mayOwe && (
            <button
              type="button"
              className={totalOwed > 0 ? "pill bad" : "pill"}
              title="Ver créditos pendientes"
              onClick={() => openCredits(customer)}
            >
              {totalOwed > 0 ? `Debe ${formatCurrency(totalOwed)}` : "Deuda sin consultar"}
            </button>
          )}
          {advance > 0 && (
            <Badge tone="good" title="Saldo a favor del cliente">
              Anticipo {formatCurrency(advance)}
            </Badge>
          )}
        </div>
      )}
    </div>
  )
}
