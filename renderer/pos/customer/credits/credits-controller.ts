import { useEffect, useState } from "react"
import { bridge } from "../../../shell/bridge.ts"
import { detachableView } from "../../../shell/child-window/detachable-view.ts"
import { useDebtPaid } from "../../../shell/customers/debt-payments.ts"
import { usePOSStore } from "../../pos-store.ts"
import { hasGoods } from "../../saving/sale-in-hand.ts"
import { useCustomerCreditsStore, type ViewedCustomer } from "../viewed-customer.ts"

export const customerCreditsView = detachableView<ViewedCustomer>({
  preference: "customer_credits_view",
  modes: ["modal"],
  openWindow: (customer) => bridge().customerCredits.openWindow(customer),
  switchToInApp: (customer) => bridge().customerCredits.switchToInApp(customer),
  onOpenInApp: (listener) => bridge().customerCredits.onOpenInApp(listener),
})

export type CustomerCreditsController = ReturnType<typeof useCustomerCreditsController>

/** Whoever only came to pay a debt is not the next sale's customer. She stays while her debts are still open. */
function useLeaveAfterDebt(areDebtsOpen: boolean) {
  const [paidBy, setPaidBy] = useState<number | null>(null)
  useDebtPaid(setPaidBy)
  useEffect(() => {
    if (paidBy === null || areDebtsOpen) return
    setPaidBy(null)
    const till = usePOSStore.getState()
    if (!hasGoods(till) && till.customer?.id === paidBy) till.clearCustomer()
  }, [paidBy, areDebtsOpen])
}

/** One for each till. There is a `mode` while the dialog is open. */
export function useCustomerCreditsController() {
  const { customer, open, close } = useCustomerCreditsStore()
  const { mode, selectMode } = customerCreditsView.useInApp(customer, close)
  customerCreditsView.useReturn(({ customerId, customerName }) =>
    open({ id: customerId, name: customerName }),
  )
  useLeaveAfterDebt(customer !== null)
  return { customer, mode, close, handleSelectMode: selectMode }
}
