/*
 * Draws the headline figures above the list of credits. The summary that came with the report
 * supplies balance, paid amount, counts and total, while the overdue count and balance are worked
 * out here from the rows and the business day. So the overdue cell speaks of the rows it is
 * handed, and follows whatever filter brought them.
 */
import { useMemo } from "react"
import { formatCount, formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import type { CreditsReportData, CreditsReportRow } from "../../../common/reports/credits-report.ts"
import { useBusinessToday } from "../../shell/business-clock.ts"
import {
  ReportSummaryCell,
  SummaryLead,
  SummaryShares,
  SummarySkeleton,
  SummarySurface,
} from "../../shell/kit/figures/summary.tsx"
import { overdueTotals, recoveredRatio } from "./credit-standing.ts"

export function CreditsReportSummaryCards({
  summary,
  credits,
  isLoading,
}: {
  summary: CreditsReportData["summary"] | undefined
  credits: readonly CreditsReportRow[]
  isLoading: boolean
}) {
  const today = useBusinessToday()
  // Depends on the day as well as the rows: when the business day turns, a credit due yesterday
  // becomes overdue without a new read.
  const overdue = useMemo(() => overdueTotals(credits, today), [credits, today])
  // Must stay below the hooks, which have to run in the same order on each render. Without a
  // summary there is a skeleton during loading and otherwise nothing, so a missing summary is
  // never drawn as zeros.
  if (!summary) return isLoading && <SummarySkeleton />
  const { pending_count: pending, partial_count: partial, total_balance: balance, total_paid: paid } = summary
  // A share from 0 to 1, not a percentage: 0.4 fills two fifths of the bar and is read out as 40.
  const recovered = recoveredRatio(summary)
  return (
    <SummarySurface ariaLabel="Resumen de la cartera">
      <SummaryLead
        label="Saldo por cobrar"
        value={formatCurrency(balance)}
        hint={
          pending + partial > 0
            ? `${formatCount(pending + partial, "crédito", "créditos")} con saldo`
            : "Sin créditos con saldo"
        }
        footer={
          <SummaryShares
            ratio={recovered}
            ariaLabel={`Recaudado: ${formatNumber(recovered * 100, 1)}% del total en crédito`}
            filled={{ label: "Abonado", value: paid }}
            rest={{ label: "Por cobrar", value: balance }}
          />
        }
      />
      <ReportSummaryCell
        label="Créditos"
        value={formatNumber(summary.total_credits_count)}
        hint={`${formatCount(pending, "pendiente", "pendientes")} · ${formatCount(partial, "parcial", "parciales")}`}
      />
      <ReportSummaryCell
        label="Vencido"
        value={formatCurrency(overdue.balance)}
        valueClassName={overdue.count > 0 ? "is-bad" : undefined}
        hint={
          overdue.count > 0
            ? formatCount(overdue.count, "crédito vencido", "créditos vencidos")
            : "Ningún crédito vencido"
        }
      />
      <ReportSummaryCell
        label="Monto total"
        value={formatCurrency(summary.total_amount)}
        hint="Suma de todos los créditos"
      />
      <ReportSummaryCell
        label="Abonado"
        value={formatCurrency(paid)}
        valueClassName={paid > 0 ? "is-good" : undefined}
        hint={formatCount(summary.paid_count, "crédito pagado", "créditos pagados")}
      />
    </SummarySurface>
  )
}
