import { useEffect, useRef } from "react"
import { bridge } from "../shell/bridge.ts"
import { useWindowKeys } from "../shell/kit/keyboard/use-window-keys.ts"
import { toast } from "../shell/kit/layers/alerts.tsx"
import { isDialogOpen } from "../shell/kit/layers/till-dialog.tsx"
import { whenFree } from "../shell/kit/layers/when-free.ts"
import { usePermissions } from "../shell/profile/permissions.ts"
import type { CartItem } from "./cart/cart-item.ts"
import { NEW_CUSTOMER_KEY } from "./customer/customer-selector.tsx"
import { useOpenCustomerHistory } from "./customer/viewed-customer.ts"
import { usePOSContext } from "./pos-context.tsx"
import { usePOSStore } from "./pos-store.ts"
import { usePostActionStore } from "./post-action/post-action-store.ts"
import { handlePrintLastInvoice } from "./post-action/print-action.ts"
import { useSaveSale } from "./saving/use-save-sale.ts"
import { isCashierBusy, whenSaved } from "./when-saved.ts"

/** The keys of the whole till, and the actions behind them that its footer also offers. */
export function usePOSHotkeys({
  showConfigurator,
  onOpenExpenseForm,
  onOpenQuickCustomer,
}: {
  showConfigurator: boolean
  onOpenExpenseForm(): void
  onOpenQuickCustomer(): void
}) {
  const { activeTab, showTab, searchInputRef, focusSearchInput } = usePOSContext()
  const { canChargeOrders } = usePermissions()
  const { handleSaveSale, handleClearCart } = useSaveSale()
  const openHistory = useOpenCustomerHistory()

  const savedCart = useRef<readonly CartItem[]>(undefined)
  const saveOnce = () => {
    const { cart, isProcessing } = usePOSStore.getState()
    const isConfirmed = usePostActionStore.getState().isOpen && cart.length === 0 && !showConfigurator
    // A second press needs no warning: the sale is on its way, or saved.
    if (isProcessing ? cart === savedCart.current : isConfirmed) return
    whenSaved(() => {
      handleSaveSale()
      savedCart.current = usePOSStore.getState().cart
    })
  }

  const isOccupied = () => showConfigurator || isDialogOpen()
  useWindowKeys({
    F1: () => whenFree(focusSearchInput, isOccupied),
    F2: () => whenFree(() => showTab(activeTab === "cart" ? "sales" : "cart"), isOccupied),
    F3: () =>
      whenFree(() => {
        const { customer } = usePOSStore.getState()
        if (customer) openHistory(customer)
        else toast.fire({ icon: "info", title: "Elige primero un cliente para ver su historial." })
      }),
    F4: () => whenFree(saveOnce, isCashierBusy),
    F8: () => {
      const isEmpty = usePOSStore.getState().cart.length === 0
      // The lines on show take the key themselves.
      if (activeTab === "cart" && !isEmpty && !showConfigurator) return
      const title = isEmpty ? "El carrito está vacío." : "Vuelve primero al carrito con F2."
      whenFree(() => toast.fire({ icon: "info", title }), isOccupied)
    },
    F12: () => whenSaved(handlePrintLastInvoice),
    // Everywhere else, in every dialog too, Escape closes or leaves something. A line that was taken out with the mouse
    // leaves the keyboard to nobody.
    Escape: ({ target }) => {
      const isFree = target === searchInputRef.current || (target === document.body && !isDialogOpen())
      return isFree && !showConfigurator && whenSaved(handleClearCart)
    },
    "Ctrl+C": () => {
      const button = document.querySelector<HTMLElement>(`[aria-keyshortcuts="${NEW_CUSTOMER_KEY}"]`)
      if (button) button.click()
      else whenFree(() => onOpenQuickCustomer())
    },
    "Ctrl+G": () => !canChargeOrders || onOpenExpenseForm(),
    "Ctrl+N": () => bridge().pos.openWindow(),
  })
  // In a till window the shell keeps F12 from the page, and tells it so.
  useEffect(() => bridge().pos.onPrintLast(() => whenSaved(handlePrintLastInvoice)), [])

  return { handleSaveSale, handleClearCart, handlePrintLastInvoice }
}
