import { useNavigate } from "react-router"
import { normalizeName } from "../../../common/catalogue/names.ts"
import type { ListedFixedExpense } from "../../../common/treasury/fixed-expenses.ts"
import { EXPENSES_TAB_FIXED } from "../../shell/expenses-tabs.ts"
import { Alert, AlertTitle } from "../../shell/kit/alert.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { useSeenFirst } from "../../shell/kit/layers/stray-clicks.ts"
import { useFixedExpenses } from "./fixed-expense-service.ts"

/** Any expense may be called so. */
const PAYMENT_OF = /^(pago|recibo|factura|cuota|gasto)s? (del? )?(la |el )?/

/** "Arriendo diciembre" is the expense "Pago de arriendo local": what comes first in its name says what it is. */
const isNamedIn = (description: string, { name }: ListedFixedExpense) => {
  const [what = ""] = normalizeName(name).replace(PAYMENT_OF, "").split(/\s+/)
  return what.length > 3 && normalizeName(description).split(/\W+/).includes(what)
}

/** Entered as any expense, the rent would still be owed, and come off the profit as well. */
export function FixedExpenseHint({ description, onLeave }: { description: string; onLeave: () => void }) {
  const { data = [] } = useFixedExpenses()
  const expense = data.find((each) => isNamedIn(description, each))
  const seenFirst = useSeenFirst(expense !== undefined)
  const navigate = useNavigate()
  return (
    expense && (
      <Alert variant="warning" {...seenFirst}>
        <AlertTitle>«{expense.name}» es un gasto fijo</AlertTitle>
        <p>Págalo en «Fijos»: aquí quedaría dos veces.</p>
        <Button
          size="sm"
          className="mt-2"
          onClick={() => {
            onLeave()
            navigate(`/dashboard/expenses?tab=${EXPENSES_TAB_FIXED}&highlight=${expense.id}`)
          }}
        >
          Ir a «Fijos»
        </Button>
      </Alert>
    )
  )
}
