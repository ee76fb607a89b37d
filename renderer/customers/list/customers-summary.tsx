import { useMemo } from "react"
import type { CustomerAnalytics } from "../../../common/access/customers.ts"
import { formatCount, formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { useCustomersAnalytic } from "../../shell/customers/customer-queries.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { StatStrip } from "../../shell/kit/figures/summary.tsx"
import { useIsLenderMode } from "../../shell/profile/profile.ts"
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
  const isLender = useIsLenderMode()
  const { count, balance } = useMemo(() => advanceTotals(filteredCustomers), [filteredCustomers])
  const advances = {
    label: "Anticipos a favor",
    value: formatCurrency(balance),
    hint: count > 0 && formatCount(count, "cliente", "clientes"),
  }
  const borrowersCount = lending?.borrowerIds?.size
  const borrowers = {
    label: "Con préstamo vigente",
    value: borrowersCount === undefined ? "—" : formatNumber(borrowersCount),
    hint: borrowersCount !== undefined && (borrowersCount === 1 ? "cliente" : "clientes"),
  }
  const strip = (analytics?: CustomerAnalytics) => (
    <StatStrip
      ariaLabel="Resumen de clientes"
      isLoading={!analytics || isLoading}
      items={[
        { label: "Clientes", value: formatNumber(analytics?.customers_count ?? 0), hint: "registrados" },
        {
          label: "Nuevos este mes",
          value: formatNumber(analytics?.new_customers ?? 0),
          valueClassName: analytics && analytics.new_customers > 0 ? "is-good" : undefined,
        },
        ...(lending ? [borrowers] : []),
        ...(isLender ? [] : [advances]),
      ]}
    />
  )
  return (
    <Loaded query={useCustomersAnalytic()} what="el resumen" waiting={strip()}>
      {strip}
    </Loaded>
  )
}
