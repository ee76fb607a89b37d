import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { useCompanyInfo } from "../../shell/documents/company-info.ts"
import type { ViewerControls } from "../../shell/documents/viewer-header.tsx"
import { HeroHeader } from "./hero-header.tsx"
import { DeliverySection, FinancialSummaryCard, PaymentsHistorySection } from "./purchase-info-panel.tsx"
import { PurchaseTicketActions } from "./purchase-ticket-actions.tsx"
import { PurchaseReceipt } from "./receipt/purchase-receipt.tsx"

interface ContentProps extends ViewerControls {
  purchase: PurchaseView
  autoOpenPayment: boolean
  onNewPurchase?: () => void
}

/** The body of the viewer, the same in its dialog and in its window. */
export function PurchaseTicketContent({
  purchase,
  autoOpenPayment,
  onNewPurchase,
  ...controls
}: ContentProps) {
  return (
    <div className="viewer">
      <HeroHeader purchase={purchase} {...controls} />
      <div className="receipt-side">
        <div className="paper">
          <PurchaseReceipt purchase={purchase} companyInfo={useCompanyInfo()} />
        </div>
      </div>
      <div className="info-side">
        <div className="info-list">
          <FinancialSummaryCard purchase={purchase} />
          <div className="folds">
            <DeliverySection purchase={purchase} />
            <PaymentsHistorySection payments={purchase.payments} />
          </div>
        </div>
        <footer>
          <PurchaseTicketActions
            purchase={purchase}
            onNewPurchase={onNewPurchase}
            onClose={controls.onClose}
          />
        </footer>
      </div>
    </div>
  )
}
