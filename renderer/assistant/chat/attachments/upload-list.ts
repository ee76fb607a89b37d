/*
 * Keeps the files waiting beside a question in a store of their own and uploads each as soon as it
 * is added. Adding checks the batch, puts the accepted files on the list and starts an upload and
 * a preview per file, neither waiting for the other. Their results return as actions for the
 * reducer, matched by local id. The hook gives a component its own store, along with the values
 * derived from it.
 */
import { useMemo, useState } from "react"
import { createStore, useStore } from "zustand"
import type { AiAttachment, AttachmentMime } from "./ai-attachment.ts"
import { checkAttachmentFiles } from "./file-checks.ts"
import {
  type PendingAction,
  type PendingAttachment,
  pendingAttachmentsReducer,
  readyAttachments,
} from "./pending-attachments.ts"
import { createThumbnail } from "./thumbnail.ts"
import { describeUploadError, uploadAiAttachment } from "./upload.ts"

interface UploadList {
  items: PendingAttachment[]
  /** Why files of the last batch were refused. */
  errors: string[]
  /** Uploads them at once: the question is sent later. */
  add_files: (files: File[]) => void
  retry: (local_id: string) => void
  remove: (local_id: string) => void
  reset: () => void
}

/**
 * The id is random because two files may share a name. The status starts as "uploading" since
 * `add_files` begins the upload in the same run.
 */
const pendingOf = (file: File, mime_type: AttachmentMime): PendingAttachment => ({
  local_id: crypto.randomUUID(),
  file,
  file_name: file.name || "archivo",
  mime_type,
  size_bytes: file.size,
  status: "uploading",
  error_message: null,
  thumbnail_data_url: null,
  attachment: null,
})

export const createUploadList = () =>
  createStore<UploadList>((set, get) => {
    // Works on the items of the moment, not on a copy taken earlier, so uploads that end close
    // together do not undo each other's changes.
    const dispatch = (action: PendingAction) =>
      set(({ items }) => ({ items: pendingAttachmentsReducer(items, action) }))

    // A failure is turned into the item's state, so callers can start this without awaiting or
    // catching it.
    const upload = ({ local_id, file }: PendingAttachment) =>
      uploadAiAttachment(file).then(
        (attachment) => dispatch({ type: "uploaded", local_id, attachment }),
        (failure) => dispatch({ type: "failed", local_id, message: describeUploadError(failure) }),
      )

    const preview = async ({ local_id, file, mime_type }: PendingAttachment) => {
      // Without a thumbnail the item stays as it is; the upload's status does not depend on the
      // preview.
      const thumbnail_data_url = await createThumbnail(file, mime_type)
      if (thumbnail_data_url) dispatch({ type: "thumbnail", local_id, thumbnail_data_url })
    }

    return {
      items: [],
      errors: [],
      add_files: (files) => {
        if (files.length === 0) return
        const { accepted, errors } = checkAttachmentFiles(files, get().items.length)
        const items = accepted.map(({ file, mime_type }) => pendingOf(file, mime_type))
        // Replaces the errors of the previous batch, even with an empty list.
        set({ errors })
        // The items are on the list before this function returns, so a second batch right after it
        // counts them against the maximum.
        dispatch({ type: "add", items })
        for (const item of items) {
          upload(item)
          preview(item)
        }
      },
      retry: (local_id) => {
        const item = get().items.find((pending) => pending.local_id === local_id)
        // Only a failed item goes on. The dispatch below sets it to "uploading" at once, so a
        // double click sends one request.
        if (item?.status !== "error") return
        dispatch({ type: "retry", local_id })
        upload(item)
      },
      remove: (local_id) => dispatch({ type: "remove", local_id }),
      // Uploads under way are not cancelled; their results find no item with their id and change
      // nothing.
      reset: () => set({ items: [], errors: [] }),
    }
  })

export interface AttachmentUploads extends UploadList {
  is_uploading: boolean
  has_failed: boolean
  /** What can go with the question. */
  ready: AiAttachment[]
}

/** The files beside the question that is being written. They go with the page that holds them. */
export function useAttachmentUploads(): AttachmentUploads {
  // Passes the function itself, so React calls it for the first render and keeps that store for
  // the component's life.
  const [list] = useState(createUploadList)
  const uploads = useStore(list)
  // The store's state is a new object after each change, so the derived values are recomputed then
  // and keep their identity between other renders.
  return useMemo(
    () => ({
      ...uploads,
      is_uploading: uploads.items.some(({ status }) => status === "uploading"),
      has_failed: uploads.items.some(({ status }) => status === "error"),
      ready: readyAttachments(uploads.items),
    }),
    [uploads],
  )
}
