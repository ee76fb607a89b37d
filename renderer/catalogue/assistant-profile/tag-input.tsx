/*
 * Turns typed or pasted text into a list of tags that the parent owns. Only the unfinished text
 * lives here, and type passes each change of it on to onDraft, so the parent knows when something
 * typed is not in the list yet. Whatever ends a tag goes through add, which leaves splitting,
 * repeats and the maximum to addTags.
 */
import { X } from "lucide-react"
import { type ClipboardEvent, type KeyboardEvent, useRef, useState } from "react"
import { AiMark } from "./field-block.tsx"
import { addTags, isMarked, PROFILE_LIMITS, removeAt } from "./profile-form.ts"

/** Short texts, one after the other. Enter, a comma and leaving the field each end one. */
export function TagInput({
  id,
  placeholder,
  tags,
  suggested,
  onChange,
  onDraft,
}: {
  id: string
  placeholder: string
  tags: readonly string[]
  /** The tags that the AI proposed, in lower case. */
  suggested: ReadonlySet<string>
  onChange: (tags: string[]) => void
  /** Hears whether something is typed that is no tag yet. */
  onDraft: (hasDraft: boolean) => void
}) {
  const input = useRef<HTMLInputElement>(null)
  const [text, setText] = useState("")
  const type = (typed: string) => {
    setText(typed)
    onDraft(typed.trim() !== "")
  }
  const add = (raw: string) => {
    // Leaving an empty field also comes through here, and must not report a change.
    if (!raw.trim()) return
    onChange(addTags(tags, raw))
    type("")
  }
  // The clicked button goes away with its tag, so focus moves to the input; at the maximum no
  // input is shown and there is nothing to focus. The button ignores the second click of a double
  // click, which would otherwise remove the tag that slid into its place.
  const remove = (index: number) => {
    onChange(removeAt(tags, index))
    input.current?.focus()
  }
  const handleKey = (event: KeyboardEvent) => {
    if (event.key === "Enter" || event.key === ",") {
      // Keeps Enter from submitting a surrounding form and the comma from landing in the field.
      event.preventDefault()
      add(text)
    } else if (event.key === "Backspace" && !text && tags.length > 0)
      onChange(removeAt(tags, tags.length - 1))
  }
  // A field of one line would run the pasted lines together.
  const splitLines = (event: ClipboardEvent) => {
    const pasted = event.clipboardData.getData("text")
    if (!/[\r\n]/.test(pasted)) return
    event.preventDefault()
    // The paste joins the end of the draft: "ca" followed by "fé" and "té" on two lines gives
    // "café" and "té".
    add(text + pasted)
  }

  return (
    <div className="input tag-input">
      {tags.map((tag, index) => {
        const isSuggested = isMarked(suggested, tag)
        return (
          <span key={tag} className={isSuggested ? "tag suggested" : "tag"}>
            {isSuggested && <AiMark />}
            {tag}
            <button
              type="button"
              aria-label={`Quitar ${tag}`}
              title="Quitar"
              onClick={({ detail }) => detail < 2 && remove(index)}
            >
              <X aria-hidden />
            </button>
          </span>
        )
      })}
      {tags.length < PROFILE_LIMITS.listItems ? (
        <input
          ref={input}
          id={id}
          type="text"
          autoComplete="off"
          aria-describedby={`${id}-hint`}
          placeholder={tags.length ? "Agregar…" : placeholder}
          value={text}
          onChange={(event) => type(event.target.value)}
          onKeyDown={handleKey}
          onPaste={splitLines}
          onBlur={() => add(text)}
        />
      ) : (
        <small>Máximo {PROFILE_LIMITS.listItems}</small>
      )}
    </div>
  )
}
