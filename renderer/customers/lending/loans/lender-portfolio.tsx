/*
 * Shows the money lent out: summary figures, a searchable list of loans and the form for a new
 * one. One query feeds both the figures and the list. The figures are computed from all the loans
 * it returns, while the view and the search narrow only the list. Until the data arrives both
 * parts are told that they are loading, so a missing list doesn't pass for an empty one.
 */
import { Plus } from "lucide-react"
import { useMemo, useState } from "react"
import { formatCount, formatNumber, formatSum } from "../../../../common/formats/numbers.ts"
import type { LoanRecord } from "../../../../common/lending/loans.ts"
import { useFormStore } from "../../../shell/forms/form-store.ts"
import { Loaded } from "../../../shell/forms/loaded.tsx"
import { Alert } from "../../../shell/kit/alert.tsx"
import { CountPill } from "../../../shell/kit/badge.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { SearchField } from "../../../shell/kit/fields/search-field.tsx"
import { SegmentedControl } from "../../../shell/kit/fields/segmented-control.tsx"
import { StatStrip } from "../../../shell/kit/figures/summary.tsx"
import { ReportHeader } from "../../../shell/kit/sections/report-header.tsx"
import { type Borrower, LoanForm } from "./loan-form.tsx"
import { useLoans } from "./loan-service.ts"
import { LoansTable } from "./loans-table.tsx"
import { portfolioTotals, visibleLoans } from "./portfolio-figures.ts"

const VIEWS = [
  { value: "active", label: "Vigentes" },
  { value: "all", label: "Todos" },
] as const

export function LenderPortfolio() {
  const loans = useLoans()
  // Shared by the button that opens the form and the form itself. LoanForm is rendered outside
  // Loaded, so it doesn't depend on how the loans query turns out.
  const store = useFormStore<unknown, Borrower>()
  return (
    <div className="grid grid-cols-1 gap-3">
      <ReportHeader
        title="Cartera de préstamos"
        subtitle="El dinero que tienes prestado, a quién y cuánto falta por cobrar"
        actions={
          <Button onClick={() => store.openCreate()}>
            <Plus aria-hidden />
            Nuevo préstamo
          </Button>
        }
      />
      <Loaded query={loans} what="la cartera" tellsStale>
        <PortfolioStrip loans={loans.data} />
        <LoanList loans={loans.data} />
      </Loaded>
      <LoanForm store={store} />
    </div>
  )
}

function PortfolioStrip({ loans }: { loans: LoanRecord[] | undefined }) {
  // A missing list is added up as an empty one, since the hook has to run on every render;
  // isLoading below marks those totals as not yet real.
  const { outstanding, activePrincipal, activeCount, borrowers } = useMemo(
    () => portfolioTotals(loans ?? []),
    [loans],
  )
  return (
    <StatStrip
      ariaLabel="Resumen de la cartera"
      isLoading={!loans}
      items={[
        { label: "Saldo por cobrar", value: formatSum(outstanding), hint: "capital" },
        { label: "Capital prestado", value: formatSum(activePrincipal), hint: "vigente" },
        {
          label: "Préstamos vigentes",
          value: formatNumber(activeCount),
          hint: formatCount(borrowers, "cliente", "clientes"),
        },
      ]}
    />
  )
}

function LoanList({ loans }: { loans: LoanRecord[] | undefined }) {
  const [view, setView] = useState<"active" | "all">("active")
  const [search, setSearch] = useState("")
  // The count beside the heading follows this narrowed list, while the notice and isFiltered look
  // at the full one. With five loans and a search that matches none, the count is 0 and isFiltered
  // is true, which tells the table that loans exist but are hidden; without any loans it is false.
  const visible = useMemo(() => visibleLoans(loans ?? [], view, search), [loans, view, search])
  return (
    <>
      <div className="list-head">
        <h2>Préstamos</h2>
        {loans && <CountPill count={visible.length} singular="préstamo" plural="préstamos" />}
        <SearchField
          className="ml-auto"
          value={search}
          onChange={setSearch}
          placeholder="Buscar cliente o plan"
          ariaLabel="Buscar préstamo por cliente o plan"
        />
        <SegmentedControl ariaLabel="Préstamos a mostrar" options={VIEWS} value={view} onChange={setView} />
      </div>
      {Boolean(loans?.length) && (
        <Alert>Aquí no se registran abonos: lleva aparte la cuenta de lo que te pagan.</Alert>
      )}
      <LoansTable
        loans={visible}
        isLoading={!loans}
        question={[view, search]}
        isFiltered={Boolean(loans?.length)}
      />
    </>
  )
}
