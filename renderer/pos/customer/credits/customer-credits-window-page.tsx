import { bridge } from "../../../shell/bridge.ts"
import { ChildWindow } from "../../../shell/child-window/child-window.tsx"
import { alertFailure } from "../../../shell/forms/alert-failure.ts"
import { SaleTicketWindowHost } from "../../ticket-window/sale-ticket-window-host.tsx"
import { useCustomerOfWindow } from "../viewed-customer.ts"
import { customerCreditsView } from "./credits-controller.ts"
import { CustomerCreditsView } from "./customer-credits-view.tsx"

export function CustomerCreditsWindowPage() {
  const customer = useCustomerOfWindow()
  const selectMode = customerCreditsView.useInWindow(customer)
  return (
    <ChildWindow waiting="Cargando créditos…">
      {customer && (
        <>
          <CustomerCreditsView
            {...customer}
            currentMode="window"
            onSelectMode={selectMode}
            onOpenCredit={(invoiceId) => bridge().saleTicket.openWindow(invoiceId).catch(alertFailure)}
            onClose={() => window.close()}
          />
          <SaleTicketWindowHost />
        </>
      )}
    </ChildWindow>
  )
}
