import type { ReactNode } from "react"
import { Button } from "../button.tsx"
import { joinClasses } from "../join-classes.ts"

/** A titled group of check boxes or cards, in two columns. */
export function Choices({
  legend,
  picks,
  className,
  children,
}: {
  legend: string
  /** Links beside the title that set several choices at once, by their text. */
  picks?: Record<string, () => void>
  className?: string
  children: ReactNode
}) {
  return (
    <fieldset className={joinClasses("choices", className)}>
      <legend>{legend}</legend>
      {picks && (
        <div className="quick-picks">
          {Object.entries(picks).map(([text, pick]) => (
            <Button key={text} variant="link" onClick={pick} aria-label={`${text}: ${legend}`}>
              {text}
            </Button>
          ))}
        </div>
      )}
      {children}
    </fieldset>
  )
}

export function CheckChoice({
  checked,
  onChange,
  className,
  children,
}: {
  checked: boolean
  onChange: (checked: boolean) => void
  className?: string
  children: ReactNode
}) {
  return (
    <label className={joinClasses("choice", className)}>
      <input
        type="checkbox"
        className="check"
        checked={checked}
        onChange={(event) => onChange(event.target.checked)}
      />
      {children}
    </label>
  )
}
