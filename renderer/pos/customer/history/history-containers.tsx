/*
 * Shows a customer's purchase history inside the till, either as a dialog or as a panel beside the
 * sale. Both containers read the same controller, and each asks for its content only while `mode`
 * names it. The dialog's component draws nothing as soon as the customer or the mode is gone,
 * whereas the panel keeps its own copy of the customer so that it has something to show while it
 * slides shut.
 */
import { memo, useEffect, useLayoutEffect, useRef, useState } from "react"
import { DialogTitle } from "../../../shell/kit/layers/dialog.tsx"
import { focusOnOpen, TillDialog } from "../../../shell/kit/layers/till-dialog.tsx"
import { usePOSContext } from "../../pos-context.tsx"
import type { CustomerHistoryController } from "./history-controller.ts"
import { PurchaseHistoryView } from "./purchase-history-view.tsx"

export function CustomerHistoryModal({ history }: { history: CustomerHistoryController }) {
  const { customer, mode, close } = history
  const search = useRef<HTMLInputElement>(null)
  if (!customer || mode !== "modal") return null
  return (
    <TillDialog
      hideClose
      className="customer-dialog h-[85vh] w-[896px]"
      onClose={close}
      onOpenAutoFocus={focusOnOpen(search)}
      onEscapeKeyDown={(event) => {
        // With text in the field, Escape must not close the dialog: the view's own key handler
        // clears the text instead. Pressed again on the empty field, it closes.
        if (event.target === search.current && search.current?.value) event.preventDefault()
      }}
    >
      <DialogTitle className="sr">Historial de compras de {customer.customerName}</DialogTitle>
      <PurchaseHistoryView
        key={customer.customerId}
        {...customer}
        currentMode="modal"
        searchRef={search}
        onSelectMode={history.handleSelectMode}
        onClose={close}
        onConfigureLine={history.configureLine}
      />
    </TillDialog>
  )
}

const SLIDE_MS = 300

/** Its hundreds of lines are not drawn again whenever the till beside them is. */
const SteadyHistoryView = memo(PurchaseHistoryView)

/** Stands in `.till` before the product search, which it pushes aside. It takes no focus: the sale goes on. */
export function CustomerHistoryPanel({ history }: { history: CustomerHistoryController }) {
  const { focusSearchInput } = usePOSContext()
  const panel = useRef<HTMLElement>(null)
  const wanted = history.mode === "drawer" ? history.customer : null

  // The last customer stays drawn while the panel slides shut.
  const [shown, setShown] = useState(wanted)
  // Set during the render, so another customer replaces the old one before anything is painted.
  // The next pass finds both equal, which ends the loop.
  if (wanted && wanted !== shown) setShown(wanted)
  useEffect(() => {
    if (wanted) return
    const sliding = setTimeout(() => setShown(null), SLIDE_MS)
    // A customer wanted again within the 300 ms cancels the timer, which would otherwise empty the
    // reopened panel.
    return () => clearTimeout(sliding)
  }, [wanted])

  useLayoutEffect(() => {
    // Focus left in the inert panel would be lost, so it goes back to the product search before
    // the next paint.
    if (!wanted && panel.current?.contains(document.activeElement)) focusSearchInput()
  }, [wanted, focusSearchInput])

  if (!shown) return null
  return (
    <aside
      ref={panel}
      className="history-panel"
      style={{ transitionDuration: `${SLIDE_MS}ms` }}
      aria-label={`Historial de compras de ${shown.customerName}`}
      inert={!wanted}
    >
      <SteadyHistoryView
        key={shown.customerId}
        {...shown}
        currentMode="drawer"
        onSelectMode={history.handleSelectMode}
        onClose={history.close}
        onConfigureLine={history.configureLine}
      />
    </aside>
  )
}
