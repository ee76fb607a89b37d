/*
 * Shows a total, with profit and margin below it when the caller passes them and the user's
 * permissions allow. Each figure has its own permission, and the block is left out when neither is
 * granted. It computes nothing: the sums come from the caller.
 */
import type { ReactNode } from "react"
import { Decimal } from "../../../common/amounts.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"

/**
 * Zero counts as good; only a loss is marked bad.
 */
const toneOf = (figure: number) => (figure >= 0 ? "is-good" : "is-bad")

/** The ink panel with the amount in hand and, for those who may see it, what it earns. */
export function TotalDisplay({
  total,
  gains,
  labelEnd,
  children,
}: {
  total: number
  gains: { profit: number; margin: number } | undefined
  labelEnd?: string
  /** Stands above the total. */
  children?: ReactNode
}) {
  const { canViewProductProfit, canViewProductMargin } = usePermissions()
  const amount = formatCurrency(total)
  return (
    <div className="till-sum display dark">
      {children}
      <div role="status" className="total">
        <span>Total{labelEnd}</span>
        <b className={amount.length > 13 ? "money long" : "money"}>{amount}</b>
      </div>
      {gains && (canViewProductProfit || canViewProductMargin) && (
        <div className="gains">
          {canViewProductProfit && (
            <span className="gain">
              Ganancia{labelEnd}{" "}
              <b className={`money ${toneOf(gains.profit)}`}>{formatCurrency(gains.profit)}</b>
            </span>
          )}
          {canViewProductMargin && (
            <span className="gain">
              Margen{labelEnd} <b className={toneOf(gains.margin)}>{new Decimal(gains.margin).toFixed(2)}%</b>
            </span>
          )}
        </div>
      )}
    </div>
  )
}
