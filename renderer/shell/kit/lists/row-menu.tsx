import { Ellipsis } from "lucide-react"
import { type ReactNode, useRef, useState } from "react"
import { IconButton } from "../icon-button.tsx"
import { FloatingPanel } from "../layers/floating-panel.tsx"

/** The three dots at the end of a row, over `MenuItem`s. */
export function RowMenu({
  label,
  menuLabel = label,
  children,
}: {
  label: string
  menuLabel?: string
  children: ReactNode
}) {
  // Undecided until the first click: a row that only scrolls past builds no menu.
  const [open, setOpen] = useState<boolean>()
  const trigger = useRef<HTMLButtonElement>(null)
  return (
    <>
      <IconButton
        icon={Ellipsis}
        ref={trigger}
        label={label}
        aria-haspopup="menu"
        aria-expanded={open ?? false}
        // The second click of a double click would close it again.
        onClick={({ detail }) => detail < 2 && setOpen(!open)}
      />
      {open !== undefined && (
        <FloatingPanel
          open={open}
          anchorRef={trigger}
          onClose={() => setOpen(false)}
          align="end"
          offset={6}
          ariaLabel={menuLabel}
        >
          {children}
        </FloatingPanel>
      )}
    </>
  )
}
