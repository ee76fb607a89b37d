import { Tooltip as Radix } from "radix-ui"
import type { ReactNode } from "react"
import { joinClasses } from "../join-classes.ts"

/** Around the whole window, so that the next tooltip opens at once after another one closed. */
export function TooltipProvider({ children }: { children: ReactNode }) {
  return (
    <Radix.Provider delayDuration={300} skipDelayDuration={400} disableHoverableContent>
      {children}
    </Radix.Provider>
  )
}

/** A short label beside a control, while the pointer rests on it or it holds the keyboard focus. Works on disabled controls too. */
export function Tooltip({
  label,
  shortcut,
  side = "bottom",
  align = "center",
  enabled = true,
  className,
  children,
}: {
  label: ReactNode
  shortcut?: string
  side?: "top" | "bottom" | "left" | "right"
  align?: "start" | "center" | "end"
  enabled?: boolean
  className?: string
  children: ReactNode
}) {
  return (
    <Radix.Root open={enabled ? undefined : false}>
      <Radix.Trigger asChild>
        <span className={joinClasses("inline-flex", className)}>{children}</span>
      </Radix.Trigger>
      <Radix.Portal>
        <Radix.Content className="tooltip" side={side} align={align} sideOffset={8} collisionPadding={8}>
          {label}
          {shortcut && <kbd className="kbd">{shortcut}</kbd>}
        </Radix.Content>
      </Radix.Portal>
    </Radix.Root>
  )
}
