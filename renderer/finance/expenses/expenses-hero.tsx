/*
 * Draws the head of the variable expenses: the buttons to export and to add, and below them the
 * totals of the period. The totals come ready from the server's list and are not added up here.
 */
import { Download, Plus } from "lucide-react"
import { formatNumber, formatSum } from "../../../common/formats/numbers.ts"
import type { ExpenseList } from "../../../common/treasury/expenses.ts"
import { Button } from "../../shell/kit/button.tsx"
import { StatStrip } from "../../shell/kit/figures/summary.tsx"

/**
 * Shown in place of a figure when there is no list, so that a failed read is not taken for a total
 * of zero.
 */
const UNREAD = "Sin datos"

export function ExpensesHero({
  list,
  isLoading,
  periodLabel,
  onExport,
  onNewExpense,
}: {
  /** None until it could be read. */
  list: ExpenseList | undefined
  isLoading: boolean
  periodLabel: string
  onExport: () => void
  onNewExpense: () => void
}) {
  // Export is disabled both without a list and with an empty one, as `!undefined` and `!0` are
  // both true. The couriers' figure appears only when it is not zero: otherwise an empty array is
  // spread and the strip keeps two items.
  return (
    <section className="expenses-hero">
      <header className="tab-head">
        <div>
          <h2>Gastos variables</h2>
          <p>Registra y gestiona los gastos puntuales del negocio</p>
        </div>
        <div className="actions">
          <Button variant="outline" disabled={!list?.expenses.length} onClick={onExport}>
            <Download aria-hidden />
            Exportar
          </Button>
          <Button onClick={onNewExpense}>
            <Plus aria-hidden />
            Nuevo gasto
          </Button>
        </div>
      </header>
      <StatStrip
        ariaLabel="Totales del periodo"
        isLoading={isLoading}
        items={[
          {
            label: "Total en gastos",
            value: list ? formatSum(list.totalAmount) : UNREAD,
            hint: `Resumen · ${periodLabel}`,
          },
          {
            label: "Registros activos",
            value: list ? formatNumber(list.activeCount) : UNREAD,
            hint: "Gastos del periodo",
          },
          ...(list?.paidToCouriers
            ? [
                {
                  label: "Domicilios pagados de caja",
                  value: formatSum(list.paidToCouriers),
                  hint: "Aparte del total",
                },
              ]
            : []),
        ]}
      />
    </section>
  )
}
