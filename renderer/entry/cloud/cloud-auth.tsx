/*
 * Lets the user choose between signing in and creating a cloud account, and offers a change of
 * mode as the way out. It sends no request itself; the two main buttons only navigate.
 */
import { Cloud, LogIn, UserPlus } from "lucide-react"
import { useNavigate } from "react-router"
import { Button } from "../../shell/kit/button.tsx"
import { ChangeModeButton } from "../../shell/profile/change-mode-button.tsx"
import { EntryFrame, EntryHeading } from "../entry-frame.tsx"

export function CloudAuth() {
  const navigate = useNavigate()
  // Signing in takes the focus, so pressing Enter at once leads to /login. Both routes are pushed
  // and not replaced, so going back returns to this choice.
  return (
    <EntryFrame>
      <EntryHeading icon={Cloud} title="Conectar a la nube">
        ¿Ya tienes cuenta o quieres crear una nueva?
      </EntryHeading>
      <div className="stack">
        <Button autoFocus size="lg" onClick={() => navigate("/login")}>
          <LogIn aria-hidden />
          Iniciar sesión
        </Button>
        <Button variant="outline" size="lg" onClick={() => navigate("/cloud-setup")}>
          <UserPlus aria-hidden />
          Crear cuenta nueva
        </Button>
      </div>
      <div className="ways-out">
        <ChangeModeButton />
      </div>
    </EntryFrame>
  )
}
