import { FileText, ImageDown } from "lucide-react"
import { useEffect, useRef, useState } from "react"
import { createPortal } from "react-dom"
import { bridge } from "../../shell/bridge.ts"
import { downloadFile } from "../../shell/download-file.ts"
import { alertFailure, toastFailure } from "../../shell/forms/alert-failure.ts"
import { useRunning } from "../../shell/forms/use-running.ts"
import { useAlerts } from "../../shell/kit/layers/alerts.tsx"
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from "../../shell/kit/layers/dialog.tsx"
import type { ReceiptSource } from "../receipt/receipt-content.ts"
import { TicketReceipt } from "../receipt/ticket-receipt.tsx"
import { buildFileName, receiptImage, receiptPdf } from "./receipt-files.ts"
import { ShareChoice } from "./share-choice.tsx"
import { WhatsappChoice } from "./whatsapp-choice.tsx"
import { WHATSAPP_BLOCK_SECONDS } from "./whatsapp-share.ts"

const EXPORT_FAILURES = { png: "Error al generar la imagen", pdf: "Error al generar el PDF" }

/** Gives the displayed ticket to the customer. It lives as long as the viewer, and so does the pause between sends. */
export function ShareTicketModal({
  open,
  onClose,
  customerId,
  ...source
}: ReceiptSource & { open: boolean; onClose: () => void; customerId: number | null }) {
  const hiddenReceipt = useRef<HTMLDivElement>(null)
  const [isExporting, runExport] = useRunning()
  const [format, setFormat] = useState<"png" | "pdf">()
  const [isSending, runSend] = useRunning()
  const [cooldown, setCooldown] = useState(0)
  const { toast } = useAlerts()

  useEffect(() => {
    if (!cooldown) return
    const timer = setTimeout(() => setCooldown(cooldown - 1), 1000)
    return () => clearTimeout(timer)
  }, [cooldown])

  const download = (extension: "png" | "pdf") =>
    runExport(async () => {
      setFormat(extension)
      try {
        const file =
          extension === "png" ? await receiptImage(hiddenReceipt.current) : await receiptPdf(source)
        if (!file) throw new Error("No se pudo generar la imagen")
        downloadFile(file, buildFileName(source.ticket, extension))
        onClose()
      } catch (failure) {
        await alertFailure(failure, EXPORT_FAILURES[extension])
      }
    })

  const send = (number: string) =>
    runSend(async () => {
      try {
        const image = await receiptImage(hiddenReceipt.current)
        if (!image) throw new Error("No se pudo generar la imagen del ticket")
        const imageBase64 = (await image.bytes()).toBase64()
        const { success, error } = await bridge().whatsapp.enqueueTicket({ number, imageBase64 })
        if (!success) throw new Error(error || "No se pudo enviar el ticket")
        toast.fire({ icon: "success", title: "Ticket en cola de envío por WhatsApp" })
        setCooldown(WHATSAPP_BLOCK_SECONDS)
      } catch (failure) {
        toastFailure(failure, "Error al enviar el ticket")
      }
    })

  return (
    <Dialog open={open} onOpenChange={() => !isExporting && !isSending && onClose()}>
      <DialogContent className="w-md">
        <DialogHeader>
          <DialogTitle>Compartir ticket</DialogTitle>
          <DialogDescription>Elige cómo quieres descargar este ticket.</DialogDescription>
        </DialogHeader>
        <div className="grid gap-2">
          <ShareChoice
            icon={ImageDown}
            name="Descargar como imagen"
            detail="Archivo PNG listo para enviar por mensajería."
            disabled={isExporting}
            busy={isExporting && format === "png"}
            onChoose={() => download("png")}
          />
          <ShareChoice
            icon={FileText}
            name="Descargar como PDF"
            detail="Documento PDF con texto seleccionable."
            disabled={isExporting}
            busy={isExporting && format === "pdf"}
            onChoose={() => download("pdf")}
          />
          <WhatsappChoice
            customerId={customerId}
            isExporting={isExporting}
            isSending={isSending}
            cooldown={cooldown}
            onSend={send}
          />
        </div>
        {createPortal(
          // Pictures are taken of this copy, so that they never depend on the size of the viewer.
          <div className="hidden-receipt" aria-hidden>
            <div ref={hiddenReceipt}>
              <TicketReceipt {...source} />
            </div>
          </div>,
          document.body,
        )}
      </DialogContent>
    </Dialog>
  )
}
