/*
 * Draws the strip of figures above the customer table. The analytics query supplies the registered
 * and new customers, while the debts, advances and filtered counts are worked out from the list's
 * rows. A filter therefore swaps the two business-wide figures for one count of the listing.
 * Lender mode drops debts and advances, cloud mode drops debts, and the borrowers' figure needs
 * lending to be present.
 */
import { useMemo } from "react"
import type { CustomerAnalytics } from "../../../common/access/customers.ts"
import { formatCount, formatNumber, formatSum } from "../../../common/formats/numbers.ts"
import { useCustomersAnalytic } from "../../shell/customers/customer-queries.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { StatStrip } from "../../shell/kit/figures/summary.tsx"
import { useIsCloudMode } from "../../shell/profile/app-mode.ts"
import { useIsLenderMode } from "../../shell/profile/profile.ts"
import type { Lending } from "../lending/use-lending.ts"
import { type CustomerList, totalOf } from "./customer-list.ts"

const moneyOf = (label: string, { count, balance }: ReturnType<typeof totalOf>) => ({
  label,
  value: formatSum(balance),
  hint: count > 0 && formatCount(count, "cliente", "clientes"),
})

/** Of the whole business, or of what the search and the filter leave. */
export function CustomersSummary({
  list: { filteredCustomers, isFiltered, isLoading },
  lending,
}: {
  list: CustomerList
  lending: Lending
}) {
  const isLender = useIsLenderMode()
  const isCloud = useIsCloudMode()
  // Both totals walk all the rows, so they are kept until the filtered list itself changes.
  const [debts, advances] = useMemo(
    () => [
      moneyOf("Te deben", totalOf(filteredCustomers, "debt")),
      moneyOf("Anticipos a favor", totalOf(filteredCustomers, "advance_balance")),
    ],
    [filteredCustomers],
  )
  const borrowerIds = lending?.borrowerIds
  // With a filter on, only borrowers among the remaining rows count; otherwise it is the size of
  // the whole set, whichever rows are listed. It stays undefined while there are no ids, which
  // shows a dash instead of a false zero.
  const borrowersCount =
    isFiltered && borrowerIds
      ? filteredCustomers.filter(({ id }) => borrowerIds.has(id)).length
      : borrowerIds?.size
  const borrowers = {
    label: "Con préstamo vigente",
    value: borrowersCount === undefined ? "—" : formatNumber(borrowersCount),
    hint: borrowersCount !== undefined && (borrowersCount === 1 ? "cliente" : "clientes"),
  }
  // One function serves both states: called with nothing it gives the loading strip, and Loaded
  // calls it again with the analytics. The strip also stays in its loading state until the list
  // has loaded.
  const strip = (analytics?: CustomerAnalytics) => (
    <StatStrip
      ariaLabel="Resumen de clientes"
      isLoading={!analytics || isLoading}
      items={[
        ...(isFiltered
          ? [{ label: "Clientes", value: formatNumber(filteredCustomers.length), hint: "del listado" }]
          : [
              {
                label: "Clientes",
                value: formatNumber(analytics?.customers_count ?? 0),
                hint: "registrados",
              },
              {
                label: "Nuevos este mes",
                value: formatNumber(analytics?.new_customers ?? 0),
                valueClassName: analytics && analytics.new_customers > 0 ? "is-good" : undefined,
              },
            ]),
        ...(lending ? [borrowers] : []),
        ...(isLender || isCloud ? [] : [debts]),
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
