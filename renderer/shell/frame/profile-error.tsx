import { TriangleAlert } from "lucide-react"
import { Button } from "../kit/button.tsx"
import { useAppMode } from "../profile/app-mode.ts"
import { FullWindowMessage } from "../routing/full-window-message.tsx"

export function ProfileError({ text }: { text: string }) {
  const mode = useAppMode()
  // A server stays what it is: the other tills of the shop work on it.
  const canChangeMode = mode === "client" || mode === "cloud"
  return (
    <FullWindowMessage
      icon={TriangleAlert}
      title="Error de perfil"
      actions={
        canChangeMode && (
          <Button variant="link" onClick={() => window.api?.config.backToModeSelect()}>
            Cambiar modo de operación
          </Button>
        )
      }
    >
      {text}
    </FullWindowMessage>
  )
}
