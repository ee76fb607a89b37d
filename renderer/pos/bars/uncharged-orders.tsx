/*
 * Prepares a remark on orders that are still unpaid. The reader is a plain async function that
 * answers with an element, not a component: a warning if the read fails, the list if there are
 * orders, and false if there are none. The hooks run later, when the list is rendered, so it needs
 * the POS context and a dialog around it.
 */
import { sum } from "../../../common/amounts.ts"
import { formatCount, formatCurrency } from "../../../common/formats/numbers.ts"
import type { TicketListRow } from "../../../common/sales/ticket-list.ts"
import { FINAL_CONSUMER } from "../../../common/sales/ticket-view.ts"
import { Alert, AlertTitle } from "../../shell/kit/alert.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { DialogClose } from "../../shell/kit/layers/dialog.tsx"
import { formatTableLabel } from "../../tickets/ticket-labels.ts"
import { applyTicketsViewMode, readTicketList } from "../daily-sales/ticket-list.ts"
import { useTicketsViewMode } from "../daily-sales/use-daily-sales.ts"
import { usePOSContext } from "../pos-context.tsx"

const NAMED = 3

/** Whose it is: a table, a customer, or else the order's number. */
const nameOf = (order: TicketListRow) =>
  formatTableLabel(order) ||
  (order.customerName && order.customerName !== FINAL_CONSUMER ? order.customerName : order.ticketNumber)

/** For whoever closes the register: money that is still to come in. */
export async function readUnchargedOrders() {
  let orders: TicketListRow[]
  try {
    // Awaited inside the try, so a rejected read ends in the catch and not with the caller.
    orders = applyTicketsViewMode(await readTicketList("all", "orders_only"), "orders_only")
  } catch {
    // The register can be closed all the same.
    return <Alert variant="warning">No se pudo ver si quedan pedidos sin cobrar: revísalo en Tickets.</Alert>
  }
  return orders.length > 0 && <UnchargedOrders orders={orders} />
}

function UnchargedOrders({ orders }: { orders: TicketListRow[] }) {
  // Comes from the POS context, so the button can switch the till's tab from inside the dialog.
  const { showTab } = usePOSContext()
  const [, setViewMode] = useTicketsViewMode()
  // Adds up every order, also those that are not named.
  const total = formatCurrency(sum(orders.map((order) => order.total)).toNumber())
  const names = orders.slice(0, NAMED).map(nameOf).join(", ")
  // Five orders name three and add "y 2 más". With three or fewer this is 0 or negative, and
  // nothing is added.
  const more = orders.length - NAMED
  return (
    <Alert variant="warning">
      <div className="flex items-center gap-3">
        <p className="min-w-0 flex-1">
          <AlertTitle>
            {formatCount(orders.length, "pedido", "pedidos")} sin cobrar: {total}
          </AlertTitle>
          {names}
          {more > 0 && ` y ${more} más`}
        </p>
        <DialogClose asChild>
          <Button
            variant="outline"
            size="sm"
            onClick={() => {
              // Among a day's sales they might be out of the list.
              setViewMode("orders_first")
              // DialogClose wraps the button, so the same click also closes the dialog.
              showTab("sales")
            }}
          >
            Ver en Tickets
          </Button>
        </DialogClose>
      </div>
    </Alert>
  )
}
