/*
 * Puts together the treasury page: the total with its toggles, the accounts, the movements of a
 * period, and the two cash dialogs. The accounts and the movements come from separate queries, and
 * the excluded kinds from a hook of their own. The kinds touch the figures, while the period
 * touches the movements alone.
 */
import { Waiting } from "../../shell/forms/fresh-read.tsx"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { CashClosureModal } from "../cash-register/cash-closure-modal.tsx"
import { GiveCashDialog } from "../cash-register/give-cash.tsx"
import { useTreasuryMovements } from "../movements/movement-queries.ts"
import { useMovementsRange } from "../movements/movements-range.ts"
import { TreasuryMovementsPanel } from "../movements/treasury-movements-panel.tsx"
import { AccountsBreakdown } from "./accounts-breakdown.tsx"
import { summarize, useTreasuryAccounts } from "./treasury-accounts.ts"
import { TreasuryHero } from "./treasury-hero.tsx"
import { useIncludedKinds } from "./use-included-kinds.ts"

/** Where every peso of the business is, and how it moved. */
export function TreasurySummary() {
  const accounts = useTreasuryAccounts()
  const { excluded, toggle } = useIncludedKinds()
  const period = useMovementsRange()
  // Asked for beside the accounts and not below them, so the movements need not wait for the
  // snapshot.
  const movements = useTreasuryMovements(period.range)
  return (
    <div className="treasury-page">
      <ReportHeader
        title="Resumen"
        subtitle="Resumen de tesorería: todas las cajas del negocio, sus saldos y sus movimientos en un solo lugar."
      />
      <Loaded
        query={accounts}
        text="No se pudieron cargar las cajas del negocio."
        tellsStale
        waiting={<Waiting>Consolidando las cajas del negocio…</Waiting>}
      >
        {(snapshot) => {
          // Worked out during render from the loaded snapshot, so a toggle shows at once and the
          // hero and the breakdown share the same figures.
          const figures = summarize(snapshot, excluded)
          return (
            <>
              <TreasuryHero figures={figures} onToggle={toggle} />
              <div className="treasury-columns">
                <AccountsBreakdown figures={figures} />
                <TreasuryMovementsPanel query={movements} period={period} />
              </div>
            </>
          )
        }}
      </Loaded>
      <GiveCashDialog />
      <CashClosureModal />
    </div>
  )
}
