/*
 * Shows the movements of all accounts in a period, with the money in and out above the list.
 * `treasuryDirection` decides both how a movement counts in the totals and which way its row
 * points, so the two stay in step. `accountRoute` adds the accounts a row runs between. The query
 * and the period both come from the caller.
 */
import type { UseQueryResult } from "@tanstack/react-query"
import { useMemo } from "react"
import type { TreasuryMovement } from "../../../common/treasury/bank-accounts.ts"
import { CountPill } from "../../shell/kit/badge.tsx"
import { StatStrip } from "../../shell/kit/figures/summary.tsx"
import { MovementList, MovementRow, nothingIn, totalText } from "./movement-list.tsx"
import { totalsOf, treasuryDirection } from "./movement-views.ts"
import { MovementsDateFilter } from "./movements-date-filter.tsx"
import type { MovementsRangeState } from "./movements-range.ts"

/** "Caja Mayor ⇄ Bancolombia", "→ Bancolombia" or "Caja Mayor →". */
function accountRoute(movement: TreasuryMovement) {
  const direction = treasuryDirection(movement)
  // False for money coming in, so a source name on such a row is left out. The next line does the
  // same for the destination of money going out.
  const from = direction !== "in" && movement.source_name
  const to = direction !== "out" && movement.destination_name
  if (from && to) return `${from} ⇄ ${to}`
  // One name gives a one-sided arrow: direction "in" with destination "Bancolombia" gives "→
  // Bancolombia". A movement between two accounts with one name missing also ends here, and with
  // no name at all there is no route.
  return from ? `${from} →` : to ? `→ ${to}` : undefined
}

/** The movements of every account of the business. */
export function TreasuryMovementsPanel({
  query,
  period,
}: {
  query: UseQueryResult<TreasuryMovement[]>
  period: MovementsRangeState
}) {
  const movements = query.data
  // The fallback array is made inside the memo. Made outside, it would be a new dependency at each
  // render while there is no data.
  const { income, expense } = useMemo(() => totalsOf(movements ?? [], treasuryDirection), [movements])
  // The totals disappear only when the query failed and left no data; after a failed refetch the
  // old rows still carry theirs. The count waits for data, so it does not show zero while loading.
  return (
    <section className="panel movements">
      <header>
        <div>
          <h2>Movimientos de todas las cajas</h2>
          <p>
            Más reciente primero · Mostrando {period.label} · Sin las ventas, los gastos, los domicilios ni
            los anticipos en efectivo.
          </p>
        </div>
        <MovementsDateFilter state={period} />
      </header>
      {(movements || !query.error) && (
        <div className="movement-totals">
          <StatStrip
            ariaLabel="Totales del periodo"
            isLoading={query.isPending}
            items={[
              { label: "Entró", value: totalText(income), valueClassName: income > 0 ? "is-good" : "quiet" },
              { label: "Salió", value: totalText(expense), valueClassName: expense > 0 ? "is-bad" : "quiet" },
            ]}
          />
          {movements && <CountPill count={movements.length} singular="movimiento" plural="movimientos" />}
        </div>
      )}
      <MovementList query={query} movements={movements ?? []} emptyText={nothingIn(period.label)}>
        {(movement) => (
          <MovementRow
            movement={movement}
            direction={treasuryDirection(movement)}
            route={accountRoute(movement)}
          />
        )}
      </MovementList>
    </section>
  )
}
