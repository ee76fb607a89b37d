import { SERVER_AWAY } from "../../../common/refusal-codes.ts"
import { failureText } from "../http/api-error.ts"
import { Alert } from "../kit/alert.tsx"
import { Button } from "../kit/button.tsx"

/** `what` follows "No se pudo cargar"; `text` is a whole sentence in place of that. */
export type Unread = { what: string; text?: undefined } | { what?: undefined; text: string }

/** Stands where the data would, so that a failed read never passes for an empty list or a zero. */
export const LoadFailure = ({
  what,
  text = `No se pudo cargar ${what}.`,
  error,
  onRetry,
}: Unread & { error: unknown; onRetry: () => void }) => {
  const said = failureText(error, "")
  return (
    <Alert variant="destructive" className="items-center">
      <div className="flex items-center justify-between gap-3">
        {text} {said === SERVER_AWAY && text.includes("conexión") ? "" : said}
        <Button variant="outline" size="sm" onClick={() => onRetry()}>
          Reintentar
        </Button>
      </div>
    </Alert>
  )
}
