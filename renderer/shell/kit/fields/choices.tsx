import type { LucideIcon } from "lucide-react"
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
  disabled,
  onChange,
  className,
  children,
}: {
  checked: boolean
  disabled?: boolean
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
        disabled={disabled}
        onChange={(event) => onChange(event.target.checked)}
      />
      {children}
    </label>
  )
}

/** One of several, each with a line on what it means. They stand in `Choices` or in another radio group. */
export const RadioCards = <Value extends string>({
  name,
  options,
  value: chosen,
  onChange,
}: {
  name: string
  options: readonly { value: Value; label: string; hint: string; icon?: LucideIcon }[]
  value: Value
  onChange: (value: Value) => void
}) =>
  options.map(({ value, label, hint, icon: Icon }) => (
    <label key={value} className="choice card">
      <input
        type="radio"
        className="radio"
        name={name}
        checked={value === chosen}
        onChange={() => onChange(value)}
      />
      <span className="flex-1">
        <strong>{label}</strong>
        <small>{hint}</small>
      </span>
      {Icon && <Icon aria-hidden />}
    </label>
  ))
