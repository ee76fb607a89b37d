import { useMemo, useState } from "react"
import type { SupplierAnalytics, SupplierView } from "../../../common/purchasing/suppliers.ts"
import { textFinder } from "../../shell/text-finder.ts"
import { useSuppliers } from "./supplier-service.ts"

const NO_SUPPLIERS: SupplierView[] = []

export const supplierFinder = textFinder<SupplierView>(({ legal_name, broker, email, doc_number, phone }) => [
  legal_name,
  broker,
  email,
  doc_number,
  phone,
])

/** How many suppliers are owed something, and how many owe the business. */
export const balanceTotals = (suppliers: readonly SupplierView[]) => ({
  withDebt: suppliers.filter(({ accumulated_debt }) => accumulated_debt > 0).length,
  withCredit: suppliers.filter(({ credit_balance }) => credit_balance > 0).length,
})

/** Only the cloud service tells how many were new last month. */
export function previousMonthCount(evolution: SupplierAnalytics["evolution"] | undefined) {
  const count = typeof evolution === "object" ? Number(evolution?.month_previous ?? Number.NaN) : Number.NaN
  return Number.isFinite(count) ? count : undefined
}

/** From the reply to the rows that the search leaves, in the reply's order. */
export function useSupplierList() {
  const [search, setSearch] = useState("")
  const query = useSuppliers()
  const suppliers = query.data ?? NO_SUPPLIERS
  const find = useMemo(() => supplierFinder(suppliers), [suppliers])
  return {
    search,
    setSearch,
    suppliers,
    filtered: useMemo(() => find(search), [find, search]),
    isFiltered: search.trim() !== "",
    isLoading: query.isLoading,
    query,
  }
}
