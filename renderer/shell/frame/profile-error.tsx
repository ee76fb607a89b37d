import { RotateCw, TriangleAlert } from "lucide-react"
import { useTransition } from "react"
import { Button } from "../kit/button.tsx"
import { Spinner } from "../kit/spinner.tsx"
import { ChangeModeButton } from "../profile/change-mode-button.tsx"
import { useProfileStore } from "../profile/profile-store.ts"
import { FullWindowMessage } from "../routing/full-window-message.tsx"

/** Most often a till that was switched on before its server. */
export function ProfileError({ text }: { text: string }) {
  const fetchProfile = useProfileStore((store) => store.fetchProfile)
  const [isRetrying, retry] = useTransition()
  return (
    <FullWindowMessage
      icon={TriangleAlert}
      title="Error de perfil"
      actions={
        <>
          {/* Never disabled: it would lose the focus, and Enter could not try again. */}
          <Button autoFocus variant="outline" onClick={() => isRetrying || retry(fetchProfile)}>
            {isRetrying ? <Spinner /> : <RotateCw aria-hidden />}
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
