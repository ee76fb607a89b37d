import { ChevronDown, ChevronUp } from "lucide-react"
import { useMemo, useState } from "react"
import { formatInBogota } from "../../../../common/formats/date-time.ts"
import { formatCount, formatPesos } from "../../../../common/formats/numbers.ts"
import type {
  FixedExpensePaymentView,
  FixedExpensePeriodView,
} from "../../../../common/treasury/fixed-expenses.ts"
import { Badge } from "../../../shell/kit/badge.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { Cut } from "../../../shell/kit/cut.tsx"
import { LongList } from "../../../shell/kit/lists/long-list.tsx"
import { sourceMeta } from "../../sources/source-kinds.ts"

const ROW_HEIGHT = 56

const STATUS_STYLES = {
  PENDING: { text: "PENDIENTE", tone: "due" },
  PARTIALLY_PAID: { text: "PARCIAL", tone: "due" },
  PAID: { text: "PAGADO", tone: "good" },
} as const

/** A payment's id is made negative, to tell it from a period's in the one list. */
type Row = FixedExpensePeriodView | { id: number; payment: FixedExpensePaymentView }

/** The payments of an unfolded period are rows like any other, so that a list of any length draws only what is in view. */
export function PeriodList({
  periods,
  isSelected,
  onToggle,
}: {
  periods: readonly FixedExpensePeriodView[]
  isSelected: (period: FixedExpensePeriodView) => boolean
  onToggle: (id: number) => void
}) {
  const [unfolded, setUnfolded] = useState(new Set<number>())
  const rows = useMemo(
    () =>
      periods.flatMap((period): Row | Row[] =>
        unfolded.has(period.id)
          ? [period, ...period.payments.map((payment) => ({ id: -payment.id, payment }))]
          : period,
      ),
    [periods, unfolded],
  )
  return (
    <LongList rows={rows} rowHeight={ROW_HEIGHT} ariaLabel="Cortes" className="money-rows">
      {(row) =>
        "payment" in row ? (
          <PaymentItem payment={row.payment} />
        ) : (
          <PeriodRow
            period={row}
            isSelected={isSelected(row)}
            isUnfolded={unfolded.has(row.id)}
            onToggle={() => onToggle(row.id)}
            onFold={() => setUnfolded(unfolded.symmetricDifference(new Set([row.id])))}
          />
        )
      }
    </LongList>
  )
}

function PeriodRow({
  period,
  isSelected,
  isUnfolded,
  onToggle,
  onFold,
}: {
  period: FixedExpensePeriodView
  isSelected: boolean
  isUnfolded: boolean
  onToggle: () => void
  onFold: () => void
}) {
  const { text, tone } = STATUS_STYLES[period.status]
  const count = period.payments?.length ?? 0
  return (
    <>
      <label className="period">
        <input
          type="checkbox"
          className="check"
          checked={isSelected}
          disabled={period.balance <= 0}
          onChange={onToggle}
        />
        <span className="what">
          <b>
            #{period.period_number} · Vence {formatInBogota(period.due_at, "DD MMM YYYY")}
          </b>
          <small>
            {formatPesos(period.amount)} · Pagado {formatPesos(period.paid_amount)}
          </small>
        </span>
      </label>
      {count > 0 && (
        <Button variant="ghost" size="sm" aria-expanded={isUnfolded} onClick={onFold}>
          {formatCount(count, "abono", "abonos")}
          {isUnfolded ? <ChevronUp aria-hidden /> : <ChevronDown aria-hidden />}
        </Button>
      )}
      <b className="money">{formatPesos(period.balance)}</b>
      <Badge tone={tone}>{text}</Badge>
    </>
  )
}

function PaymentItem({ payment }: { payment: FixedExpensePaymentView }) {
  const { label, icon: Icon } = sourceMeta(payment.source_type)
  const details = [payment.created_by, label, payment.source_name].filter(Boolean).join(" · ")
  return (
    <div className="period-payment">
      <Icon aria-hidden />
      <div className="what">
        <span>
          {formatInBogota(payment.created_at, "DD MMM YYYY · h:mm a")}{" "}
          {payment.is_archived && <Badge tone="bad">Anulado</Badge>}
        </span>
        <Cut as="small" text={details} />
      </div>
      <span className={payment.is_archived ? "money voided" : "money"}>{formatPesos(payment.amount)}</span>
    </div>
  )
}
