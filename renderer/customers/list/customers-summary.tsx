import { useMemo } from "react"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { useCustomersAnalytic } from "../../shell/customers/customer-queries.ts"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { StatStrip } from "../../shell/kit/figures/summary.tsx"
import { useIsLenderMode } from "../../shell/profile/profile-store.ts"
import type { Lending } from "../lending/use-lending.ts"
import { advanceTotals, type CustomerList } from "./customer-list.ts"

/** The two counts are the whole business's; the advances are those of the listed customers. */
export function CustomersSummary({
  list: { filteredCustomers, isLoading },
  lending,
}: {
  list: CustomerList
  lending: Lending
}) {
  const { data: analytics, error, refetch } = useCustomersAnalytic()
  const isLender = useIsLenderMode()
  const { count, balance } = useMemo(() => advanceTotals(filteredCustomers), [filteredCustomers])
  if (error && !analytics) return <LoadFailure what="el resumen" error={error} onRetry={refetch} />

  const newCustomers = analytics?.new_customers ?? 0
  const advances = {
    label: "Anticipos a favor",
    value: formatCurrency(balance),
    hint: count > 0 && `${formatNumber(count)} ${count === 1 ? "cliente" : "clientes"}`,
  }
  const borrowersCount = lending?.borrowerIds?.size
  const borrowers = {
    label: "Con préstamo vigente",
    value: borrowersCount === undefined ? "—" : formatNumber(borrowersCount),
    hint: borrowersCount !== undefined && (borrowersCount === 1 ? "cliente" : "clientes"),
  }
  return (
    <StatStrip
      ariaLabel="Resumen de clientes"
      isLoading={!analytics || isLoading}
      items={[
        { label: "Clientes", value: formatNumber(analytics?.customers_count ?? 0), hint: "registrados" },
        {
          label: "Nuevos este mes",
          value: formatNumber(newCustomers),
          valueClassName: newCustomers > 0 ? "is-good" : undefined,
        },
        ...(lending ? [borrowers] : []),
        ...(isLender ? [] : [advances]),
      ]}
    />
  )
}
