/*
 * Draws the strip of figures above the supplier list from two sources: the totals come from the
 * analytics reply, the numbers of suppliers in the hints from the list that the page passes in.
 * The analytics have their own Loaded, so they can fail and be tried again while the list stays.
 */
import { useMemo } from "react"
import { formatCount, formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import type { SupplierAnalytics } from "../../../common/purchasing/suppliers.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { StatStrip } from "../../shell/kit/figures/summary.tsx"
import { balanceTotals, previousMonthCount, type useSupplierList } from "./supplier-list.ts"
import { useSuppliersAnalytic } from "./supplier-service.ts"

const suppliersLabel = (count: number) => formatCount(count, "proveedor", "proveedores")

export function SuppliersSummary({
  list: { suppliers, isLoading },
}: {
  list: ReturnType<typeof useSupplierList>
}) {
  // Counts over all suppliers rather than the filtered ones, so a search does not change the
  // hints.
  const { withDebt, withCredit } = useMemo(() => balanceTotals(suppliers), [suppliers])
  // Serves twice: called with nothing it is the picture shown while waiting, and as the child of
  // Loaded it receives the reply. The zeros by default let the waiting strip be formatted like a
  // filled one.
  const strip = (analytics?: SupplierAnalytics) => {
    const {
      suppliers_count = 0,
      new_suppliers = 0,
      total_debt = 0,
      total_credit_balance = 0,
    } = analytics ?? {}
    // Compared with undefined below, so that a 0 is still told as "0 el mes pasado" and an unknown
    // number gives no hint.
    const lastMonth = previousMonthCount(analytics?.evolution)
    return (
      <StatStrip
        ariaLabel="Resumen de proveedores"
        isLoading={!analytics || isLoading}
        items={[
          { label: "Proveedores", value: formatNumber(suppliers_count), hint: "activos" },
          {
            label: "Nuevos este mes",
            value: formatNumber(new_suppliers),
            valueClassName: new_suppliers > 0 ? "is-good" : undefined,
            hint: lastMonth !== undefined && `${formatNumber(lastMonth)} el mes pasado`,
          },
          {
            label: "Deuda acumulada",
            value: formatCurrency(total_debt),
            valueClassName: total_debt > 0 ? "is-due" : undefined,
            hint: withDebt > 0 ? `con ${suppliersLabel(withDebt)}` : "al día",
          },
          {
            label: "Saldo a favor",
            value: formatCurrency(total_credit_balance),
            valueClassName: total_credit_balance > 0 ? "is-good" : undefined,
            hint: withCredit > 0 && `en ${suppliersLabel(withCredit)}`,
          },
        ]}
      />
    )
  }
  return (
    <Loaded query={useSuppliersAnalytic()} what="el resumen" waiting={strip()}>
      {strip}
    </Loaded>
  )
}
