import type { ComponentProps } from "react"
import { joinClasses } from "../join-classes.ts"
import { useFieldControl } from "./field.tsx"

/** An on/off switch. It is a native checkbox, so forms and labels treat it as one. */
export function Switch({
  className,
  onChange,
  onCheckedChange,
  ...props
}: Omit<ComponentProps<"input">, "type"> & { onCheckedChange?: (checked: boolean) => void }) {
  return (
    <span className={joinClasses("switch", className)}>
      <input
        type="checkbox"
        // biome-ignore lint/a11y/useAriaPropsForRole: a native checkbox reports its own state
        role="switch"
        onChange={(event) => {
          onChange?.(event)
          onCheckedChange?.(event.target.checked)
        }}
        {...useFieldControl(props)}
      />
    </span>
  )
}
