import { Slot } from "radix-ui"
import { type ComponentProps, type MouseEvent, useImperativeHandle, useRef } from "react"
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

const takeNoClick = (event: MouseEvent) => event.preventDefault()

/**
 * A button sends its form only with `type="submit"`. While it is busy, or when it is switched off with the focus on
 * it, it is not truly disabled: that would drop the focus, and the person would begin again at the top of the window.
 */
export function Button({
  variant = "default",
  size = "default",
  asChild = false,
  busy = false,
  busyLabel,
  className,
  disabled,
  ref,
  onClick,
  children,
  ...props
}: ButtonProps) {
  const element = useRef<HTMLButtonElement>(null)
  useImperativeHandle(ref, () => element.current!, [])
  const classes = joinClasses("btn", VARIANTS[variant], SIZES[size], busy && !busyLabel && "busy", className)
  if (asChild) {
    return (
      <Slot.Root ref={element} className={classes} onClick={onClick} {...props}>
        {children}
      </Slot.Root>
    )
  }
  const hasFocus = element.current !== null && element.current === document.activeElement
  const keepsFocus = busy || (disabled && hasFocus)
  return (
    <button
      ref={element}
      type="button"
      className={classes}
      disabled={disabled && !keepsFocus}
      aria-disabled={keepsFocus || undefined}
      aria-busy={busy || undefined}
      onClick={keepsFocus ? takeNoClick : onClick}
      {...props}
    >
      {!(busy && busyLabel) && children}
      {busy && <Spinner />}
      {busy && busyLabel}
    </button>
  )
}
