/*
 * Draws options as cards around native radio buttons or checkboxes. It keeps no choice of its own:
 * chosen decides what is ticked, and onChoose reports the clicked value in both modes, leaving it
 * to the caller to replace or toggle.
 */
import { useId } from "react"
import { joinClasses } from "../../../shell/kit/join-classes.ts"
import type { AgentOption } from "./agent-options.ts"

/** Options to read before choosing: one of them with "radio", several with "checkbox". */
export function ChoiceCards<Value extends string>({
  mode,
  label,
  options,
  chosen,
  onChoose,
  compact = false,
}: {
  mode: "radio" | "checkbox"
  label: string
  options: AgentOption<Value>[]
  chosen: readonly Value[]
  onChoose: (value: Value) => void
  compact?: boolean
}) {
  // Radio buttons with the same name exclude each other across a form. The settings panel has two
  // such groups in one form, so each needs a name of its own.
  const name = useId()
  return (
    <fieldset
      role={mode === "radio" ? "radiogroup" : undefined}
      aria-label={label}
      className={joinClasses("choice-cards", compact && "compact")}
    >
      {options.map(({ value, label, description, icon: Icon }) => (
        <label key={value} className="choice card">
          <i className="tile" aria-hidden>
            <Icon />
          </i>
          <input
            type={mode}
            name={name}
            className={mode === "radio" ? "radio" : "check"}
            checked={chosen.includes(value)}
            onChange={() => onChoose(value)}
          />
          <span>
            <strong>{label}</strong>
            <small>{description}</small>
          </span>
        </label>
      ))}
    </fieldset>
  )
}
