/*
 * Draws a card with one block of day figures per business and a closing block for their sum.
 * Permissions, app mode and profile feed one pure check, whose answer decides both whether the
 * figures are requested and whether the card is drawn. The rows and totals arrive ready from the
 * query, so nothing is added up here; the sum goes through the same block as a business, under a
 * name of its own.
 */
import type { CompanyProfile } from "../../../common/access/profile.ts"
import type { UserType } from "../../../common/enumerations.ts"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import type { AppMode } from "../../../common/machine/app-mode.ts"
import type { BranchDayFigures, BranchDayRow } from "../../../common/reports/branches-summary.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { useAppMode } from "../../shell/profile/app-mode.ts"
import { countActiveBranches } from "../../shell/profile/branches.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { useProfile } from "../../shell/profile/profile.ts"
import { DashboardCard, LoadedCard } from "../cards/dashboard-card.tsx"
import { formatBalance } from "../signed-money.ts"
import { useBranchesSummary } from "./dashboard-service.ts"

/**
 * A plain function without hooks, so the rule can be applied to given values. The four conditions
 * must hold together.
 */
export const shouldShowBranchesSummary = ({
  userType,
  appMode,
  branchesEnabled,
  companies,
}: {
  /**
   * May be undefined, which fails the strict comparison, so an unknown user type hides the card;
   * an undefined app mode does the same.
   */
  userType: UserType | undefined
  appMode: AppMode | undefined
  branchesEnabled: boolean
  companies: readonly CompanyProfile[]
}) => userType === "owner" && appMode === "cloud" && branchesEnabled && countActiveBranches(companies) >= 1

/** The day of each of the owner's businesses; nothing for whoever has only one. */
export function BranchesSummary() {
  // The hooks run while the argument object is built, before the check can stop at its first false
  // condition, so their order stays the same on each render. A missing company list counts as an
  // empty one.
  const isShown = shouldShowBranchesSummary({
    userType: usePermissions().userType,
    appMode: useAppMode(),
    branchesEnabled: useProfile((profile) => profile.userProfile?.branches_enabled === true),
    companies: useProfile((profile) => profile.companyProfile?.companies) ?? [],
  })
  // Has to stand above the early return, since a hook may not be skipped between renders. Passing
  // the flag as `enabled` is what keeps a hidden card from sending the request.
  const summary = useBranchesSummary(isShown)
  if (!isShown) return null
  return (
    <LoadedCard title="Sucursales hoy" what="el día de las sucursales" rows={4} query={summary}>
      {({ rows, totals }) => (
        <DashboardCard title="Sucursales hoy" description="Venta menos gastos de cada negocio">
          <div className="branches">
            {rows.map((row) => (
              <BranchBlock key={row.companyId} row={row} />
            ))}
            <BranchBlock isTotal row={{ ...totals, name: "Total" }} />
          </div>
        </DashboardCard>
      )}
    </LoadedCard>
  )
}

/**
 * Serves a business and the sum alike. A total of exactly 0 takes the good tone; only a negative
 * one turns bad.
 */
function BranchBlock({
  row: { name, isBranch, sales, profit, margin, expenses, total },
  isTotal = false,
}: {
  /**
   * The totals come without `isBranch`, and a row that lacks it gets no badge instead of being
   * taken for the main business.
   */
  row: BranchDayFigures & Pick<BranchDayRow, "name" | "isBranch">
  isTotal?: boolean
}) {
  return (
    <section aria-label={name} className={joinClasses(isTotal && "total")}>
      <header>
        <Cut as="b" text={name} />
        {isBranch !== undefined && !isTotal && (
          <Badge tone={isBranch ? "neutral" : "primary"}>{isBranch ? "Sucursal" : "Principal"}</Badge>
        )}
        <strong className={joinClasses("money", total >= 0 ? "is-good" : "is-bad")}>
          {formatBalance(total)}
        </strong>
      </header>
      <dl className="figure-row">
        <div>
          <dt>Ventas</dt>
          <dd className="money">{formatCurrency(sales)}</dd>
        </div>
        <div>
          <dt>Ganancia</dt>
          <dd className="money is-good">
            {formatCurrency(profit)} <small>{formatNumber(margin, 1)}%</small>
          </dd>
        </div>
        <div>
          <dt>Gastos</dt>
          <dd className="money is-bad">{formatCurrency(expenses)}</dd>
        </div>
      </dl>
    </section>
  )
}
