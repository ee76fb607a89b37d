import type { ReactNode } from "react"
import { CleanExit } from "../layers/clean-exit.tsx"

/** What can be done with the selected rows. It floats over the page, which keeps room for it below its last row. */
export const BulkBar = ({ ariaLabel, children }: { ariaLabel: string; children: ReactNode }) => (
  <div className="bulk-room">
    <div className="bulk" role="toolbar" aria-label={ariaLabel}>
      <CleanExit />
      {children}
    </div>
  </div>
)
