import type { ComponentProps } from "react"
import { joinClasses } from "../join-classes.ts"
import { useFieldControl } from "./field.tsx"

export function Input({ className, ...props }: ComponentProps<"input">) {
  return (
    <input
      // A date field orders its parts when it is made, before it is in the page and has that language.
      lang="es-CO"
      type="text"
      autoComplete="off"
      className={joinClasses("input", className)}
      {...useFieldControl(props)}
    />
  )
}

export function Textarea({ className, ...props }: ComponentProps<"textarea">) {
  return <textarea className={joinClasses("input", className)} {...useFieldControl(props)} />
}
