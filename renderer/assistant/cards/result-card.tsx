/*
 * Draws the compact card of a finished action, with its amount and an optional button at the end.
 * It holds no state: the caller keeps track of a failed attempt and passes the text.
 */
import { CircleCheck } from "lucide-react"
import type { ReactNode } from "react"
import { formatCurrency } from "../../../common/formats/numbers.ts"

/** What the assistant has done. With a `failure`, that stands in the place of the subtitle. */
export const ResultCard = ({
  ariaLabel,
  title,
  subtitle,
  failure,
  amount,
  action,
}: {
  ariaLabel: string
  title: ReactNode
  subtitle: string
  /**
   * Accepts `false` so that callers can write `hasFailed && "…"`.
   */
  failure?: string | false
  amount: number
  action?: ReactNode
}) => (
  <article className="action-result" aria-label={ariaLabel}>
    <CircleCheck aria-hidden />
    <div className="min-w-0 flex-1">
      <strong>{title}</strong>
      {failure ? (
        <p className="is-bad" role="alert">
          {failure}
        </p>
      ) : (
        <p>{subtitle}</p>
      )}
    </div>
    <div className="end">
      <b className="money">{formatCurrency(amount)}</b>
      {action}
    </div>
  </article>
)
