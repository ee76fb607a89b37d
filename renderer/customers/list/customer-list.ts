/*
 * Keeps the search text, category and view of the customer list and derives the rows to show. The
 * view goes into the query, while search and category narrow the reply in memory. customerFinder
 * takes the customers first and the question second, so typing reuses the finder built for the
 * current data. totalOf needs none of this state and sums one money column of the rows it is
 * given.
 */
import { useMemo, useState } from "react"
import type { CustomerRecord } from "../../../common/access/customers.ts"
import { roundMoney, sum } from "../../../common/amounts.ts"
import { useCustomers } from "../../shell/customers/customer-queries.ts"
import { textFinder } from "../../shell/text-finder.ts"

const NO_CUSTOMERS: CustomerRecord[] = []

const finder = textFinder<CustomerRecord>(({ name, email, doc_number, phone }) => [
  name,
  email,
  doc_number,
  phone,
])

export function customerFinder(customers: readonly CustomerRecord[]) {
  const find = finder(customers)
  // A null category lets every match through; a number drops customers who have no category.
  return (search: string, categoryId: number | null) =>
    find(search).filter(({ category_id }) => categoryId === null || category_id === categoryId)
}

export function totalOf(customers: readonly Partial<CustomerRecord>[], figure: "advance_balance" | "debt") {
  // Only amounts above zero count: 50, 0, -20 and a missing one give count 1 and balance 50.
  const balances = customers.map((customer) => customer[figure] ?? 0).filter((balance) => balance > 0)
  return { count: balances.length, balance: roundMoney(sum(balances)) }
}

export type CustomerList = ReturnType<typeof useCustomerList>

/** From the reply to the rows that the toolbar leaves, in the reply's order. */
export function useCustomerList() {
  const [search, setSearch] = useState("")
  const [categoryFilter, setCategoryFilter] = useState<number | null>(null)
  const [view, setView] = useState<"active" | "all">("active")
  const query = useCustomers(view === "all")
  const find = useMemo(() => customerFinder(query.data ?? NO_CUSTOMERS), [query.data])
  return {
    search,
    setSearch,
    categoryFilter,
    setCategoryFilter,
    view,
    setView,
    filteredCustomers: useMemo(() => find(search, categoryFilter), [find, search, categoryFilter]),
    isFiltered: search.trim() !== "" || categoryFilter !== null,
    isLoading: query.isLoading,
    query,
  }
}
