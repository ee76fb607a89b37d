import { bridge } from "../../../shell/bridge.ts"
import { detachableView } from "../../../shell/child-window/detachable-view.ts"
import { useCustomerCreditsStore, type ViewedCustomer } from "../viewed-customer.ts"

export const customerCreditsView = detachableView<ViewedCustomer>({
  preference: "customer_credits_view",
  modes: ["modal"],
  openWindow: (customer) => bridge().customerCredits.openWindow(customer),
  switchToInApp: (customer) => bridge().customerCredits.switchToInApp(customer),
  onOpenInApp: (listener) => bridge().customerCredits.onOpenInApp(listener),
})

export type CustomerCreditsController = ReturnType<typeof useCustomerCreditsController>

/** One for each till. There is a `mode` while the dialog is open. */
export function useCustomerCreditsController() {
  const { customer, open, close } = useCustomerCreditsStore()
  const { mode, selectMode } = customerCreditsView.useInApp(customer, close)
  customerCreditsView.useReturn(({ customerId, customerName }) =>
    open({ id: customerId, name: customerName }),
  )
  return { customer, mode, close, handleSelectMode: selectMode }
}
