/*
 * Builds the header of the purchase viewer from the purchase: its number, supplier, moment of
 * creation and author, with pills for delivery and payment.
 */
import { ShoppingBag } from "lucide-react"
import { capitalize, formatInMachineZone } from "../../../common/formats/date-time.ts"
import type { PurchaseView } from "../../../common/purchasing/purchases.ts"
import { type ViewerControls, ViewerHeader } from "../../shell/documents/viewer-header.tsx"
import { DeliveryPill, PaymentPill } from "./purchase-pills.tsx"

/** "Jue 14 May 2026 · 6:12 Pm" */
const formatHeaderMoment = (moment: string) =>
  formatInMachineZone(moment, "ddd D MMM YYYY · h:mm a").replace(/\S+/g, capitalize)

/**
 * Everything except the purchase is passed on untouched to the shared header. The author is added
 * after the date if known; otherwise the date stands alone, without a trailing separator.
 */
export const HeroHeader = ({ purchase, ...controls }: ViewerControls & { purchase: PurchaseView }) => (
  <ViewerHeader
    icon={ShoppingBag}
    tone="info"
    kind="Compra"
    number={purchase.purchase_number}
    party={purchase.supplier_name}
    origin={
      formatHeaderMoment(purchase.created_at) + (purchase.created_by ? ` · Por ${purchase.created_by}` : "")
    }
    pills={
      <>
        <DeliveryPill status={purchase.status} />
        <PaymentPill credit={purchase.credit} />
      </>
    }
    {...controls}
  />
)
