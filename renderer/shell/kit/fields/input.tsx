import type { ComponentProps } from "react"
import { joinClasses } from "../join-classes.ts"
import { useFieldControl } from "./field.tsx"

export function Input({ className, ...props }: ComponentProps<"input">) {
  return (
    <input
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
