/*
 * Draws the head of the treasury summary: the included money, the number of accounts, and a toggle
 * card for each kind. It holds no state of its own. A click on a card passes its kind up through
 * onToggle, and the change comes back down as new figures, in which the total, the hint and the
 * look of the card follow isIncluded.
 */
import { Eye, EyeOff } from "lucide-react"
import type { MoneySourceType } from "../../../common/enumerations.ts"
import { formatCount, formatCurrency } from "../../../common/formats/numbers.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { ProgressBar } from "../../shell/kit/figures/progress-bar.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import type { AccountGroup, TreasuryFigures } from "./treasury-accounts.ts"

/** All the money of the business, and a card for each kind that takes it out of the sum. */
export function TreasuryHero({
  figures: { groups, accountCount, includedTotal, excludedLabels },
  onToggle,
}: {
  figures: TreasuryFigures
  onToggle: (kind: MoneySourceType) => void
}) {
  // With banks and wallets excluded the hint begins "Sin bancos ni billeteras"; with an empty list
  // it names the whole sum instead.
  return (
    <section className="panel treasury-hero">
      <div className="flex justify-between gap-4">
        <dl className="lead-figure">
          <dt>Dinero disponible en el negocio</dt>
          <dd>
            {formatCurrency(includedTotal)}
            <small>
              {excludedLabels.length
                ? `Sin ${excludedLabels.join(" ni ").toLowerCase()} · toca una tarjeta para incluirla de nuevo`
                : "Suma de cajeros, bancos y billeteras · toca una tarjeta para excluirla"}
            </small>
          </dd>
        </dl>
        <dl className="lead-figure text-right">
          <dt>Cuentas</dt>
          <dd>{accountCount}</dd>
        </dl>
      </div>
      <div className="grid grid-cols-3 gap-3">
        {groups.map((group) => (
          <KindCard key={group.kind} group={group} onToggle={() => onToggle(group.kind)} />
        ))}
      </div>
    </section>
  )
}

/**
 * An excluded card loses its tone and gains a badge, but keeps its own total and share, since
 * these do not depend on what is excluded.
 */
function KindCard({ group, onToggle }: { group: AccountGroup; onToggle: () => void }) {
  // The icon is renamed with a capital because JSX takes a lower-case tag for an HTML element.
  const { label, icon: Icon, tone, isIncluded, total, share, accounts } = group
  // Pressed means that the kind counts. The bar gets a fraction, so a share of 25 per cent goes in
  // as 0.25.
  return (
    <button
      type="button"
      className={joinClasses("kind-card", isIncluded && tone)}
      aria-pressed={isIncluded}
      title={`${label} ${isIncluded ? "suma al total · toca para excluir" : "no suma al total · toca para incluir"}`}
      onClick={onToggle}
    >
      <span className="flex items-center gap-2">
        <span className={joinClasses("tile", isIncluded && tone)}>
          <Icon aria-hidden />
        </span>
        <span className="mr-auto font-semibold">{label}</span>
        {isIncluded ? (
          <Eye aria-hidden className="quiet size-4" />
        ) : (
          <Badge>
            <EyeOff aria-hidden />
            No suma
          </Badge>
        )}
      </span>
      <span className="flex flex-wrap items-baseline justify-between gap-x-2">
        <b className="money">{formatCurrency(total)}</b>
        <span className="quiet text-xs">{formatCount(accounts.length, "cta", "ctas")}</span>
      </span>
      <ProgressBar thin value={share / 100} ariaLabel={`Parte del total en ${label.toLowerCase()}`} />
    </button>
  )
}
