/*
 * Offers a button that opens the system's file picker by clicking a file input through a ref, and
 * hands the chosen files on as one array.
 */
import { Paperclip } from "lucide-react"
import { useRef } from "react"
import { FilePicker } from "../../../shell/kit/fields/file-picker.tsx"
import { IconButton } from "../../../shell/kit/icon-button.tsx"
import { ALLOWED_ATTACHMENT_MIME_TYPES, MAX_ATTACHMENTS_PER_MESSAGE } from "../attachments/ai-attachment.ts"

/**
 * Joined with commas, as an input's `accept` expects. It only guides the picker; the type is still
 * checked when files are added.
 */
const ATTACHMENT_ACCEPT = ALLOWED_ATTACHMENT_MIME_TYPES.join()

export function AttachButton({ disabled, onFiles }: { disabled: boolean; onFiles: (files: File[]) => void }) {
  const picker = useRef<HTMLInputElement>(null)
  return (
    <>
      <FilePicker ref={picker} accept={ATTACHMENT_ACCEPT} multiple onPick={(...files) => onFiles(files)} />
      <IconButton
        icon={Paperclip}
        label="Adjuntar fotos o PDF"
        title={`Adjuntar fotos o PDF (máx. ${MAX_ATTACHMENTS_PER_MESSAGE}, 15 MB c/u)`}
        disabled={disabled}
        onClick={() => picker.current?.click()}
      />
    </>
  )
}
