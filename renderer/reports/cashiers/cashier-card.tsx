/*
 * Draws one cashier's figures as a list item, so it has to sit inside a list. The amounts arrive
 * ready in the row, and only the margins are worked out here. The lead figures go through
 * `PatrimonialStat` and the split by kind of payment through `BreakdownRow`. Both turn an amount
 * below zero to "is-bad", but they part ways at 0: the first still shows it, the second leaves the
 * line out.
 */
import {
  ArrowDownRight,
  ArrowUpRight,
  Banknote,
  CreditCard,
  Landmark,
  type LucideIcon,
  PiggyBank,
  Sparkles,
  Trophy,
  Wallet,
} from "lucide-react"
import { percentOf } from "../../../common/amounts.ts"
import { formatCount, formatCurrency, formatMargin } from "../../../common/formats/numbers.ts"
import type { CashierSummaryRow } from "../../../common/reports/cashier-summary.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { InitialsAvatar } from "../../shell/kit/initials-avatar.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"

/** What one cashier sold and earned. Who sold most comes first and stands out. */
export function CashierCard({ cashier, rank }: { cashier: CashierSummaryRow; rank: number }) {
  // The count in `newCredits` only changes a label: 2 gives "Crédito (2)", 0 gives "Crédito".
  // Whether that line appears at all hangs on `creditSales`, so a count beside a credit amount of
  // 0 is not seen.
  const { userName, salesCount, totalSales, profit, surplus, newCredits } = cashier
  // Ranks start at 1 and are given by the caller; nothing is compared here. Rank 1 gets the
  // trophy, the primary badge and the undimmed avatar. The style sheet gets the place counted from
  // 0, so rank 3 sets `--place` to 2.
  const isTop = rank === 1
  return (
    <li className={joinClasses("panel cashier", isTop && "top")} style={{ "--place": rank - 1 }}>
      <div className="flex items-center gap-3">
        <InitialsAvatar name={userName} isDimmed={!isTop} />
        <div className="min-w-0 flex-1">
          <Cut as="h3" className="font-semibold" text={userName} />
          <p className="quiet text-xs">{formatCount(salesCount, "venta emitida", "ventas emitidas")}</p>
        </div>
        <Badge tone={isTop ? "primary" : "neutral"}>
          {isTop && <Trophy aria-hidden />}
          <span className="sr">Ranking número {rank}</span>
          <span aria-hidden>#{rank}</span>
        </Badge>
      </div>
      <dl className="lead-figure">
        <dt>Total Ventas</dt>
        <Cut as="dd" text={formatCurrency(totalSales)} />
      </dl>
      <dl className="figure-row split">
        <PatrimonialStat
          icon={Sparkles}
          label="Ganancia"
          value={profit}
          note={formatMargin(percentOf(profit, totalSales))}
          tone="is-good"
        />
        <PatrimonialStat
          icon={PiggyBank}
          label="Excedente"
          value={surplus}
          note="Reinversión"
          tone="is-info"
        />
      </dl>
      <div>
        <h4>Desglose</h4>
        <ul>
          <BreakdownRow
            icon={Banknote}
            tone="is-good"
            label="Efectivo"
            value={cashier.cashSales}
            profit={cashier.cashProfit}
          />
          <BreakdownRow
            icon={Landmark}
            tone="is-info"
            label="Consignación"
            value={cashier.transferSales}
            profit={cashier.transferProfit}
          />
          <BreakdownRow
            icon={CreditCard}
            tone="is-due"
            label={newCredits.count > 0 ? `Crédito (${newCredits.count})` : "Crédito"}
            value={cashier.creditSales}
            profit={cashier.creditProfit}
          />
          <BreakdownRow
            icon={Wallet}
            tone="is-good"
            label="Abonos en efectivo"
            value={cashier.creditPaymentsCash}
          />
          <BreakdownRow
            icon={Wallet}
            tone="is-info"
            label="Abonos por consignación"
            value={cashier.creditPaymentsTransfer}
          />
        </ul>
      </div>
    </li>
  )
}

/**
 * A 0 keeps its tone here, since only `value < 0` changes it: a profit of -500 is "is-bad", while
 * 0 stays "is-good".
 */
const PatrimonialStat = ({
  icon: Icon,
  label,
  value,
  note,
  tone,
}: {
  icon: LucideIcon
  label: string
  value: number
  /**
   * Stands beside the amount whatever its sign. For the profit it is the margin on total sales:
   * 25,000 earned on 100,000 sold is a quarter.
   */
  note: string
  /** Unless it is below zero. */
  tone: string
}) => (
  <div>
    <dt>
      <Icon aria-hidden className="size-3.5" />
      {label}
    </dt>
    <dd>
      <b className={joinClasses("money", value < 0 ? "is-bad" : tone)}>{formatCurrency(value)}</b>
      {note}
    </dd>
  </div>
)

/** Nothing for 0. Returned goods and refunded payments take a line below zero. */
function BreakdownRow({
  icon: Icon,
  tone,
  label,
  value,
  profit,
}: {
  icon: LucideIcon
  tone: string
  label: string
  value: number
  /**
   * Left out for the credit payments, which then have no second line. The test is against
   * undefined, so a profit of 0 is still written.
   */
  profit?: number
}) {
  // This comes before the margin is worked out, so `percentOf` never gets a 0 to divide by in this
  // row. A line whose value is 0 goes even when it has a profit.
  if (value === 0) return null
  // With 0 gone, two cases are left: 12,000 points up in "is-good", -12,000 points down in
  // "is-bad". The icon at the start keeps the row's own tone in both.
  const Arrow = value < 0 ? ArrowDownRight : ArrowUpRight
  return (
    <li>
      <Icon aria-hidden className={tone} />
      <span className="min-w-0 flex-1">
        {label}
        {profit !== undefined && (
          <small>
            Gan. {formatCurrency(profit)} · {formatMargin(percentOf(profit, value))}
          </small>
        )}
      </span>
      <b className={joinClasses("money", value < 0 && "is-bad")}>{formatCurrency(value)}</b>
      <Arrow aria-hidden className={value < 0 ? "is-bad" : "is-good"} />
    </li>
  )
}
