import { X } from "lucide-react"
import { Dialog as Radix } from "radix-ui"
import type { ComponentProps } from "react"
import { joinClasses } from "../join-classes.ts"
import { CleanExit, leaveFocus } from "./clean-exit.tsx"
import { startInside } from "./dialog.tsx"
import { DialogLayer } from "./dialog-layer.tsx"
import { useOpeningClickGuard } from "./opening-click-guard.ts"

/** A panel that slides in from the right edge. It stands inside a `Dialog` in place of `DialogContent`. */
export function SheetContent({
  closeLabel = "Close",
  className,
  children,
  ...props
}: ComponentProps<typeof Radix.Content> & { closeLabel?: string }) {
  const { ref, onPointerDownOutside, ...clicks } = useOpeningClickGuard()
  return (
    <Radix.Portal>
      <Radix.Overlay ref={ref} className="scrim" {...clicks} />
      <Radix.Content
        aria-describedby={undefined}
        className={joinClasses("drawer", className)}
        onPointerDownOutside={onPointerDownOutside}
        onOpenAutoFocus={startInside}
        onCloseAutoFocus={leaveFocus}
        {...clicks}
        {...props}
      >
        <CleanExit />
        <DialogLayer>{children}</DialogLayer>
        <Radix.Close className="close">
          <X aria-hidden />
          <span className="sr">{closeLabel}</span>
        </Radix.Close>
      </Radix.Content>
    </Radix.Portal>
  )
}
