import { useMemo, useState } from "react"
import type { CustomerRecord } from "../../../common/access/customers.ts"
import { roundMoney, sum } from "../../../common/amounts.ts"
import { useCustomers } from "../../shell/customers/customer-queries.ts"

const NO_CUSTOMERS: CustomerRecord[] = []

/** Prepares the texts once, so that a keystroke only compares. Names and e-mails ignore case; numbers do not. */
export function customerFinder(customers: readonly CustomerRecord[]) {
  const texts = customers.map(({ name, email }) => `${name}\n${email ?? ""}`.toLowerCase())
  return (search: string, categoryId: number | null) => {
    const term = search.toLowerCase()
    return customers.filter(
      ({ category_id, doc_number, phone }, place) =>
        (categoryId === null || category_id === categoryId) &&
        (texts[place]!.includes(term) || doc_number?.includes(search) || phone?.includes(search)),
    )
  }
}

export function totalOf(customers: readonly Partial<CustomerRecord>[], figure: "advance_balance" | "debt") {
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
