/*
 * Shows the sales agent's orders as an inbox: totals on top, filters below, then the list beside
 * the selected order's detail. AgentOrdersReport settles access first and mounts the inbox only
 * once it is granted, so the report hook doesn't run for anyone else. Inside, useAgentOrdersReport
 * owns filters, selection, changes and failures, and the smaller components read from the one
 * report object it returns. Ticket viewing goes through a separate hook, and closing a ticket
 * reads the orders again.
 */
import { Bot, CircleCheckBig, Inbox, SearchX } from "lucide-react"
import { useEffect, useRef } from "react"
import { formatRangeLabel } from "../../../common/formats/date-ranges.ts"
import { formatCount, formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import type { AgentOrdersQuery } from "../../../common/sales/agent-orders.ts"
import { ReportContent } from "../../reports/report-reading.tsx"
import { ReportTicket } from "../../reports/ticket/report-ticket.tsx"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { RefreshButton } from "../../shell/forms/refresh-button.tsx"
import { DateRangeField } from "../../shell/kit/fields/date-range-field.tsx"
import { SearchField } from "../../shell/kit/fields/search-field.tsx"
import { SegmentedControl } from "../../shell/kit/fields/segmented-control.tsx"
import { StatStrip } from "../../shell/kit/figures/summary.tsx"
import { PageArrows } from "../../shell/kit/lists/report-pagination.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { useAppMode } from "../../shell/profile/app-mode.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { useAgentOrdersAccess, useSalesAgentAccess } from "../../shell/sales-agent/agent-access.ts"
import { useOpenedTicket } from "../../tickets/use-opened-ticket.ts"
import { AgentOrderDetail } from "./agent-order-detail.tsx"
import { AgentOrderList, AgentOrderListSkeleton, focusSelectedRow } from "./agent-order-list.tsx"
import { STATUS_OPTIONS } from "./order-labels.ts"
import { refreshAgentOrders, useAgentOrdersReport } from "./use-agent-orders-report.ts"

/**
 * The order of the checks matters. Access wins over everything; then nothing is drawn while the
 * mode or the access answer is still unknown, which keeps the "not available" text from flashing
 * up. A failed access check is shown, with a retry, to admin level alone; others get the plain
 * "not available" state.
 */
export function AgentOrdersReport() {
  const mode = useAppMode()
  const { isLoading, error, readAgain } = useSalesAgentAccess()
  const { isAdminLevel } = usePermissions()
  const hasAccess = useAgentOrdersAccess()
  if (hasAccess) return <AgentOrdersInbox />
  if (!mode || isLoading) return null
  if (error && isAdminLevel)
    return <LoadFailure text="No pudimos cargar los pedidos del agente." error={error} onRetry={readAgain} />
  return (
    <ReportEmptyState
      icon={Bot}
      title="Informe no disponible"
      hint="Los pedidos del agente los ve un administrador del negocio con el asistente de ventas activo."
    />
  )
}

function AgentOrdersInbox() {
  const report = useAgentOrdersReport()
  const { filters, setFilter, rangeApplies, orders, summary, reading } = report
  // The detail is keyed by the selected order's id, so its local state starts afresh with another
  // order. A failure may belong to an order that is no longer the selected one; its text is then
  // led by that order's reference, as in "P-1002: …", so it isn't read as being about the one on
  // screen.
  const { selected, changingId, failure } = report
  const { openTicket, viewer } = useOpenedTicket(
    (reply) => void alertFailure(reply, "No se pudo cargar el ticket"),
  )
  // Counts as 0 until the summary has been read, so the subtitle starts with the general text and
  // the pending tab without a number.
  const waiting = summary?.pending_count ?? 0

  // A change takes its own control away, and often the order: the keyboard goes on at the one that is then selected.
  const isChanging = changingId !== undefined
  // Remembers across renders that a change has run. It is a ref because setting it must not cause
  // another render.
  const hasChanged = useRef(false)
  // Runs when a change starts or ends and when the selection changes. Focus is moved only if it
  // has fallen back to the body, which happens when the focused control is removed; someone
  // already typing in the search field is left alone.
  useEffect(() => {
    if (isChanging) hasChanged.current = true
    else if (hasChanged.current && selected && document.activeElement === document.body) {
      // Lowered only once focus is moved, so the flag outlasts a moment in which no order is
      // selected and the row that comes next still gets the focus.
      hasChanged.current = false
      focusSelectedRow()
    }
  }, [isChanging, selected])

  return (
    <div className="grid grid-cols-1 gap-3">
      <ReportHeader
        title="Pedidos del agente"
        subtitle={`${
          waiting > 0
            ? formatCount(waiting, "pedido por tomar", "pedidos por tomar")
            : "Lo que tu agente de ventas cierra en los chats, listo para facturar"
        } · se actualiza solo`}
        actions={<RefreshButton reads={["agent-orders"]} />}
      />
      <SummaryStrip report={report} />
      <div className="toolbar flex-wrap">
        <SegmentedControl
          ariaLabel="Estado de los pedidos"
          options={STATUS_OPTIONS.map(({ value, label }) => ({
            value,
            label: value === "pending" && waiting > 0 ? `${label} · ${formatNumber(waiting)}` : label,
          }))}
          value={filters.status}
          onChange={(status) => setFilter({ status })}
        />
        {filters.status !== "pending" && (
          <DateRangeField
            from={filters.from}
            to={filters.to}
            highlighted={rangeApplies}
            onChange={(from, to) => setFilter({ from, to })}
            onClear={() => setFilter({ from: "", to: "" })}
          />
        )}
        <SearchField
          className="ml-auto"
          value={filters.search}
          onChange={(search) => setFilter({ search })}
          placeholder="Buscar cliente, teléfono o P-…"
          ariaLabel="Buscar por cliente, teléfono o referencia"
        />
      </div>
      <ReportContent text="No pudimos cargar los pedidos del agente." reading={reading}>
        {!reading.loading && orders.length === 0 ? (
          <NoOrders isFiltered={report.isFiltered} status={filters.status} />
        ) : (
          <div className="agent-inbox">
            <section aria-label="Bandeja">
              {reading.loading ? (
                <AgentOrderListSkeleton />
              ) : (
                <AgentOrderList
                  orders={orders}
                  selectedId={selected?.id}
                  litIds={report.litIds}
                  showStatus={filters.status === "all"}
                  onSelect={report.select}
                  onOpenTicket={openTicket}
                />
              )}
              <Pager report={report} />
            </section>
            <section aria-label="Detalle del pedido" className="beside">
              {selected && (
                <AgentOrderDetail
                  key={selected.id}
                  order={selected}
                  busy={changingId === selected.id}
                  error={
                    failure &&
                    (failure.order.id === selected.id
                      ? failure.text
                      : `${failure.order.reference}: ${failure.text}`)
                  }
                  onChangeStatus={(status, note) => report.changeStatus({ order: selected, status, note })}
                  onTakeToTill={() => report.takeToTill(selected)}
                  onOpenTicket={openTicket}
                />
              )}
            </section>
          </div>
        )}
      </ReportContent>
      <ReportTicket
        {...viewer}
        onClose={() => {
          // This handler comes after the spread of viewer and so replaces its onClose, which
          // therefore has to be called here for the ticket to close. The orders are then read
          // again, since what was done to the ticket can change what its order allows.
          viewer.onClose()
          void refreshAgentOrders()
        }}
      />
    </div>
  )
}

/**
 * Taken from the hook's return value, so the components below follow its shape without a second
 * declaration.
 */
type Report = ReturnType<typeof useAgentOrdersReport>

/**
 * The placeholder is shown only while there is no summary at all; a later read keeps the earlier
 * figures on screen. The range label stands under the dismissed count only when the range applies.
 */
function SummaryStrip({ report: { summary, reading, rangeApplies, filters } }: { report: Report }) {
  // A dash means not known yet. A true 0 is printed as a number.
  const count = (value: number | undefined) => (value === undefined ? "—" : formatNumber(value))
  return (
    <StatStrip
      ariaLabel="Resumen de pedidos del agente"
      isLoading={reading.loading && !summary}
      items={[
        {
          label: "Por tomar",
          value: count(summary?.pending_count),
          hint: summary && formatCurrency(summary.pending_total),
          valueClassName: summary?.pending_count ? "is-due" : undefined,
        },
        {
          label: "Tomados",
          value: count(summary?.taken_count),
          hint: summary && formatCurrency(summary.taken_total),
        },
        {
          label: "Descartados",
          value: count(summary?.dismissed_count),
          hint: rangeApplies && formatRangeLabel(filters),
        },
      ]}
    />
  )
}

/**
 * The filter counts pages from 1 and the arrows from 0, so one is taken off going in and added
 * coming back: on page 1 the arrows get index 0, and moving on reports index 1, which sets page 2.
 */
function Pager({ report: { filters, setFilter, pageCount, totalCount } }: { report: Report }) {
  // Covers 0 pages as well as 1.
  if (pageCount < 2) return null
  const { page } = filters
  return (
    <div className="pager">
      Página {page} de {pageCount} · {formatNumber(totalCount)} pedidos
      <span className="flex gap-2">
        <PageArrows
          pageIndex={page - 1}
          pageCount={pageCount}
          onPageChange={(pageIndex) => setFilter({ page: pageIndex + 1 })}
        />
      </span>
    </div>
  )
}

/**
 * Picks the text for an empty list. Filters are checked first, because with a search or a range
 * set, "all caught up" could be untrue: orders may exist that just don't match.
 */
function NoOrders({ isFiltered, status }: { isFiltered: boolean; status: AgentOrdersQuery["status"] }) {
  if (isFiltered) {
    return (
      <ReportEmptyState
        icon={SearchX}
        title="Ningún pedido coincide"
        hint="Prueba con otra búsqueda o quita el rango de fechas."
      />
    )
  }
  // An empty pending list is good news; under the other statuses it means that no history has
  // built up yet.
  return status === "pending" ? (
    <ReportEmptyState
      icon={CircleCheckBig}
      title="Todo al día"
      hint="No hay pedidos por tomar. Cuando tu agente cierre uno en un chat, aparece aquí al instante, sin recargar."
    />
  ) : (
    <ReportEmptyState
      icon={Inbox}
      title="Aún no hay pedidos aquí"
      hint="Los pedidos que tomes o descartes quedan aquí como historial."
    />
  )
}
