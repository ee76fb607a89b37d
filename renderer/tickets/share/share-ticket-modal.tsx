/*
 * Offers the displayed ticket as a download or as a WhatsApp message. The WhatsApp picture is
 * taken from a receipt rendered inside the dialog, whose ref the download choices get too, while
 * the PDF is built from the source data. Exports and sends have separate running states, and both
 * are consulted before the dialog may close.
 */
import { useRef } from "react"
import { bridge } from "../../shell/bridge.ts"
import { DownloadChoices } from "../../shell/documents/download-choices.tsx"
import { HiddenReceipt, receiptImage } from "../../shell/documents/hidden-receipt.tsx"
import { toastFailure } from "../../shell/forms/alert-failure.ts"
import { useRunning } from "../../shell/forms/use-running.ts"
import { useAlerts } from "../../shell/kit/layers/alerts.tsx"
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from "../../shell/kit/layers/dialog.tsx"
import { useCooldown } from "../../shell/use-cooldown.ts"
import type { ReceiptSource } from "../receipt/receipt-content.ts"
import { TicketReceipt } from "../receipt/ticket-receipt.tsx"
import { buildFileName, receiptPdf } from "./receipt-files.ts"
import { WhatsappChoice } from "./whatsapp-choice.tsx"
import { WHATSAPP_BLOCK_SECONDS } from "./whatsapp-share.ts"

/** Gives the displayed ticket to the customer. It lives as long as the viewer, and so does the pause between sends. */
export function ShareTicketModal({
  open,
  onClose,
  customerId,
  ...source
}: ReceiptSource & { open: boolean; onClose: () => void; customerId: number | null }) {
  const hiddenReceipt = useRef<HTMLDivElement>(null)
  // Handed whole to the download choices, so that a run started there is known here as well.
  const exporting = useRunning()
  const [isExporting] = exporting
  const [isSending, runSend] = useRunning()
  const [cooldown, setCooldown] = useCooldown()
  const { toast } = useAlerts()

  // Goes from receipt element to image, to base64, to the queue. The pause begins only after the
  // queue has accepted the ticket, so a failed send can be tried again at once.
  const send = (number: string) =>
    runSend(async () => {
      try {
        const image = await receiptImage(hiddenReceipt.current)
        if (!image) throw new Error("No se pudo generar la imagen del ticket")
        const imageBase64 = (await image.bytes()).toBase64()
        const reply = await bridge().whatsapp.enqueueTicket({ number, imageBase64 })
        // A refusal comes back as a reply and not as an exception; throwing here brings both to
        // the same toast.
        if (!reply.success) throw new Error(reply.error || "No se pudo enviar el ticket")
        toast.fire({ icon: "success", title: "Ticket en cola de envío por WhatsApp" })
        setCooldown(WHATSAPP_BLOCK_SECONDS)
      } catch (failure) {
        toastFailure(failure, "Error al enviar el ticket")
      }
    })

  // A wish to close is ignored while an export or a send is running.
  return (
    <Dialog open={open} onOpenChange={() => !isExporting && !isSending && onClose()}>
      <DialogContent className="w-md">
        <DialogHeader>
          <DialogTitle>Compartir ticket</DialogTitle>
          <DialogDescription>Elige cómo quieres descargar este ticket.</DialogDescription>
        </DialogHeader>
        <div className="grid gap-2">
          <DownloadChoices
            receipt={hiddenReceipt}
            makePdf={() => receiptPdf(source)}
            fileNameOf={(extension) => buildFileName(source.ticket, extension)}
            running={exporting}
            onDone={onClose}
          />
          <WhatsappChoice
            customerId={customerId}
            isExporting={isExporting}
            isSending={isSending}
            cooldown={cooldown}
            onSend={send}
          />
        </div>
        <HiddenReceipt ref={hiddenReceipt}>
          <TicketReceipt {...source} />
        </HiddenReceipt>
      </DialogContent>
    </Dialog>
  )
}
