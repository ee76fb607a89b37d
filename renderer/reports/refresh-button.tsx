import { RefreshCw } from "lucide-react"
import { Button } from "../shell/kit/button.tsx"

/** Reads a report again. */
export const RefreshButton = ({ isFetching, onClick }: { isFetching: boolean; onClick: () => void }) => (
  <Button variant="outline" disabled={isFetching} onClick={onClick}>
    <RefreshCw aria-hidden className={isFetching ? "motion-safe:animate-spin" : undefined} />
    Actualizar
  </Button>
)
