/*
 * Draws the main figures of a computed schedule: the payment to name first, with an optional note,
 * and the totals. Neither calculates; both expect a schedule that isn't null.
 */
import type { ReactNode } from "react"
import { formatCurrency } from "../../../../common/formats/numbers.ts"
import { InfoRow } from "../../../shell/kit/sections/section-header.tsx"
import { leadFigureOf } from "./plan-words.ts"
import type { PlanSchedule, PlanTerms } from "./schedule.ts"

export function LeadFigure(props: { terms: PlanTerms; schedule: PlanSchedule; note?: ReactNode }) {
  const { label, amount } = leadFigureOf(props.terms, props.schedule)
  return (
    <p className="payment-figure">
      {label} <b>{amount}</b> {props.note}
    </p>
  )
}

/**
 * Returns bare rows, so the caller supplies the surrounding list, as the simulation does with its
 * dl.
 */
export const ScheduleTotals = ({ schedule }: { schedule: PlanSchedule }) => (
  <>
    <InfoRow label="Intereses en total" value={formatCurrency(schedule.totalInterest)} />
    <InfoRow label="Total a pagar" value={formatCurrency(schedule.totalPaid)} />
  </>
)
