/*
 * Shows one customer's purchases in a child window: figures, filters, a table of invoices and a
 * chart. The customer id comes from the window's parameters, and the history is read whole and
 * then filtered in memory, so that the figures, the result count and the table all rest on the
 * same filtered list. The filters are held by the window's component; the filter card only hands
 * back complete replacements. The chart receives the customer id alone and therefore does not
 * follow the filters.
 */
import { useQuery } from "@tanstack/react-query"
import { Banknote, Package, ReceiptText, TrendingUp } from "lucide-react"
import { type ChangeEvent, useMemo, useState } from "react"
import type { CustomerTicket } from "../../../common/access/customers.ts"
import { formatCount, formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { ChildWindow } from "../../shell/child-window/child-window.tsx"
import { useWindowParameters } from "../../shell/child-window/window-parameters.ts"
import { customerSalesHistoryQuery, useCustomerById } from "../../shell/customers/customer-queries.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { RefreshButton } from "../../shell/forms/refresh-button.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { DayField } from "../../shell/kit/fields/day-input.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Input } from "../../shell/kit/fields/input.tsx"
import { StatCard } from "../../shell/kit/figures/summary.tsx"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { usePermissions } from "../../shell/profile/permissions.ts"
import {
  applyFilters,
  computeSummary,
  type HistoryFilters,
  INITIAL_FILTERS,
  withDecimals,
} from "./history-filters.ts"
import { HistoryTable } from "./history-table.tsx"
import { SalesChart } from "./sales-chart.tsx"

/** A window of its own with everything that one customer has bought. */
export function CustomerSalesHistory() {
  const customerId = useWindowParameters().id("customerId")
  const customer = useCustomerById(customerId)
  // The 0 merely fills the argument when no customer is named; enabled then keeps the query from
  // starting by itself. An id of 0 would count as no customer too.
  const history = useQuery({ ...customerSalesHistoryQuery(customerId ?? 0), enabled: Boolean(customerId) })
  // Both are read again because the subtitle takes the name from one query and the table its rows
  // from the other. A failed refetch does not reject by default but ends up in its query's error,
  // so one failure does not cut the other short.
  const readAgain = () => Promise.all([history.refetch(), customer.refetch()])

  const [filters, setFilters] = useState(INITIAL_FILTERS)
  // Goes by truthiness, so every filter's resting value has to be falsy. A new field that rests on
  // a word such as "all" would make the list count as filtered for good.
  const isFiltered = Object.values(filters).some(Boolean)
  // The memo depends on history.data and not on the list after the fallback: a new empty array on
  // each render would defeat it. Before the data arrives the result is an empty list.
  const invoices = useMemo(() => applyFilters(history.data?.invoices ?? [], filters), [history.data, filters])

  // Built once because two branches below use it: the loaded one, and the waiting one when no
  // customer is named.
  const table = <HistoryTable invoices={invoices} filters={filters} isFiltered={isFiltered} />
  // The cards wait for data, since an empty list would show zeros as if they were real totals. A
  // disabled query is pending but not loading, which is why isLoading can tell the spinner's case
  // from the bare table's. Loaded is given readAgain in place of the query's own refetch, so a
  // repeat started there renews the customer's name as well.
  return (
    <ChildWindow waiting="Cargando historial...">
      <main className="grid h-full grid-cols-1 content-start gap-4 overflow-y-auto p-6">
        <ReportHeader
          title="Historial de Compras"
          subtitle={
            customer.data ? `Cliente: ${customer.data.name}` : "Análisis detallado de compras por cliente"
          }
          actions={
            <RefreshButton reads={["customer-sales-history", "customer"]} aria-label="Actualizar historial" />
          }
        />
        {history.data && <KPICards invoices={invoices} isFiltered={isFiltered} />}
        <FiltersCard
          filters={filters}
          onChange={setFilters}
          isFiltered={isFiltered}
          resultCount={history.data && invoices.length}
        />
        <Loaded
          query={{ data: history.data, error: history.error, refetch: readAgain }}
          what="el historial"
          tellsStale
          waiting={
            history.isLoading ? (
              <p role="status" className="quiet flex h-48 items-center justify-center gap-2">
                <Spinner />
                Cargando historial...
              </p>
            ) : (
              // No customer was named, so there is nothing to wait for.
              table
            )
          }
        >
          {() => table}
        </Loaded>
        <SalesChart customerId={customerId} />
      </main>
    </ChildWindow>
  )
}

/**
 * Sums up the list it is given, so the figures shrink with the filters; isFiltered changes nothing
 * but the wording under the invoice count.
 */
function KPICards({ invoices, isFiltered }: { invoices: CustomerTicket[]; isFiltered: boolean }) {
  // Decides only whether the profit card is drawn. The summary is computed with its profit either
  // way.
  const { canViewProfit } = usePermissions()
  // This memo works only because the parent memoizes the list too; a fresh array on each render
  // would repeat the sums every time.
  const summary = useMemo(() => computeSummary(invoices), [invoices])
  // The columns fit themselves to the number of cards, so no gap is left where the profit card is
  // not shown.
  return (
    <div className="grid grid-cols-[repeat(auto-fit,minmax(220px,1fr))] gap-4">
      <StatCard
        title="Total Facturas"
        value={formatNumber(summary.salesCount)}
        description={isFiltered ? "Resultados filtrados" : "Todas las compras"}
        icon={<ReceiptText aria-hidden />}
      />
      <StatCard
        title="Ventas Totales"
        value={<span className="is-good">{formatCurrency(summary.totalSales)}</span>}
        description="Monto acumulado"
        icon={<Banknote aria-hidden />}
      />
      {canViewProfit && (
        <StatCard
          title="Ganancia Total"
          value={<span className="text-primary">{formatCurrency(summary.totalProfit)}</span>}
          description={`Margen: ${withDecimals(summary.averageMargin, 1)}%`}
          icon={<TrendingUp aria-hidden />}
        />
      )}
      <StatCard
        title="Productos Vendidos"
        value={<span className="is-due">{formatNumber(summary.totalProductsSold)}</span>}
        description="Total items"
        icon={<Package aria-hidden />}
      />
    </div>
  )
}

/**
 * Keeps no state of its own: each field shows the value in filters, and each edit goes up through
 * onChange and returns as a new prop.
 */
function FiltersCard({
  filters,
  onChange,
  isFiltered,
  resultCount,
}: {
  filters: HistoryFilters
  /**
   * Expects the complete set of filters, not just the changed one, because the parent stores what
   * it gets as it is.
   */
  onChange: (filters: HistoryFilters) => void
  isFiltered: boolean
  /** None while the history is not read. */
  resultCount: number | undefined
}) {
  // Serves the two text inputs, whose change handler receives an event. The day fields are wired
  // by hand below, as they pass the day itself.
  const bind = (name: "productSearch" | "invoiceNumber") => ({
    value: filters[name],
    // The spread comes first, so the edited key wins: typing "sal" under Producto yields the
    // current filters with productSearch set to "sal".
    onChange: ({ target }: ChangeEvent<HTMLInputElement>) => onChange({ ...filters, [name]: target.value }),
  })
  // The count is compared with undefined and not tested for truth, so a search that finds nothing
  // still shows its 0. Clearing hands back INITIAL_FILTERS, which resets the inputs as well, since
  // they take their values from there.
  return (
    <section className="panel">
      <header>
        <div>
          <h2>Filtros de búsqueda</h2>
          <p>Refina los resultados por producto, factura o fecha</p>
        </div>
      </header>
      <div className="flex flex-wrap items-end gap-3 px-4 pt-2 pb-4 *:min-w-40 *:flex-1">
        <Field label="Producto">
          <Input placeholder="Buscar por nombre..." {...bind("productSearch")} />
        </Field>
        <Field label="N° Factura">
          <Input placeholder="Ej: FAC-001" {...bind("invoiceNumber")} />
        </Field>
        <Field label="Fecha inicio">
          <DayField
            value={filters.startDate}
            onDayChange={(startDate) => onChange({ ...filters, startDate })}
          />
        </Field>
        <Field label="Fecha fin">
          <DayField value={filters.endDate} onDayChange={(endDate) => onChange({ ...filters, endDate })} />
        </Field>
        {isFiltered && (
          <div className="flex h-9 items-center gap-2">
            {resultCount !== undefined && (
              <Badge tone="primary">{formatCount(resultCount, "resultado", "resultados")}</Badge>
            )}
            <Button variant="ghost" size="sm" onClick={() => onChange(INITIAL_FILTERS)}>
              Limpiar filtros
            </Button>
          </div>
        )}
      </div>
    </section>
  )
}
