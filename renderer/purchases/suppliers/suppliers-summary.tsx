import { useMemo } from "react"
import { formatCount, formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { StatStrip } from "../../shell/kit/figures/summary.tsx"
import { balanceTotals, previousMonthCount, type useSupplierList } from "./supplier-list.ts"
import { useSuppliersAnalytic } from "./supplier-service.ts"

const suppliersLabel = (count: number) => formatCount(count, "proveedor", "proveedores")

export function SuppliersSummary({
  list: { suppliers, isLoading },
}: {
  list: ReturnType<typeof useSupplierList>
}) {
  const { data, error, refetch } = useSuppliersAnalytic()
  const { withDebt, withCredit } = useMemo(() => balanceTotals(suppliers), [suppliers])
  if (error && !data) return <LoadFailure what="el resumen" error={error} onRetry={refetch} />

  const { suppliers_count = 0, new_suppliers = 0, total_debt = 0, total_credit_balance = 0 } = data ?? {}
  const lastMonth = previousMonthCount(data?.evolution)
  return (
    <StatStrip
      ariaLabel="Resumen de proveedores"
      isLoading={!data || isLoading}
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
