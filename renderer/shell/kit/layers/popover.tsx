import { Popover as Radix } from "radix-ui"
import type { ComponentProps } from "react"
import { joinClasses } from "../join-classes.ts"
import { CleanExit, leaveFocus } from "./clean-exit.tsx"
import { useDialogLayer } from "./dialog-layer.tsx"

export const Popover = Radix.Root

export const PopoverTrigger = ({ onClick, ...props }: ComponentProps<typeof Radix.Trigger>) => (
  <Radix.Trigger
    {...props}
    onClick={(event) => {
      onClick?.(event)
      // The second click of a double click would close it again.
      if (event.detail > 1) event.preventDefault()
    }}
  />
)

export function PopoverContent({
  align = "center",
  sideOffset = 4,
  collisionPadding = 8,
  container,
  className,
  children,
  ...props
}: ComponentProps<typeof Radix.Content> & {
  /** Where the panel is drawn; left out, that is the dialog around it or else the page. */
  container?: HTMLElement | null
}) {
  const layer = useDialogLayer()
  return (
    <Radix.Portal container={container ?? layer}>
      <Radix.Content
        align={align}
        sideOffset={sideOffset}
        collisionPadding={collisionPadding}
        className={joinClasses("menu floating", className)}
        onCloseAutoFocus={leaveFocus}
        {...props}
      >
        <CleanExit />
        {children}
      </Radix.Content>
    </Radix.Portal>
  )
}
