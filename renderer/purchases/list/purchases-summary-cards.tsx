/*
 * Lays out the totals of the listed purchases as a row of cards: balance and share paid, count,
 * overdue debt, amount bought and freight owed. The figures arrive already added up, and only the
 * paid ratio is worked out here. Since they cover just the listed rows, two flags from the page
 * decide whether a hint may speak of the whole debt or must say that it concerns this list alone.
 */
import { formatCount, formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import {
  ReportSummaryCell,
  SummaryLead,
  SummaryShares,
  SummarySkeleton,
  SummarySurface,
} from "../../shell/kit/figures/summary.tsx"
import { useIsCloudMode } from "../../shell/profile/app-mode.ts"
import { type PurchaseListSummary, paidRatio } from "./purchase-list.ts"

/**
 * Replaces hints such as "Sin saldo pendiente con proveedores", which would be untrue if filters
 * had hidden purchases that are still owed.
 */
const OF_THESE_ONLY = "Solo de las compras del listado"

export function PurchasesSummaryCards({
  summary,
  isLoading,
  hasAllOwed,
  hasAll,
}: {
  summary: PurchaseListSummary
  /** Whether every purchase is listed whose supplier is still owed something. */
  hasAllOwed: boolean
  /** Whether all purchases are listed. Of those that are paid, the freight may still be owed. */
  hasAll: boolean
  isLoading: boolean
}) {
  // Called before the early return because React needs the same hooks in the same order on each
  // render.
  const hasTerms = useIsCloudMode()
  if (isLoading) return <SummarySkeleton />
  const { total_balance, total_paid, overdue_count, iva_total, carrier_balance } = summary
  // With 1,000 bought and 250 still owed, 750 is paid: the ratio is 0.75 and the label reads it as
  // 75%.
  const ratio = paidRatio(summary)
  return (
    <SummarySurface ariaLabel="Resumen de compras">
      <SummaryLead
        label="Saldo por pagar"
        value={formatCurrency(total_balance)}
        hint={
          !hasAllOwed
            ? OF_THESE_ONLY
            : total_balance > 0
              ? "Deuda pendiente con proveedores"
              : "Sin saldo pendiente con proveedores"
        }
        footer={
          <SummaryShares
            ratio={ratio}
            ariaLabel={`Pagado: ${formatNumber(ratio * 100, 1)}% del total comprado`}
            filled={{ label: "Pagado", value: total_paid }}
            rest={{ label: "Por pagar", value: total_balance }}
          />
        }
      />
      <ReportSummaryCell
        label="Compras"
        value={formatNumber(summary.total_count)}
        hint={[
          formatCount(summary.received_count, "recibida", "recibidas"),
          formatCount(summary.pending_count, "pendiente", "pendientes"),
        ].join(" · ")}
      />
      {hasTerms && (
        <ReportSummaryCell
          label="Vencido"
          value={formatCurrency(summary.overdue_balance)}
          valueClassName={overdue_count > 0 ? "is-bad" : undefined}
          hint={
            overdue_count > 0
              ? formatCount(overdue_count, "compra vencida", "compras vencidas")
              : "Ninguna compra vencida"
          }
        />
      )}
      <ReportSummaryCell
        label="Total comprado"
        value={formatCurrency(summary.total_amount)}
        hint={iva_total > 0 ? `IVA ${formatCurrency(iva_total)}` : "Sin IVA"}
      />
      <ReportSummaryCell
        label="Flete por pagar"
        value={formatCurrency(carrier_balance)}
        valueClassName={carrier_balance > 0 ? "is-due" : undefined}
        hint={
          !hasAll ? OF_THESE_ONLY : carrier_balance > 0 ? "Saldo con transportistas" : "Sin flete pendiente"
        }
      />
    </SummarySurface>
  )
}
