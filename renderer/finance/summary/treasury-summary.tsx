import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { useTreasuryMovements } from "../movements/movement-queries.ts"
import { useMovementsRange } from "../movements/movements-range.ts"
import { TreasuryMovementsPanel } from "../movements/treasury-movements-panel.tsx"
import { AccountsBreakdown } from "./accounts-breakdown.tsx"
import { summarize, useTreasuryAccounts } from "./treasury-accounts.ts"
import { TreasuryHero } from "./treasury-hero.tsx"
import { useIncludedKinds } from "./use-included-kinds.ts"

/** Where every peso of the business is, and how it moved. */
export function TreasurySummary() {
  const { data: snapshot, error, isPending, refetch } = useTreasuryAccounts()
  const { excluded, toggle } = useIncludedKinds()
  const period = useMovementsRange()
  const movements = useTreasuryMovements(period.range)
  const figures = snapshot && summarize(snapshot, excluded)
  return (
    <div className="treasury-page">
      <ReportHeader
        title="Resumen"
        subtitle="Resumen de tesorería: todas las cajas del negocio, sus saldos y sus movimientos en un solo lugar."
      />
      {error && (
        <LoadFailure text="No se pudieron cargar las cajas del negocio." error={error} onRetry={refetch} />
      )}
      {isPending && (
        <div role="status" className="empty">
          <Spinner />
          Consolidando las cajas del negocio…
        </div>
      )}
      {figures && (
        <>
          <TreasuryHero figures={figures} onToggle={toggle} />
          <div className="treasury-columns">
            <AccountsBreakdown figures={figures} />
            <TreasuryMovementsPanel query={movements} period={period} />
          </div>
        </>
      )}
    </div>
  )
}
