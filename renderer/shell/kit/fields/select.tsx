import { Check, ChevronsUpDown } from "lucide-react"
import { Select as Radix } from "radix-ui"
import { type ComponentProps, type FocusEvent, type KeyboardEvent, type ReactNode, useRef } from "react"
import { joinClasses } from "../join-classes.ts"
import { CleanExit, leaveFocus } from "../layers/clean-exit.tsx"
import { useDialogLayer } from "../layers/dialog-layer.tsx"
import { moveAtOnce } from "../move-at-once.ts"
import { useFieldControl } from "./field.tsx"
import { useEnterAfterChoice } from "./use-enter-after-choice.ts"

export const Select = Radix.Root
export const SelectValue = Radix.Value

/** Closed, the list chooses by what is typed: by a name's first letters, but not by the digits of a scanned code. */
const ignoreDigits = (event: KeyboardEvent) => /^\d$/.test(event.key) && event.preventDefault()

export function SelectTrigger({ className, children, ...props }: ComponentProps<typeof Radix.Trigger>) {
  const { onKeyDown, ...afterList } = useEnterAfterChoice()
  return (
    <Radix.Trigger
      className={joinClasses("input", className)}
      // Radix opens the list without it, and the keyboard would be back in the field before.
      onPointerDown={({ currentTarget }) => currentTarget.focus()}
      {...afterList}
      onKeyDown={(event) => {
        ignoreDigits(event)
        onKeyDown(event)
      }}
      {...useFieldControl(props)}
    >
      <span className="cut">{children}</span>
      <ChevronsUpDown aria-hidden />
    </Radix.Trigger>
  )
}

/** Whoever knows the list may be done before its entries have been read: their keys wait for the first one. */
function useEarlyKeys() {
  const early = useRef<string[]>([])
  return {
    onKeyDownCapture: (event: KeyboardEvent<HTMLElement>) => {
      if (event.currentTarget.querySelector("[role=option]")) moveAtOnce(event)
      else early.current.push(event.key)
    },
    onFocus: ({ target, currentTarget }: FocusEvent) => {
      const keys = early.current.splice(0)
      // Empty, the list itself has the focus.
      if (target === currentTarget) return
      for (const key of keys) {
        document.activeElement!.dispatchEvent(
          new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true }),
        )
      }
    },
  }
}

export function SelectContent({ className, children, ...props }: ComponentProps<typeof Radix.Content>) {
  return (
    <Radix.Portal container={useDialogLayer()}>
      <Radix.Content
        position="popper"
        sideOffset={4}
        collisionPadding={8}
        className={joinClasses("menu floating select-list", className)}
        {...useEarlyKeys()}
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

/** Under the entries, for those who miss one. It makes the list no wider. */
export const SelectNote = ({ children }: { children: ReactNode }) => (
  <p className="quiet mt-1 w-0 min-w-full border-t px-2.5 pt-2 pb-1 text-xs">{children}</p>
)

export function SelectSeparator({ className, ...props }: ComponentProps<typeof Radix.Separator>) {
  return <Radix.Separator className={joinClasses("menu-line", className)} {...props} />
}
