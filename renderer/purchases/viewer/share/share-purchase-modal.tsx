/*
 * Offers a purchase's receipt for download in a dialog. One set of source props feeds both forms
 * of it: the receipt drawn in the dialog and reached through a ref, and the PDF, which is built
 * only when `makePdf` is called. The download choices get both, along with the file name builder
 * and the running state.
 */
import { Download } from "lucide-react"
import { useRef } from "react"
import { DownloadChoices } from "../../../shell/documents/download-choices.tsx"
import { HiddenReceipt } from "../../../shell/documents/hidden-receipt.tsx"
import { useRunning } from "../../../shell/forms/use-running.ts"
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from "../../../shell/kit/layers/dialog.tsx"
import { renderPdf } from "../../../shell/pdf/render-pdf.ts"
import { buildPurchaseFileName } from "../receipt/purchase-file-name.ts"
import { PurchaseReceipt } from "../receipt/purchase-receipt.tsx"
import type { PurchaseReceiptSource } from "../receipt/purchase-receipt-content.ts"
import { PurchasePdfDocument } from "./purchase-pdf-document.ts"

export function SharePurchaseModal({
  open,
  onClose,
  ...source
}: PurchaseReceiptSource & { open: boolean; onClose: () => void }) {
  const hiddenReceipt = useRef<HTMLDivElement>(null)
  const exporting = useRunning()
  // The whole pair goes to `DownloadChoices`, while the flag is read here to hold the dialog open:
  // with it true, `isExporting || onClose()` stops at the left side. Closing halfway could take
  // away the receipt that the ref points to.
  const [isExporting] = exporting
  return (
    <Dialog open={open} onOpenChange={() => isExporting || onClose()}>
      <DialogContent className="w-md">
        <DialogHeader>
          <DialogTitle icon={Download}>Compartir compra</DialogTitle>
          <DialogDescription>Elige cómo quieres descargar el comprobante de la compra.</DialogDescription>
        </DialogHeader>
        <div className="grid gap-2">
          <DownloadChoices
            receipt={hiddenReceipt}
            makePdf={() => renderPdf(PurchasePdfDocument(source))}
            fileNameOf={(extension) => buildPurchaseFileName(source.purchase, extension)}
            running={exporting}
            onDone={onClose}
          />
        </div>
        <HiddenReceipt ref={hiddenReceipt}>
          <PurchaseReceipt {...source} />
        </HiddenReceipt>
      </DialogContent>
    </Dialog>
  )
}
