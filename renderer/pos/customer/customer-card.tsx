import { useQuery } from "@tanstack/react-query"
import { X } from "lucide-react"
import { sum } from "../../../common/amounts.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import type { PosCustomer } from "../../../common/treasury/till-data.ts"
import { customerSalesHistoryQuery } from "../../shell/customers/customer-queries.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"

function useCustomerCredits(customerId: number) {
  const { data } = useQuery({ ...customerSalesHistoryQuery(customerId), staleTime: 60_000 })
  const credits =
    data?.invoices.filter((each) => each.paymentType === "CREDITO" && each.creditBalance > 0) ?? []
  return { totalOwed: sum(credits.map((credit) => credit.creditBalance)).toNumber() }
}

export function CustomerCard({ customer, onClear }: { customer: PosCustomer; onClear(): void }) {
  const { totalOwed } = useCustomerCredits(customer.id)
  const advance = customer.advance_balance
  return (
    <div className="customer-card">
      <strong className="cut" title={customer.name}>
        {customer.name}
      </strong>
      <small className="cut" title={customer.address}>
        {customer.address}
      </small>
      <div className="tools">
        <Button
          variant="ghost"
          size="icon"
          title="Remover cliente"
          aria-label="Remover cliente"
          onClick={onClear}
        >
          <X aria-hidden />
        </Button>
      </div>
      {(totalOwed > 0 || advance > 0) && (
        <div className="owes">
          {totalOwed > 0 && <Badge tone="bad">Debe {formatCurrency(totalOwed)}</Badge>}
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
