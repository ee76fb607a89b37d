import { Dialog as Radix } from "radix-ui"
import type { ComponentProps } from "react"
import { joinClasses } from "../join-classes.ts"
import { ModalPanel } from "./dialog.tsx"
import { useStrayClicks } from "./stray-clicks.ts"

/** A panel that slides in from the right edge. It stands inside a `Dialog` in place of `DialogContent`. */
export function SheetContent({ className, ...props }: ComponentProps<typeof ModalPanel>) {
  const { ref, onPointerDownOutside, ...clicks } = useStrayClicks()
  return (
    <Radix.Portal>
      <Radix.Overlay ref={ref} className="scrim" {...clicks} />
      <ModalPanel
        className={joinClasses("drawer", className)}
        onPointerDownOutside={onPointerDownOutside}
        {...clicks}
        {...props}
      />
    </Radix.Portal>
  )
}
