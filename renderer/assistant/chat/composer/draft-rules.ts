/*
 * Decides, without keeping any state, whether a draft may go, when its counter shows, which key
 * sends it and which hint stands below. canSubmit builds on validateDraft and adds what holds back
 * even a valid draft: a running answer, or files that are uploading or have failed.
 */
import { formatNumber } from "../../../../common/formats/numbers.ts"

export const MAX_MESSAGE_LENGTH = 8000
const COUNTER_VISIBLE_RATIO = 0.8
const DEFAULT_COMPOSER_HINT =
  "Enter para enviar · Shift + Enter para saltar de línea · Puedes adjuntar fotos o PDF"

interface DraftValidation {
  /** What is sent. */
  value: string
  isValid: boolean
  error?: "empty" | "too_long"
  /**
   * Set only for "too_long"; an empty draft is refused without a word.
   */
  message?: string
  /** As typed, blanks at both ends included. */
  length: number
  /** Negative past the limit. */
  remaining: number
}

/** What may be sent: a text within the limit, or attachments alone. */
export const validateDraft = (raw: string | null | undefined, attachmentCount = 0): DraftValidation => {
  const value = (raw ?? "").trim()
  const length = raw?.length ?? 0
  const draft = { value, length, remaining: MAX_MESSAGE_LENGTH - length }
  // Blanks are settled before the length is looked at, so 9000 of them with a ready file are
  // valid, although remaining is -1000.
  if (!value)
    return attachmentCount > 0 ? { ...draft, isValid: true } : { ...draft, isValid: false, error: "empty" }
  // Compares the length as typed, the same number that the counter shows, not that of the trimmed
  // value.
  if (length <= MAX_MESSAGE_LENGTH) return { ...draft, isValid: true }
  const message = `El mensaje es demasiado largo (${formatNumber(length)} de ${formatNumber(MAX_MESSAGE_LENGTH)} caracteres).`
  return { ...draft, isValid: false, error: "too_long", message }
}

export const shouldShowCounter = (length: number) => length >= MAX_MESSAGE_LENGTH * COUNTER_VISIBLE_RATIO

interface UploadProgress {
  is_uploading: boolean
  has_failed: boolean
}

/**
 * Without the third argument the message counts as one without files, so it needs a text.
 */
export const canSubmit = (
  raw: string,
  isStreaming: boolean,
  attachments: UploadProgress & { ready_count: number } = {
    ready_count: 0,
    is_uploading: false,
    has_failed: false,
  },
) =>
  !isStreaming &&
  !attachments.is_uploading &&
  !attachments.has_failed &&
  validateDraft(raw, attachments.ready_count).isValid

/** Enter alone sends; Shift breaks the line, and a composition's Enter belongs to the input method. */
export const isSubmitKey = (event: { key: string; shiftKey: boolean; isComposing: boolean }) =>
  event.key === "Enter" && !event.shiftKey && !event.isComposing

interface ComposerHint {
  text: string
  tone: "error" | "muted"
}

export const describeComposerHint = ({
  draft_error,
  attachment_errors,
  is_uploading,
  has_failed,
}: UploadProgress & { draft_error?: string; attachment_errors: string[] }): ComposerHint => {
  // The first match wins, so the order is the ranking. A failed file comes before a running upload
  // because it needs the user, while the upload ends by itself.
  if (draft_error) return { text: draft_error, tone: "error" }
  if (attachment_errors.length) return { text: attachment_errors.join(" "), tone: "error" }
  if (has_failed)
    return { text: "Reintenta o quita los archivos con error para poder enviar.", tone: "error" }
  if (is_uploading) return { text: "Subiendo archivos… podrás enviar en un momento.", tone: "muted" }
  return { text: DEFAULT_COMPOSER_HINT, tone: "muted" }
}
