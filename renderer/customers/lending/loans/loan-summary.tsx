/*
 * Sums up a loan while it is being filled in: who borrows, what that person already owes, the
 * leading figure of the plan and the first due date. It keeps no state; the form passes in its
 * current values, and the schedule is worked out from the plan and the amount. Without a plan or a
 * schedule, a prompt takes the place of all the figures, while the borrower stays in the header.
 */
import { UserRound } from "lucide-react"
import { useMemo } from "react"
import { businessToday } from "../../../../common/business-day.ts"
import { formatCurrency } from "../../../../common/formats/numbers.ts"
import { type LoanPlanRecord, requiresInstallments } from "../../../../common/lending/loan-plans.ts"
import { Cut } from "../../../shell/kit/cut.tsx"
import { InfoRow } from "../../../shell/kit/sections/section-header.tsx"
import { formatRate } from "../plans/plan-words.ts"
import { simulatePlan } from "../plans/schedule.ts"
import { LeadFigure, ScheduleTotals } from "../plans/schedule-figures.tsx"
import { firstDueDate, formatLongDate } from "./loan-dates.ts"

interface LoanSummaryProps {
  borrowerName: string | undefined
  /** What the borrower owes before this loan. */
  debt: string | false
  plan: LoanPlanRecord | undefined
  /**
   * 0 while the amount field is empty.
   */
  principal: number
  /**
   * May be empty or half typed. Empty counts as today, so a due date still shows; a year such as
   * 0026 gives no first due date, and null goes to the formatter. A monthly loan from 2025-01-31
   * shows 28 February 2025.
   */
  startDate: string
}

export function LoanSummary({ borrowerName, debt, plan, principal, startDate }: LoanSummaryProps) {
  const schedule = useMemo(() => plan && simulatePlan(plan, principal), [plan, principal])
  return (
    <section className="lending-result" aria-label="Resumen del préstamo">
      <header>
        <span className="tile info">
          <UserRound aria-hidden />
        </span>
        {borrowerName ? (
          <div className="min-w-0">
            <Cut as="h3" text={borrowerName} />
            {debt && <p className="is-due text-sm">{debt}</p>}
          </div>
        ) : (
          <h3 className="quiet font-normal">Sin cliente elegido</h3>
        )}
      </header>
      {plan && schedule ? (
        <>
          <LeadFigure terms={plan} schedule={schedule} />
          <dl>
            <InfoRow label="Capital" value={formatCurrency(principal)} />
            <InfoRow label="Tasa" value={formatRate(plan.interest_rate, plan.rate_period)} />
            {requiresInstallments(plan.plan_type) && <ScheduleTotals schedule={schedule} />}
            <InfoRow
              label="Primer vencimiento"
              value={formatLongDate(firstDueDate(startDate || businessToday(), plan.rate_period))}
            />
          </dl>
        </>
      ) : (
        <p className="awaiting">Elige el plan y el monto para ver la cuota y el primer vencimiento.</p>
      )}
    </section>
  )
}
