/*
 * Lists the business's accounts by kind, each with its balance and its share of the total, and
 * closes with the overall sum. The groups and sums arrive ready in `figures`; only rounding and
 * wording happen here. Kinds left out of the sum are still listed, but dimmed and marked. Rows
 * with an employee also get links to hand cash to that person's drawer or take it out, if the user
 * may do so.
 */
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import type { CashAccountsSnapshot } from "../../../common/treasury/cash-accounts.ts"
import { useRunning } from "../../shell/forms/use-running.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { openClosureOf } from "../cash-register/cash-closure-modal.tsx"
import { useGiveCash, useIsOwnEmployee } from "../cash-register/give-cash.tsx"
import type { AccountGroup, TreasuryFigures } from "./treasury-accounts.ts"

/**
 * The snapshot allows a register without an employee; `NonNullable` removes that case because
 * `DrawerActions` is rendered only when there is one.
 */
type RegisterHolder = NonNullable<CashAccountsSnapshot["cashRegisters"][number]["employee"]>

/** Every account with its balance. */
export function AccountsBreakdown({ figures }: { figures: TreasuryFigures }) {
  const { groups, accountCount, includedTotal, excludedLabels } = figures
  // One excluded kind is enough to change the footer from "Total en el negocio" to "Total
  // disponible" and add the note, since the sum no longer covers everything listed above it.
  const isPartial = excludedLabels.length > 0
  return (
    <section className="panel accounts-breakdown">
      <header>
        <div>
          <h2>Cajas del negocio</h2>
          <p>Cuánto tiene cada caja ahora mismo</p>
        </div>
      </header>
      {groups.map((group) => group.accounts.length > 0 && <Group key={group.kind} group={group} />)}
      {accountCount === 0 ? (
        <p className="empty">Aún no hay cajas. Créalas en Tesorería → Bancos o Billeteras.</p>
      ) : (
        <footer>
          <span>
            {isPartial ? "Total disponible" : "Total en el negocio"}
            {isPartial && <small>Sin los tipos marcados “No suma”</small>}
          </span>
          <b className="money">{formatCurrency(includedTotal)}</b>
        </footer>
      )}
    </section>
  )
}

/** What brings money into an employee's drawer, and out of it. */
function DrawerActions({ employee }: { employee: RegisterHolder }) {
  const { canAccessEmployees } = usePermissions()
  // May come back empty, in which case only the link for taking money out is shown.
  const give = useGiveCash(employee)
  const isOwn = useIsOwnEmployee(employee.id)
  // `isReading` keeps the link marked busy while `run` handles the opening of the closure.
  const [isReading, run] = useRunning()
  // Hidden from users without access to employees, and on the user's own drawer. This return has
  // to stay below the hooks: React needs them called in the same order at each render.
  if (!canAccessEmployees || isOwn) return null
  return (
    <div className="flex gap-4">
      {give && (
        <Button variant="link" className="py-1 text-sm" onClick={give}>
          Entregar dinero
        </Button>
      )}
      <Button
        variant="link"
        className="py-1 text-sm"
        busy={isReading}
        onClick={() => run(() => openClosureOf(employee))}
      >
        Sacar dinero
      </Button>
    </div>
  )
}

function Group({ group: { label, icon: Icon, tone, isIncluded, total, accounts } }: { group: AccountGroup }) {
  // An excluded kind keeps its own total in the heading, but its icons lose their tone. Shares are
  // rounded to whole percents, so 33.6 shows as 34 and a column may not add up to 100. The `|| 0`
  // turns NaN into 0, and also the -0 that rounding -0.3 gives.
  return (
    <div className={joinClasses(!isIncluded && "quiet")}>
      <h3>
        {label} · {accounts.length}
        {!isIncluded && <Badge>No suma</Badge>}
        <span className="money ml-auto">{formatCurrency(total)}</span>
      </h3>
      <ul className="money-rows">
        {accounts.map(({ id, name, meta, balance, share, employee }) => (
          <li key={id}>
            <span className={joinClasses("tile", isIncluded && tone)}>
              <Icon aria-hidden />
            </span>
            <div className="what">
              <Cut as="b" text={name} />
              {meta && <Cut as="small" className="font-mono" text={meta} />}
              {employee && <DrawerActions employee={employee} />}
            </div>
            <div className="figure">
              <b className={joinClasses(balance < 0 && "is-bad")}>{formatCurrency(balance)}</b>
              <small>{formatNumber(Math.round(share) || 0)}% del total</small>
            </div>
          </li>
        ))}
      </ul>
    </div>
  )
}
