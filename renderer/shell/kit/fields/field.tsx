import { type ComponentProps, createContext, type ReactNode, use, useId } from "react"
import { joinClasses } from "../join-classes.ts"

interface FieldControl {
  id: string
  "aria-describedby"?: string
  "aria-invalid"?: true
  "aria-required"?: true
}

const FieldContext = createContext<FieldControl | null>(null)

/** What ties a control to the `Field` around it; the control's own properties win. */
export function useFieldControl<Props extends object>(props: Props): Props & Partial<FieldControl> {
  return { ...use(FieldContext), ...props }
}

/**
 * Label above, control, then the message or the hint. The kit's controls inside take their id and
 * their description from here, so that a click on the label focuses them and a screen reader reads the message.
 */
export function Field({
  label,
  hideLabel,
  hint,
  error,
  required,
  className,
  children,
}: {
  label: ReactNode
  /** Leaves the label to screen readers, where the place says what the control is for. */
  hideLabel?: boolean
  hint?: ReactNode
  /** How to mend what was typed; shown in place of the hint. */
  error?: ReactNode
  required?: boolean
  className?: string
  children: ReactNode
}) {
  const id = useId()
  const note = error || hint
  const control: FieldControl = { id }
  if (note) control["aria-describedby"] = `${id}-note`
  if (error) control["aria-invalid"] = true
  if (required) control["aria-required"] = true

  return (
    <div className={joinClasses("field", className)}>
      <Label htmlFor={id} className={hideLabel ? "sr" : undefined}>
        {label}
        {required && <span className="required" aria-hidden />}
      </Label>
      <FieldContext value={control}>{children}</FieldContext>
      {note && (
        <span id={`${id}-note`} className={error ? "error" : "hint"} role={error ? "alert" : undefined}>
          {note}
        </span>
      )}
    </div>
  )
}

export function Label({ className, ...props }: ComponentProps<"label">) {
  // biome-ignore lint/a11y/noLabelWithoutControl: the caller names the control with htmlFor or puts it inside
  return <label className={joinClasses("label", className)} {...props} />
}
