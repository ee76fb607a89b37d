import { TriangleAlert } from "lucide-react"
import { ChangeModeButton } from "../profile/change-mode-button.tsx"
import { FullWindowMessage } from "../routing/full-window-message.tsx"

export function ProfileError({ text }: { text: string }) {
  return (
    <FullWindowMessage icon={TriangleAlert} title="Error de perfil" actions={<ChangeModeButton />}>
      {text}
    </FullWindowMessage>
  )
}
