import type { ReactNode } from "react"
import { Spinner } from "../kit/spinner.tsx"

/** Before a window has anything to show. */
export const WaitingMessage = ({ children }: { children: ReactNode }) => (
  <div className="grid h-screen place-content-center justify-items-center gap-3 text-muted-foreground">
    <Spinner className="size-6" />
    <span role="status">{children}</span>
  </div>
)
