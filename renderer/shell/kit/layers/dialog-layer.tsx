import { createContext, type ReactNode, use, useState } from "react"

const DialogLayerContext = createContext<HTMLElement | null>(null)

/**
 * Where lists and panels opened from here are drawn: inside the dialog around them, so that they keep
 * the focus, scroll and stay clickable above it; without a dialog, in the page.
 */
export const useDialogLayer = () => use(DialogLayerContext)

export function DialogLayer({ children }: { children: ReactNode }) {
  const [layer, setLayer] = useState<HTMLElement | null>(null)
  return (
    <DialogLayerContext value={layer}>
      {children}
      <div ref={setLayer} className="contents" />
    </DialogLayerContext>
  )
}
