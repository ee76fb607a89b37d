/*
 * Brings the variable expenses together: period and search form a filter, the filter drives one
 * query, and its result feeds the totals, the table and the export. The form store links the
 * button in the head with the dialog below.
 */
import { useQuery } from "@tanstack/react-query"
import { useState } from "react"
import { useFormStore } from "../../shell/forms/form-store.ts"
import { UNPAGED } from "../../shell/http/query-client.ts"
import { ExportFieldsModal } from "../../shell/kit/layers/export-fields-modal.tsx"
import { useDebouncedValue } from "../../shell/use-debounced-value.ts"
import { getExpenses } from "../expense-service.ts"
import { useMovementsRange } from "../movements/movements-range.ts"
import { ExpenseForm } from "./expense-form.tsx"
import { useExportExpenses } from "./expenses-export.ts"
import { ExpensesHero } from "./expenses-hero.tsx"
import { ExpensesTable } from "./expenses-table.tsx"

export function VariableExpenses() {
  const period = useMovementsRange()
  const [typedSearch, setSearch] = useState("")
  // Trimmed before the delay, so a space at the end does not cause another request.
  const search = useDebouncedValue(typedSearch.trim())
  // Serves as query key and as parameters, so a result is cached under exactly the filter it was
  // asked with.
  const filter = { search, date_from: period.days.from, date_to: period.days.to }
  const query = useQuery({ ...UNPAGED, queryKey: ["expenses", filter], queryFn: () => getExpenses(filter) })
  const list = query.data
  // Gets the delayed search, as the query does, not the text still being typed.
  const exporting = useExportExpenses(list?.expenses ?? [], period.days, search)
  const form = useFormStore()
  return (
    <div className="treasury-page">
      <ExpensesHero
        list={list}
        isLoading={query.isPending}
        periodLabel={period.label}
        onExport={exporting.open}
        onNewExpense={() => form.openCreate()}
      />
      <ExpensesTable query={query} period={period} search={typedSearch} onSearchChange={setSearch} />
      <ExpenseForm store={form} />
      <ExportFieldsModal {...exporting.modal} description="según los filtros actuales" />
    </div>
  )
}
