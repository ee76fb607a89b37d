/*
 * Lists the day's tickets beside the sale, with a search, a filter and a limit on top and a count
 * below. `useDailySales` holds the list's state, and this component connects it to the rest of the
 * till: payment, editing, tabs and the ticket viewer. A picked row opens in the viewer, whose
 * actions lead to the payment dialog or the cart, or make the list read again.
 */
import { ListFilter, ListOrdered, type LucideIcon, ReceiptText } from "lucide-react"
import { useCallback, useEffect } from "react"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { SearchField } from "../../shell/kit/fields/search-field.tsx"
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from "../../shell/kit/fields/select.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { VirtualList } from "../../shell/kit/lists/virtual-list.tsx"
import { Skeleton } from "../../shell/kit/skeleton.tsx"
import type { ChargeHandler } from "../../tickets/actions/ticket-actions.tsx"
import { TicketViewer } from "../../tickets/ticket-viewer.tsx"
import { usePaymentStore } from "../checkout/payment-store.ts"
import { usePOSContext } from "../pos-context.tsx"
import { useEditTicket } from "../saving/use-edit-ticket.ts"
import { TICKETS_LIMIT_OPTIONS, TICKETS_VIEW_MODE_OPTIONS } from "./ticket-list.ts"
import { TicketRow, ticketRowHeight } from "./ticket-row.tsx"
import { useDailySales } from "./use-daily-sales.ts"

/**
 * Also used when a filter leaves no rows without any search text. The name of the filter is then
 * added below the hint.
 */
const NO_TICKETS = {
  title: "No hay tickets registrados",
  hint: "Los pedidos y ventas aparecerán aquí",
}
/**
 * Used only if there are tickets and something was typed, because then the search may be what
 * hides them.
 */
const NO_MATCH = {
  title: "Ningún ticket de la lista coincide",
  // A sale shows another number than its order.
  hint: "Se busca por cliente o número de pedido. Los de otros días están en Informes → Ventas",
}

