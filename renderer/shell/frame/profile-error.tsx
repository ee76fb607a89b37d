/*
 * Fills the window with a failure's text and two ways on: trying again, or the button for changing
 * mode. A retry runs as a transition, and its pending state drives the button.
 */
import { RotateCw, TriangleAlert } from "lucide-react"
import { useTransition } from "react"
import { Button } from "../kit/button.tsx"
import { ChangeModeButton } from "../profile/change-mode-button.tsx"
import { FullWindowMessage } from "../routing/full-window-message.tsx"

/** Most often a till that was switched on before its server. */
export function ProfileError({ text, onRetry }: { text: string; onRetry: () => Promise<unknown> }) {
  // Pending lasts until the promise of `onRetry` settles, so the action must await it: without
  // that the button would stop being busy at once.
  const [isRetrying, retry] = useTransition()
  return (
    <FullWindowMessage
      icon={TriangleAlert}
      title="Error de perfil"
      actions={
        <>
          <Button
            autoFocus
            variant="outline"
            busy={isRetrying}
            onClick={() => retry(async () => void (await onRetry()))}
          >
            <RotateCw aria-hidden />
            Reintentar
          </Button>
          <ChangeModeButton />
        </>
      }
    >
      {text}
    </FullWindowMessage>
  )
}
