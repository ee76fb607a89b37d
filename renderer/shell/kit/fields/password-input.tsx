import { Eye, EyeOff } from "lucide-react"
import { type ComponentProps, useState } from "react"
import { joinClasses } from "../join-classes.ts"
import { useFieldControl } from "./field.tsx"

/** A password with its own eye button; `show` and `onToggle` let several fields share one. */
export function PasswordInput({
  className,
  show,
  onToggle,
  ...props
}: Omit<ComponentProps<"input">, "type" | "onToggle"> & { show?: boolean; onToggle?: () => void }) {
  const [shownAlone, setShownAlone] = useState(false)
  const shown = show ?? shownAlone
  const control = useFieldControl(props)
  const Icon = shown ? EyeOff : Eye
  const action = shown ? "Ocultar contraseña" : "Mostrar contraseña"
  return (
    <div className={joinClasses("input", className)} aria-invalid={control["aria-invalid"]}>
      <input type={shown ? "text" : "password"} placeholder="••••••••" spellCheck={false} {...control} />
      <button
        type="button"
        // Tab leads from a password to the next field: Enter on the eye would show it to whoever stands by.
        tabIndex={-1}
        className="btn ghost icon sm"
        aria-label={action}
        title={action}
        disabled={props.disabled}
        onClick={onToggle ?? (() => setShownAlone(!shown))}
      >
        <Icon aria-hidden />
      </button>
    </div>
  )
}
