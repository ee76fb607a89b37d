/*
 * Covers the chat while files are dragged over it. The count comes from the constant, but the 15
 * MB is plain text to keep in step by hand.
 */
import { FileUp } from "lucide-react"
import { MAX_ATTACHMENTS_PER_MESSAGE } from "../attachments/ai-attachment.ts"

export const DropOverlay = ({ assistantName }: { assistantName: string }) => (
  <div className="drop-here">
    <FileUp aria-hidden />
    <strong>Suelta aquí tus fotos o PDF</strong>
    <span>
      {assistantName} los lee por ti · máx. {MAX_ATTACHMENTS_PER_MESSAGE} archivos de 15 MB
    </span>
  </div>
)
