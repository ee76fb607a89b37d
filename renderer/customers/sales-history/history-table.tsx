/*
 * Shows a customer's tickets as a table, with payment state, amounts, margin and products. The
 * caller passes tickets that are already filtered; the filters come along as the table's question,
 * and isFiltered only picks the words and icon for an empty result. Who may not see profit gets a
 * second set of columns without profit and margin.
 */
import { SearchX, ShoppingBag } from "lucide-react"
import type { CustomerTicket } from "../../../common/access/customers.ts"
import { formatInMachineZone } from "../../../common/formats/date-time.ts"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { Badge } from "../../shell/kit/badge.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { type DataColumn, DataTable } from "../../shell/kit/lists/data-table.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { type HistoryFilters, profitColor, withDecimals } from "./history-filters.ts"

/**
 * Ready-made badges, looked up by the status that the column below works out.
 */
const STATUSES = {
  PENDING: (
    <Badge caps tone="bad">
      PENDIENTE
    </Badge>
  ),
  PARTIAL: (
    <Badge caps tone="due">
      PARCIAL
    </Badge>
  ),
  PAID: (
    <Badge caps tone="good">
      PAGADO
    </Badge>
  ),
}

const isCredit = ({ paymentType }: CustomerTicket) => paymentType === "CREDITO"
/**
 * The limits belong to the lower band: 30 is still "is-due" and 15 already "is-bad".
 */
const marginColor = (margin: number) => (margin > 30 ? "is-good" : margin > 15 ? "is-due" : "is-bad")

const COLUMNS: DataColumn<CustomerTicket>[] = [
  { id: "number", header: "N° Factura", width: "hug", cell: ({ invoiceNumber }) => invoiceNumber },
  {
    id: "paymentType",
    header: "Tipo Pago",
    width: "hug",
    cell: (ticket) =>
      isCredit(ticket) ? <Badge tone="due">Crédito</Badge> : <Badge tone="good">Contado</Badge>,
  },
  {
    id: "status",
    header: "Estado",
    width: "hug",
    // A credit ticket shows its own creditStatus when it has one, so a partly paid one reads
    // PARCIAL. Cash tickets, and credit ones without a status, fall back on isPaid, which knows
    // only paid and pending.
    cell: (ticket) =>
      STATUSES[(isCredit(ticket) && ticket.creditStatus) || (ticket.isPaid ? "PAID" : "PENDING")],
  },
  {
    id: "total",
    header: "Total",
    align: "right",
    cell: ({ total }) => <b className="font-semibold">{formatCurrency(total)}</b>,
  },
  {
    id: "balance",
    header: "Saldo Crédito",
    align: "right",
    // Cash tickets get a dash, since a balance of zero would look like a credit that was paid off.
    cell: (ticket) =>
      isCredit(ticket) ? <span className="is-bad">{formatCurrency(ticket.creditBalance)}</span> : "—",
  },
  {
    id: "profit",
    header: "Ganancia",
    align: "right",
    cell: ({ profit }) => <span className={profitColor(profit)}>{formatCurrency(profit)}</span>,
  },
  {
    id: "margin",
    header: "Margen",
    align: "right",
    cell: ({ margin }) => <span className={marginColor(margin)}>{withDecimals(margin, 2)}%</span>,
  },
  {
    id: "author",
    header: "Facturado por",
    width: "hug",
    // An empty name gets the dash as well as a missing one.
    cell: ({ createdBy }) => <Cut as="div" className="max-w-32" text={createdBy || "—"} />,
  },
  {
    id: "day",
    header: "Fecha",
    width: "hug",
    cell: ({ createdAt }) => formatInMachineZone(createdAt, "DD/MM/YYYY"),
  },
  {
    id: "products",
    header: "Productos",
    width: "fill",
    className: "min-w-44",
    // The arrow function is needed: renderProductNames is a constant declared further down, and
    // naming it directly here would throw while the module loads. By the time a cell is drawn it
    // exists.
    cell: ({ productNames }) => renderProductNames(productNames),
  },
]
/**
 * Filtered once, when the module loads, so the table gets the same array on every render.
 */
const WITHOUT_PROFIT = COLUMNS.filter(({ id }) => id !== "profit" && id !== "margin")

/**
 * Shows two names and counts the rest: five products give the first two and "+3 más", with all
 * five in the title. The count stands outside Cut, so shortening the names does not take it away,
 * and whitespace-pre keeps the space before the plus.
 */
const renderProductNames = (names: string[]) => (
  <div className="flex" title={names.join(", ")}>
    <Cut text={names.slice(0, 2).join(", ") || "—"} />
    {names.length > 2 && (
      <b className="whitespace-pre font-semibold text-primary"> +{names.length - 2} más</b>
    )}
  </div>
)

export const HistoryTable = ({
  invoices,
  filters,
  isFiltered,
}: {
  invoices: CustomerTicket[]
  filters: HistoryFilters
  isFiltered: boolean
}) => (
  <DataTable
    columns={usePermissions().canViewProfit ? COLUMNS : WITHOUT_PROFIT}
    rows={invoices}
    rowId={({ id }) => id}
    question={filters}
    empty={
      <ReportEmptyState
        icon={isFiltered ? SearchX : ShoppingBag}
        title="No se encontraron compras"
        hint={
          isFiltered
            ? "Prueba ajustando los filtros de búsqueda para encontrar lo que buscas"
            : "Este cliente aún no tiene compras registradas en el sistema"
        }
      />
    }
  />
)
