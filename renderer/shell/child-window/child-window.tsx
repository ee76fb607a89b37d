import type { ReactNode } from "react"
import { WaitingMessage } from "../frame/waiting-message.tsx"
import { useLoadProfile } from "../profile/profile.ts"

/**
 * The page of a window that shows a single view, such as one ticket. While there is nothing to show yet it
 * says what it waits for ("Cargando venta..."), unless the view does so itself. The view's own controls close the window.
 */
export function ChildWindow({ waiting, children }: { waiting?: string; children: ReactNode }) {
  useLoadProfile()
  return (
    <div className="h-screen overflow-hidden bg-card">
      {children || <WaitingMessage>{waiting}</WaitingMessage>}
    </div>
  )
}
