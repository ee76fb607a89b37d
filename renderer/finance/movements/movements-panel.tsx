/*
 * Shows the movements of one account with a filter by period and another by concept. The period is
 * owned by the caller and only passed on, while the concept filter is local and works on the rows
 * already loaded. One memo derives the offered concepts, the visible rows and the totals from the
 * same data, so the figures above the list agree with the rows in it.
 */
import type { UseQueryResult } from "@tanstack/react-query"
import { useMemo, useState } from "react"
import type { MovementConcept } from "../../../common/enumerations.ts"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import type { FinancialMovementRecord } from "../../../common/treasury/bank-accounts.ts"
import { StatStrip } from "../../shell/kit/figures/summary.tsx"
import { MovementList, MovementRow, nothingIn } from "./movement-list.tsx"
import { accountDirection, conceptLabel, conceptTotals } from "./movement-views.ts"
import { MovementsConceptFilter } from "./movements-concept-filter.tsx"
import { MovementsDateFilter } from "./movements-date-filter.tsx"
import type { MovementsRangeState } from "./movements-range.ts"

/** The movements of one bank or wallet. The chosen concepts outlast a change of period or account. */
export function MovementsPanel({
  query,
  period,
}: {
  query: UseQueryResult<FinancialMovementRecord[]>
  period: MovementsRangeState
}) {
  const [selected, setSelected] = useState<MovementConcept[]>([])
  const { available, shown, totals } = useMemo(() => {
    // Without data, while loading or after a failed first load, everything below works on an empty
    // list.
    const all = query.data ?? []
    // No concept selected means no filter. With 10 rows, 3 of them of the one selected concept,
    // `shown` has 3; clear the selection and it has 10 again.
    const shown = selected.length ? all.filter(({ concept }) => selected.includes(concept)) : all
    // `available` comes from `all`, not from `shown`; otherwise picking one concept would remove
    // the others from the data behind the filter. The Set keeps each concept once, in order of
    // first appearance.
    return {
      available: [...new Set(all.map(({ concept }) => concept))],
      shown,
      totals: conceptTotals(shown, selected),
    }
  }, [query.data, selected])

  return (
    <section className="panel movements">
      <header>
        <div>
          <h2>Movimientos</h2>
          <p>Mostrando {period.label}</p>
        </div>
        <div className="toolbar">
          <MovementsDateFilter state={period} />
          <MovementsConceptFilter available={available} selected={selected} onChange={setSelected} />
        </div>
      </header>
      {totals.length > 0 && (
        <StatStrip
          ariaLabel="Totales por tipo"
          items={totals.map(({ concept, count, total }) => ({
            label: `${conceptLabel(concept)} · ${formatNumber(count)}`,
            value: (total < 0 ? "-" : "+") + formatCurrency(Math.abs(total)),
            valueClassName: total < 0 ? "is-bad" : "is-good",
          }))}
        />
      )}
      <MovementList
        query={query}
        movements={shown}
        emptyText={
          selected.length
            ? "No hay movimientos de los tipos seleccionados en este periodo"
            : nothingIn(period.label)
        }
      >
        {(movement) => <MovementRow movement={movement} direction={accountDirection(movement)} />}
      </MovementList>
    </section>
  )
}
