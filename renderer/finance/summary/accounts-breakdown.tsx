import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import type { AccountGroup, TreasuryFigures } from "./treasury-accounts.ts"

/** Every account with its balance. */
export function AccountsBreakdown({ figures }: { figures: TreasuryFigures }) {
  const { groups, accountCount, includedTotal, excludedLabels } = figures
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
        <p className="empty">No hay cajas registradas todavía. Créalas en Tesorería → Bancos o Billeteras.</p>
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

function Group({ group: { label, icon: Icon, tone, isIncluded, total, accounts } }: { group: AccountGroup }) {
  return (
    <div className={joinClasses(!isIncluded && "quiet")}>
      <h3>
        {label} · {accounts.length}
        {!isIncluded && <Badge>No suma</Badge>}
        <span className="money ml-auto">{formatCurrency(total)}</span>
      </h3>
      <ul className="money-rows">
        {accounts.map(({ id, name, meta, balance, share }) => (
          <li key={id}>
            <span className={joinClasses("tile", isIncluded && tone)}>
              <Icon aria-hidden />
            </span>
            <div className="what">
              <Cut as="b" text={name} />
              {meta && <Cut as="small" className="font-mono" text={meta} />}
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
