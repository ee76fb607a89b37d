import type { AiAttachment, AttachmentMime } from "./ai-attachment.ts"

/** A file that waits beside the question to be sent with it. */
export interface PendingAttachment {
  local_id: string
  /** Kept for another attempt. */
  file: File
  file_name: string
  mime_type: AttachmentMime
  size_bytes: number
  status: "uploading" | "done" | "error"
  error_message: string | null
  thumbnail_data_url: string | null
  attachment: AiAttachment | null
}

export type PendingAction =
  | { type: "add"; items: PendingAttachment[] }
  | { type: "thumbnail"; local_id: string; thumbnail_data_url: string }
  | { type: "uploaded"; local_id: string; attachment: AiAttachment }
  | { type: "failed"; local_id: string; message: string }
  | { type: "retry"; local_id: string }
  | { type: "remove"; local_id: string }
  | { type: "reset" }

function changeItem(item: PendingAttachment, action: PendingAction): PendingAttachment {
  switch (action.type) {
    case "thumbnail":
      return { ...item, thumbnail_data_url: action.thumbnail_data_url }
    case "uploaded":
      return { ...item, status: "done", error_message: null, attachment: action.attachment }
    case "failed":
      return { ...item, status: "error", error_message: action.message, attachment: null }
    case "retry":
      return item.status === "error" ? { ...item, status: "uploading", error_message: null } : item
    default:
      return item
  }
}

/** A file that was taken off the list meanwhile stays off it, whatever becomes of its upload. */
export function pendingAttachmentsReducer(
  list: PendingAttachment[],
  action: PendingAction,
): PendingAttachment[] {
  if (action.type === "add") return [...list, ...action.items]
  if (action.type === "reset") return []
  if (action.type === "remove") return list.filter(({ local_id }) => local_id !== action.local_id)
  return list.map((item) => (item.local_id === action.local_id ? changeItem(item, action) : item))
}

/** What can go with the question, with the window's own preview where it made one. */
export const readyAttachments = (list: PendingAttachment[]): AiAttachment[] =>
  list.flatMap(({ attachment, thumbnail_data_url }) =>
    attachment
      ? { ...attachment, thumbnail_data_url: thumbnail_data_url ?? attachment.thumbnail_data_url }
      : [],
  )