/** Today's orders and sales: to find one, collect it, or open it in the viewer. */
export function DailySales() {
  const { salesSearchInputRef, showTab } = usePOSContext()
  // Its result decides the tab: the cart is shown only once the ticket was loaded, so a failed
  // load leaves the user where they are.
  const { loadTicket } = useEditTicket()
  const list = useDailySales()
  // `rows` is what search and filter leave of the `cachedCount` tickets held. With 3 left of 12
  // the footer reads "3 de 12"; with none hidden it reads just "12".
  const { filteredTickets: rows, cachedCount, limit } = list
  const reason = cachedCount > 0 && list.searchText ? NO_MATCH : NO_TICKETS
  // It is remembered for days, and who misses a sale rings it up again. "Pedidos primero" hides nothing.
  const filter = TICKETS_VIEW_MODE_OPTIONS.find(
    ({ value }) => value === list.viewMode && value.endsWith("_only"),
  )
  // Depends on `rows`, because a row's height follows from its ticket: a new list needs a new
  // function, or heights would be those of the old tickets.
  const rowHeight = useCallback((row: number) => ticketRowHeight(rows[row]!), [rows])
  // Its button had the keyboard, and somebody else has charged the order.
  useEffect(() => {
    // The browser falls back to the body when the focused element is removed. Focus that is
    // anywhere else is left there, so a refreshed list does not interrupt typing.
    if (rows && document.activeElement === document.body) salesSearchInputRef.current?.focus()
  }, [rows, salesSearchInputRef])

  // Called while drawing to make the two handlers: `charge(false)` for collecting a ticket,
  // `charge(true)` for turning a loan into a sale.
  const charge =
    (is_loan_conversion: boolean): ChargeHandler =>
    (ticket) => {
      // Closes through the list's own viewer, not the handler given to `TicketViewer` below, so
      // charging does not switch to the sales tab.
      list.viewer.onClose()
      // The flag comes after the spread and so wins over a field of that name in the ticket.
      usePaymentStore.getState().openPaymentModal({ ...ticket, is_loan_conversion })
    }

  // Focus and blur bubble up to the search element, so field and selects count as one area. Moving
  // between them reports a blur and then a focus, which ends as in use. The message for an empty
  // list is left out after a failed read, since no rows would not mean no tickets.
  return (
    <>
      <search
        className="ticket-tools"
        onFocus={() => list.setInUse(true)}
        onBlur={() => list.setInUse(false)}
      >
        <SearchField
          inputRef={salesSearchInputRef}
          placeholder="Buscar ticket..."
          value={list.searchText}
          onChange={list.setSearchText}
          onKeyDown={list.handleKeyDown}
        />
        <CompactSelect
          icon={ListFilter}
          label="Organizar tickets"
          options={TICKETS_VIEW_MODE_OPTIONS}
          value={list.viewMode}
          onChange={list.setViewMode}
        />
        <CompactSelect
          icon={ListOrdered}
          label="Cantidad de tickets a mostrar"
          options={TICKETS_LIMIT_OPTIONS}
          value={String(limit)}
          onChange={list.setLimit}
        />
      </search>
      <Loaded
        query={list.read}
        text="No se pudo actualizar la lista."
        tellsStale
        failed={(notice) => <div className="m-3">{notice}</div>}
        waiting={<Skeleton className="m-3 h-16" />}
      >
        {() =>
          rows.length > 0 ? (
            <VirtualList
              role="list"
              aria-label="Tickets"
              count={rows.length}
              rowHeight={rowHeight}
              rowKey={(row) => rows[row]!.id}
              highlightedRow={list.highlightedIndex}
              subject={list.subject}
            >
              {(row) => (
                <TicketRow
                  ticket={rows[row]!}
                  isHighlighted={row === list.highlightedIndex}
                  onClick={() => list.handleOpenTicket(row)}
                />
              )}
            </VirtualList>
          ) : (
            !list.read.error && (
              <ReportEmptyState
                icon={ReceiptText}
                className="my-auto"
                title={reason.title}
                hint={
                  <>
                    {reason.hint}
                    {filter && (
                      <strong className="mt-2 block text-balance">
                        Está puesto el filtro «{filter.label}»: elige «Todos».
                      </strong>
                    )}
                  </>
                }
              />
            )
          )
        }
      </Loaded>
      {cachedCount > 0 && (
        <footer className="ticket-count">
          <p>
            {rows.length < cachedCount ? "Tickets filtrados" : "Tickets"}
            <small>{limit === "all" ? "Todos los del día" : `Últimas ${limit} del día`}</small>
          </p>
          {rows.length < cachedCount ? (
            <b className="text-primary">{`${rows.length} de ${cachedCount}`}</b>
          ) : (
            <b>{cachedCount}</b>
          )}
        </footer>
      )}
      <TicketViewer
        {...list.viewer}
        onClose={() => {
          // The viewer is closed first, then the till returns to this list, from which the next
          // ticket can be opened.
          list.viewer.onClose()
          showTab("sales")
        }}
        onCharge={charge(false)}
        onConvertToSale={charge(true)}
        onVoidSuccess={list.refetchTickets}
        onTicketChanged={() => {
          // Viewer and list are both told, since each shows the ticket: one alone would leave the
          // other with old figures.
          list.viewer.onTicketChanged()
          list.refetchTickets()
        }}
        onEditStart={async (id) => (await loadTicket(id)) && showTab("cart")}
      />
    </>
  )
}

/** Shows only its icon while the search field beside it has the focus. */
function CompactSelect({
  icon: Icon,
  label,
  options,
  value,
  onChange,
}: {
  icon: LucideIcon
  label: string
  /**
   * Values serve as React keys too, so they must differ within one list.
   */
  options: { value: string; label: string }[]
  /**
   * Text only, which is why the limit, a number or "all", is converted before it is passed in.
   */
  value: string
  onChange(value: string): void
}) {
  // With only the icon visible, the label still names the control, for screen readers and as a
  // tooltip.
  return (
    <Select value={value} onValueChange={onChange}>
      <SelectTrigger className="compact-select" aria-label={label} title={label}>
        <Icon aria-hidden />
        <SelectValue />
      </SelectTrigger>
      <SelectContent align="end">
        {options.map((option) => (
          <SelectItem key={option.value} value={option.value}>
            {option.label}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  )
}
