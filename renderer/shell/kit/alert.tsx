/*
 * Draws a notice whose variant picks its icon, its colour class and how a screen reader treats it:
 * "destructive" is an alert and interrupts, the others are a status and wait their turn. Title and
 * description are plain wrappers to put inside.
 */
import { CircleAlert, CircleCheck, Info, TriangleAlert } from "lucide-react"
import type { ComponentProps } from "react"
import { joinClasses } from "./join-classes.ts"

/**
 * The keys are also the allowed values of `variant`, so a tone added here can be used at once.
 */
const TONES = {
  default: { icon: Info, className: "info" },
  destructive: { icon: CircleAlert, className: "bad" },
  warning: { icon: TriangleAlert, className: "due" },
  success: { icon: CircleCheck, className: "good" },
} as const

/** A notice about the form or panel it stands in. It brings the icon of its variant. */
export function Alert({
  variant = "default",
  className,
  children,
  ...props
}: ComponentProps<"div"> & { variant?: keyof typeof TONES }) {
  // `className` is taken out of the props and joined, so a caller adds to the classes; a `role`
  // passed in replaces the one chosen here.
  const { icon: Icon, className: tone } = TONES[variant]
  return (
    <div
      role={variant === "destructive" ? "alert" : "status"}
      className={joinClasses("notice", tone, className)}
      {...props}
    >
      <Icon aria-hidden />
      <div className="min-w-0 flex-1">{children}</div>
    </div>
  )
}

export function AlertTitle({ className, ...props }: ComponentProps<"strong">) {
  return <strong className={joinClasses("block font-semibold", className)} {...props} />
}

export function AlertDescription({ className, ...props }: ComponentProps<"div">) {
  return <div className={className} {...props} />
}
