import { Slot } from "radix-ui"
import type { ComponentProps } from "react"
import { joinClasses } from "./join-classes.ts"
import { Spinner } from "./spinner.tsx"

const VARIANTS = {
  default: "",
  outline: "bordered",
  ghost: "ghost",
  destructive: "destructive",
  /** Takes money: the till's main action. */
  success: "success",
  link: "link",
} as const

const SIZES = { default: "", sm: "sm", lg: "lg", icon: "icon", "icon-sm": "icon sm" } as const

export type ButtonVariant = keyof typeof VARIANTS

export type ButtonProps = ComponentProps<"button"> & {
  variant?: ButtonVariant
  size?: keyof typeof SIZES
  /** Puts the button's look on its only child, such as a link. */
  asChild?: boolean
  /** Work is under way: the button keeps its width, shows a spinner and takes no more clicks. */
  busy?: boolean
  /** Stands beside the spinner in place of the content, which the spinner covers otherwise. */
  busyLabel?: string
}

/** A button sends its form only with `type="submit"`. */
export function Button({
  variant = "default",
  size = "default",
  asChild = false,
  busy = false,
  busyLabel,
  className,
  disabled,
  children,
  ...props
}: ButtonProps) {
  const classes = joinClasses("btn", VARIANTS[variant], SIZES[size], busy && !busyLabel && "busy", className)
  if (asChild) {
    return (
      <Slot.Root className={classes} {...props}>
        {children}
      </Slot.Root>
    )
  }
  return (
    <button
      type="button"
      className={classes}
      disabled={disabled || busy}
      aria-busy={busy || undefined}
      {...props}
    >
      {!(busy && busyLabel) && children}
      {busy && <Spinner />}
      {busy && busyLabel}
    </button>
  )
}
