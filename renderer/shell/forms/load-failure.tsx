import { failureText } from "../http/api-error.ts"
import { Alert } from "../kit/alert.tsx"
import { Button } from "../kit/button.tsx"

/** Stands where a list should be, so that a failed read never looks like an empty catalogue. */
export const LoadFailure = ({
  what,
  error,
  onRetry,
}: {
  what: string
  error: unknown
  onRetry: () => void
}) => (
  <Alert variant="destructive" className="items-center">
    <div className="flex items-center justify-between gap-3">
      No se pudo cargar {what}. {failureText(error, "")}
      <Button variant="outline" size="sm" onClick={() => onRetry()}>
        Reintentar
      </Button>
    </div>
  </Alert>
)
