/*
 * Draws the message field with its attachments, counter, send or stop button and hint line, and
 * decides when a text leaves it. The typed text and the mark of a refused send live here; uploads,
 * seed and streaming state come in as props. Each render works out validity, sendability and hint
 * afresh from these through draft-rules.ts, so none can lag behind the text. Enter and the send
 * button share one submit, which hands over the trimmed text, empties the field and focuses it.
 */
import { ArrowUp, Square } from "lucide-react"
import { type RefObject, useEffect, useLayoutEffect, useState } from "react"
import { formatNumber } from "../../../../common/formats/numbers.ts"
import { IconButton } from "../../../shell/kit/icon-button.tsx"
import { joinClasses } from "../../../shell/kit/join-classes.ts"
import type { AttachmentUploads } from "../attachments/upload-list.ts"
import { AttachButton } from "./attach-button.tsx"
import { AttachmentChips } from "./attachment-chips.tsx"
import {
  canSubmit,
  describeComposerHint,
  isSubmitKey,
  MAX_MESSAGE_LENGTH,
  shouldShowCounter,
  validateDraft,
} from "./draft-rules.ts"

/** A text that the page puts in place of what was typed; the token makes each one new. */
export interface Seed {
  value: string
  token: number
}

interface ComposerProps {
  /** Where the page puts the focus back when what held it has gone. */
  field: RefObject<HTMLTextAreaElement | null>
  assistantName: string
  /**
   * Swaps the send button for the stop button and blocks sending, but the field stays writable.
   */
  isStreaming: boolean
  disabled?: boolean
  /** What the empty field says while disabled. */
  disabledText?: string
  /**
   * Stands in bold before the standing caution, next to the status and not in place of it.
   */
  hint?: string
  seed: Seed | null
  attachments: AttachmentUploads
  /**
   * Gets the trimmed text, which is empty when files go alone.
   */
  onSend: (text: string) => void
  onStop: () => void
}

export function Composer({
  field,
  assistantName,
  isStreaming,
  disabled = false,
  disabledText = `${assistantName} no está disponible`,
  hint,
  seed,
  attachments,
  onSend,
  onStop,
}: ComposerProps) {
  const { items, ready, errors, is_uploading, has_failed } = attachments
  const [text, setText] = useState("")
  // Set by a submit that fails for length and cleared by the next change, so someone still typing
  // past the limit sees the counter turn bad but no error.
  const [wasRefused, setWasRefused] = useState(false)
  const focusField = () => field.current?.focus()

  // Only files that are ready count: an empty text with one file still uploading is an empty
  // draft.
  const draft = validateDraft(text, ready.length)
  const sendable =
    !disabled && canSubmit(text, isStreaming, { ready_count: ready.length, is_uploading, has_failed })
  const draftError = wasRefused ? draft.message : undefined
  const status = describeComposerHint({
    draft_error: draftError,
    attachment_errors: errors,
    is_uploading,
    has_failed,
  })

  const write = (value: string) => {
    setText(value)
    setWasRefused(false)
  }
  const submit = () => {
    // Enter gets here even while the send button is disabled. The text stays, and only an overlong
    // one raises an error.
    if (!sendable) return setWasRefused(draft.error === "too_long")
    onSend(draft.value)
    write("")
    focusField()
  }
  const addFiles = (files: File[]) => {
    attachments.add_files(files)
    focusField()
  }

  useEffect(() => {
    // Runs on mount and whenever the field is enabled again, as a disabled field can't hold the
    // focus.
    if (!disabled) field.current?.focus()
  }, [disabled])
  // The text stands there before the field takes the next key.
  useLayoutEffect(() => {
    // A new seed object replaces what was typed, even if its value is the same as before; null
    // leaves the text alone.
    if (!seed) return
    setText(seed.value)
    setWasRefused(false)
    field.current?.focus()
  }, [seed])

  return (
    <div className="composer">
      <div className={joinClasses("frame-box", draftError && "refused")}>
        <AttachmentChips
          items={items}
          disabled={disabled}
          onRetry={attachments.retry}
          onRemove={(id) => {
            attachments.remove(id)
            focusField()
          }}
        />
        <textarea
          ref={field}
          rows={1}
          aria-label={`Mensaje para ${assistantName}`}
          placeholder={
            disabled
              ? disabledText
              : `Pregúntale a ${assistantName} o adjunta una foto o PDF (p. ej. una factura)…`
          }
          disabled={disabled}
          value={text}
          onChange={({ target }) => write(target.value)}
          onKeyDown={(event) => {
            // React's own keyboard event has no isComposing, hence the native one.
            if (!isSubmitKey(event.nativeEvent)) return
            // Without this, Enter would also break the line, even when submit refuses the text.
            event.preventDefault()
            submit()
          }}
          onPaste={(event) => {
            const files = [...event.clipboardData.files]
            // A paste without files takes the browser's usual path; with files, any text that came
            // along is not inserted.
            if (!files.length) return
            event.preventDefault()
            addFiles(files)
          }}
        />
        <div className="controls">
          <AttachButton disabled={disabled} onFiles={addFiles} />
          {shouldShowCounter(draft.length) && (
            <span
              className={joinClasses("counter text-xs", draft.remaining < 0 ? "is-bad font-medium" : "quiet")}
            >
              {formatNumber(draft.length)} / {formatNumber(MAX_MESSAGE_LENGTH)}
            </span>
          )}
          {isStreaming ? (
            <IconButton
              variant="default"
              icon={Square}
              label="Detener la respuesta"
              className="stop"
              onClick={() => {
                // When streaming ends, the send button takes this place, disabled if the field is
                // empty, so the focus moves to the field.
                onStop()
                focusField()
              }}
            />
          ) : (
            <IconButton
              variant="default"
              icon={ArrowUp}
              label="Enviar (Enter)"
              disabled={!sendable}
              onClick={submit}
            />
          )}
        </div>
      </div>
      <div className="below">
        <span
          role={status.tone === "error" ? "alert" : undefined}
          className={status.tone === "error" ? "is-bad" : ""}
        >
          {status.text}
        </span>
        <span className="aside">
          {hint && <b>{hint} · </b>}
          La IA puede equivocarse: verifica los datos importantes.
        </span>
      </div>
    </div>
  )
}
