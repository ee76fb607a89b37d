import { CalendarDays } from "lucide-react"
import type { ComponentProps } from "react"
import { joinClasses } from "../join-classes.ts"
import { useFieldControl } from "./field.tsx"

export function Input({ className, ...props }: ComponentProps<"input">) {
  const control = useFieldControl(props)
  if (props.type === "date") {
    return (
      <div className={joinClasses("input", className)} aria-invalid={control["aria-invalid"]}>
        <CalendarDays aria-hidden />
        {/* It orders its parts when it is made, before it is in the page and has that language. */}
        <input lang="es-CO" {...control} />
      </div>
    )
  }
  return <input type="text" autoComplete="off" className={joinClasses("input", className)} {...control} />
}

export function Textarea({ className, ...props }: ComponentProps<"textarea">) {
  return <textarea className={joinClasses("input", className)} {...useFieldControl(props)} />
}
