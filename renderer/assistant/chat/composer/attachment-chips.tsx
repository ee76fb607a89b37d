/*
 * Draws the pending files as a list of chips, or nothing when there are none. Each chip follows
 * its item's status: a spinner while uploading, a retry button after a failure, and a line with
 * either the size or the reason. The chips hold no state: retry and remove pass the item's local
 * id up, and the changed list comes back as props.
 */
import { RotateCw, TriangleAlert, X } from "lucide-react"
import { Cut } from "../../../shell/kit/cut.tsx"
import { IconButton, RemoveButton } from "../../../shell/kit/icon-button.tsx"
import { joinClasses } from "../../../shell/kit/join-classes.ts"
import { Spinner } from "../../../shell/kit/spinner.tsx"
import { formatFileSize } from "../attachments/file-checks.ts"
import type { PendingAttachment } from "../attachments/pending-attachments.ts"
import { AttachmentThumb } from "./attachment-thumb.tsx"

interface ChipActions {
  /**
   * Blocks retrying alone; a file can still be removed.
   */
  disabled: boolean
  onRetry: (localId: string) => void
  onRemove: (localId: string) => void
}

/** The files that go with the next message, while they are uploaded. */
export const AttachmentChips = ({ items, ...actions }: ChipActions & { items: PendingAttachment[] }) =>
  items.length > 0 && (
    <ul className="attachment-chips" aria-label="Archivos adjuntos">
      {items.map((item) => (
        <Chip key={item.local_id} item={item} {...actions} />
      ))}
    </ul>
  )

function Chip({ item, disabled, onRetry, onRemove }: ChipActions & { item: PendingAttachment }) {
  const { local_id, file_name, status } = item
  return (
    <li className={joinClasses("attachment-chip", status)} aria-label={`Adjunto ${file_name}`}>
      <span className="picture">
        <AttachmentThumb {...item} />
        {status === "uploading" && <Spinner label="Subiendo" />}
      </span>
      <span className="about">
        <Cut as="b" text={file_name} />
        <ChipStatus item={item} />
      </span>
      {status === "error" && (
        <IconButton
          icon={RotateCw}
          label={`Reintentar ${file_name}`}
          title="Reintentar"
          disabled={disabled}
          onClick={() => onRetry(local_id)}
        />
      )}
      <RemoveButton
        icon={X}
        label={`Quitar ${file_name}`}
        title="Quitar"
        onClick={() => onRemove(local_id)}
      />
    </li>
  )
}

function ChipStatus({ item: { status, size_bytes, error_message } }: { item: PendingAttachment }) {
  // The size stays visible during and after the upload: 348160 bytes read "Subiendo… · 340 KB",
  // then "340 KB".
  if (status !== "error")
    return <small>{`${status === "uploading" ? "Subiendo… · " : ""}${formatFileSize(size_bytes)}`}</small>
  // The reducer sets a message together with the error status; the fallback covers the null that
  // the type allows.
  const message = error_message ?? "No se pudo subir"
  return (
    <small className="is-bad" title={message}>
      <TriangleAlert aria-hidden />
      <Cut text={message} />
    </small>
  )
}
