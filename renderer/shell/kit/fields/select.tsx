import { Check, ChevronsUpDown } from "lucide-react"
import { Select as Radix } from "radix-ui"
import type { ComponentProps, ReactNode } from "react"
import { joinClasses } from "../join-classes.ts"
import { CleanExit, leaveFocus } from "../layers/clean-exit.tsx"
import { useDialogLayer } from "../layers/dialog-layer.tsx"
import { moveAtOnce } from "../move-at-once.ts"
import { useFieldControl } from "./field.tsx"

export const Select = Radix.Root
export const SelectValue = Radix.Value

export function SelectTrigger({
  icon,
  className,
  children,
  ...props
}: ComponentProps<typeof Radix.Trigger> & {
  /** In place of the arrows. */
  icon?: ReactNode
}) {
  return (
    <Radix.Trigger className={joinClasses("input", className)} {...useFieldControl(props)}>
      <span className="cut">{children}</span>
      {icon || <ChevronsUpDown aria-hidden />}
    </Radix.Trigger>
  )
}

export function SelectContent({ className, children, ...props }: ComponentProps<typeof Radix.Content>) {
  return (
    <Radix.Portal container={useDialogLayer()}>
      <Radix.Content
        position="popper"
        sideOffset={4}
        collisionPadding={8}
        className={joinClasses("menu floating select-list", className)}
        onKeyDownCapture={moveAtOnce}
        // The Enter that chooses would open the list again: its field has the keyboard before the key is done.
        onKeyDown={(event) => event.key === "Enter" && event.preventDefault()}
        onCloseAutoFocus={leaveFocus}
        {...props}
      >
        <CleanExit />
        <Radix.Viewport>{children}</Radix.Viewport>
      </Radix.Content>
    </Radix.Portal>
  )
}

/** One entry; its `value` is a text that is not empty. */
export function SelectItem({ className, children, ...props }: ComponentProps<typeof Radix.Item>) {
  return (
    <Radix.Item className={joinClasses("option", className)} {...props}>
      <Radix.ItemText>{children}</Radix.ItemText>
      <Radix.ItemIndicator className="ml-auto">
        <Check aria-hidden />
      </Radix.ItemIndicator>
    </Radix.Item>
  )
}

/** Entries under a heading. */
export function SelectGroup({ label, children }: { label: string; children: ReactNode }) {
  return (
    <Radix.Group>
      <Radix.Label className="px-2.5 pt-2 pb-1 font-semibold text-2xs text-muted-foreground uppercase tracking-wider">
        {label}
      </Radix.Label>
      {children}
    </Radix.Group>
  )
}

export function SelectSeparator({ className, ...props }: ComponentProps<typeof Radix.Separator>) {
  return <Radix.Separator className={joinClasses("menu-line", className)} {...props} />
}
