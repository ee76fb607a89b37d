/*
 * Shows the purchase history in a window of its own. The customer and the right to sell again come
 * from the window's parameters, and a line picked here travels over the bridge to the till.
 */
import { bridge } from "../../../shell/bridge.ts"
import { ChildWindow } from "../../../shell/child-window/child-window.tsx"
import { useWindowParameters } from "../../../shell/child-window/window-parameters.ts"
import { alertFailure } from "../../../shell/forms/alert-failure.ts"
import { SaleTicketWindowHost } from "../../ticket-window/sale-ticket-window-host.tsx"
import { useCustomerOfWindow } from "../viewed-customer.ts"
import { customerHistoryView } from "./history-controller.ts"
import { PurchaseHistoryView } from "./purchase-history-view.tsx"
import type { ConfigureLine } from "./sell-again.ts"

/**
 * There is no cart in this window, so it sends the product's id and name with the past price. A
 * failed send is reported here, because the view does not wait for the result.
 */
const sendToTill: ConfigureLine = ({ id, name }, price) =>
  bridge().purchaseHistory.configureInApp({ productId: id, productName: name, price }).catch(alertFailure)

export function PurchaseHistoryWindowPage() {
  const customer = useCustomerOfWindow()
  const canConfigure = useWindowParameters().flag("canConfigure")
  // Called even while the customer is null, since hooks must run in the same order on each render.
  const selectMode = customerHistoryView.useInWindow(customer)
  return (
    <ChildWindow waiting="Cargando historial...">
      {customer && (
        <>
          <PurchaseHistoryView
            key={customer.customerId}
            {...customer}
            currentMode="window"
            onSelectMode={selectMode}
            onConfigureLine={canConfigure ? sendToTill : undefined}
          />
          <SaleTicketWindowHost />
        </>
      )}
    </ChildWindow>
  )
}
