/*
 * Shows loans as a paged table with the borrower, the plan and its rate, the amount lent, the
 * payment, the capital still owed and the status. The columns are fixed and derive what they show
 * from the loan record, with the help of the shared formatters and portfolio figures. The caller
 * does the filtering and says whether a filter is on, which decides the wording of an empty table.
 */
import { HandCoins } from "lucide-react"
import { formatCurrency } from "../../../../common/formats/numbers.ts"
import type { LoanRecord } from "../../../../common/lending/loans.ts"
import { ProgressBar } from "../../../shell/kit/figures/progress-bar.tsx"
import { InitialsAvatar } from "../../../shell/kit/initials-avatar.tsx"
import { type DataColumn, DataTable } from "../../../shell/kit/lists/data-table.tsx"
import { ReportEmptyState } from "../../../shell/kit/lists/report-rows.tsx"
import { TwoLines } from "../../../shell/kit/lists/two-lines.tsx"
import { formatRate } from "../plans/plan-words.ts"
import { formatLongDate } from "./loan-dates.ts"
import { paymentLabel, repaidRatio } from "./portfolio-figures.ts"

const LOANS_PAGE_SIZE = 25

/**
 * Looked up by the status of the loan with no fallback, so a new status needs an entry here before
 * a row can carry it; otherwise its cell would fail on reading `dot`.
 */
const LOAN_STATUS_META = {
  active: { label: "Vigente", dot: "bg-primary" },
  paid: { label: "Pagado", dot: "bg-success-fill" },
  cancelled: { label: "Anulado", dot: "bg-muted-foreground" },
}

/**
 * The bar shows what has come back, while the amount above it is what is still owed. With 400 lent
 * and 300 outstanding the ratio is 0.25, and the label reads 25 %.
 */
function Outstanding({ loan }: { loan: LoanRecord }) {
  const repaid = repaidRatio(loan)
  return (
    <>
      <b className="font-semibold">{formatCurrency(loan.outstanding_principal)}</b>
      <ProgressBar
        thin
        tone="good"
        className="repaid"
        value={repaid}
        ariaLabel={`Devuelto el ${Math.round(repaid * 100)} % del capital`}
      />
    </>
  )
}

const COLUMNS: DataColumn<LoanRecord>[] = [
  {
    id: "customer",
    header: "Cliente",
    width: "fill",
    cell: ({ customer_name: name, start_date }) => (
      <div className="flex items-center gap-3">
        <InitialsAvatar name={name} />
        <TwoLines className="font-semibold" main={name} under={`Desde el ${formatLongDate(start_date)}`} />
      </div>
    ),
  },
  {
    id: "plan",
    header: "Plan",
    className: "max-w-48",
    // Both lines come from the loan's own record, so the table needs no list of plans.
    cell: (loan) => (
      <TwoLines main={loan.plan_name} under={formatRate(loan.interest_rate, loan.rate_period)} />
    ),
  },
  { id: "principal", header: "Prestado", align: "right", cell: (loan) => formatCurrency(loan.principal) },
  { id: "payment", header: "Cuota", align: "right", cell: (loan) => <TwoLines {...paymentLabel(loan)} /> },
  {
    id: "outstanding",
    header: "Saldo de capital",
    align: "right",
    cell: (loan) => <Outstanding loan={loan} />,
  },
  {
    id: "status",
    header: "Estado",
    width: "hug",
    cell: ({ status }) => (
      <span className="flex items-center gap-2 text-sm">
        <i className={`size-2 rounded-full ${LOAN_STATUS_META[status].dot}`} />
        {LOAN_STATUS_META[status].label}
      </span>
    ),
  },
]

/**
 * For a list that a filter or a search has emptied: the hint leads back to the other loans, where
 * the text below would wrongly say that nothing was ever lent.
 */
const NO_MATCH = {
  title: "Ningún préstamo con este filtro",
  hint: 'Prueba con "Todos" o cambia la búsqueda.',
}
const NO_LOANS = {
  title: "Aún no has prestado",
  hint: 'Registra tu primer préstamo con "Nuevo préstamo" o desde Clientes.',
}

/**
 * `isFiltered` must be true whenever `loans` has been narrowed down, since the table cannot tell
 * an empty result from an empty portfolio.
 */
export const LoansTable = (props: {
  loans: LoanRecord[]
  isLoading: boolean
  question: unknown
  isFiltered: boolean
}) => (
  <DataTable
    columns={COLUMNS}
    rows={props.loans}
    rowId={({ id }) => id}
    pageSize={LOANS_PAGE_SIZE}
    hasTwoLines
    question={props.question}
    isLoading={props.isLoading}
    empty={<ReportEmptyState icon={HandCoins} {...(props.isFiltered ? NO_MATCH : NO_LOANS)} />}
  />
)
