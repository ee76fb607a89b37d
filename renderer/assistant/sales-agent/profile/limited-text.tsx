/*
 * Draws a labelled text control, either a single line or a two-row box, with a footer that shows
 * an error or else a running character count. The caller owns the text: typing goes out through
 * `onChange` and has to come back as `value` to be seen. Both shapes take the same set of control
 * props, so id, limit and descriptions cannot drift apart.
 */
import type { ReactNode } from "react"
import { Badge } from "../../../shell/kit/badge.tsx"
import { Input, Textarea } from "../../../shell/kit/fields/input.tsx"
import { joinClasses } from "../../../shell/kit/join-classes.ts"

/** What the agent is told in the owner's own words, with the room that is left. */
export function LimitedText({
  name,
  label,
  help,
  isOptional = false,
  isOneLine = false,
  value,
  max,
  error,
  placeholder,
  onChange,
  children,
}: {
  name: string
  label: string
  help: string
  isOptional?: boolean
  isOneLine?: boolean
  value: string
  max: number
  error?: string
  placeholder: string
  onChange: (text: string) => void
  /** At the left of the room that is left. */
  children?: ReactNode
}) {
  // The note keeps one id while its content switches between count and error, so
  // `aria-describedby` stays valid.
  const id = `agent-${name}`
  const control = {
    id,
    "aria-describedby": `${id}-help ${id}-note`,
    "aria-invalid": error ? (true as const) : undefined,
    maxLength: max,
    placeholder,
    value,
  }
  return (
    <div className="field limited-text">
      <label htmlFor={id}>
        {label} {isOptional && <Badge>Opcional</Badge>}
      </label>
      <p id={`${id}-help`} className="hint">
        {help}
      </p>
      {isOneLine ? (
        <Input {...control} onChange={(event) => onChange(event.target.value)} />
      ) : (
        <Textarea {...control} rows={2} onChange={(event) => onChange(event.target.value)} />
      )}
      <footer>
        {children}
        <span id={`${id}-note`} className={error && "error"} role={error && "alert"}>
          {error ?? <CharCount value={value} max={max} />}
        </span>
      </footer>
    </div>
  )
}

const NEARLY_FULL = 0.9

/**
 * With a `max` of 200, a length of 180 is still plain, 181 to 200 is due and 201 is bad.
 * `maxLength` only holds back typing, so a value set by code can pass the limit.
 */
const CharCount = ({ value: { length }, max }: { value: string; max: number }) => (
  <span className={joinClasses("hint", length > max ? "is-bad" : length > NEARLY_FULL * max && "is-due")}>
    {length}/{max}
  </span>
)
