import { useMutation } from "@tanstack/react-query"
import { Circle, CircleCheck, KeyRound, ShieldCheck } from "lucide-react"
import { type SubmitEvent, useState } from "react"
import { useLocation, useNavigate } from "react-router"
import { failureText } from "../../shell/http/api-error.ts"
import { Button } from "../../shell/kit/button.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Input } from "../../shell/kit/fields/input.tsx"
import { PasswordInput } from "../../shell/kit/fields/password-input.tsx"
import { EntryFrame, EntryHeading, ErrorBanner } from "../entry-frame.tsx"
import { confirmError, isPasswordValid, passwordRuleStates } from "../password-rules.ts"
import { resetPassword } from "./cloud-account.ts"

const tokenFromSearch = (query: string) => new URLSearchParams(query).get("token")?.trim() ?? ""

/** Where the link of a recovery e-mail leads. */
export function ResetPassword() {
  const navigate = useNavigate()
  const [token] = useState(tokenFromSearch(useLocation().search))
  const [done, setDone] = useState(false)
  const goToLogin = () => navigate("/login")

  if (done) {
    return (
      <EntryFrame>
        <EntryHeading icon={ShieldCheck} title="Contraseña actualizada">
          Ya puedes iniciar sesión con tu contraseña nueva. Te enviamos un correo confirmando el cambio.
        </EntryHeading>
        <div className="stack">
          <Button autoFocus size="lg" onClick={goToLogin}>
            Ir a iniciar sesión
          </Button>
        </div>
      </EntryFrame>
    )
  }
  return (
    <EntryFrame>
      <EntryHeading icon={KeyRound} title="Crea tu contraseña nueva">
        Escríbela dos veces para confirmar que no hubo un error de tecleo.
      </EntryHeading>
      {token ? (
        <NewPasswordForm token={token} onDone={() => setDone(true)} onCancel={goToLogin} />
      ) : (
        <div className="stack">
          <ErrorBanner text="Este enlace no trae el código de recuperación. Ábrelo directamente desde el correo que te enviamos." />
        </div>
      )}
    </EntryFrame>
  )
}

function NewPasswordForm({
  token,
  onDone,
  onCancel,
}: {
  token: string
  onDone: () => void
  onCancel: () => void
}) {
  const [password, setPassword] = useState("")
  const [confirmation, setConfirmation] = useState("")
  const [showPassword, setShowPassword] = useState(false)
  const [tried, setTried] = useState(false)
  const { mutate, error, isPending: saving } = useMutation({ mutationFn: resetPassword, onSuccess: onDone })
  const mismatch = confirmError(password, confirmation)

  const submit = (event: SubmitEvent) => {
    event.preventDefault()
    setTried(true)
    if (isPasswordValid(password) && !mismatch && !saving) mutate({ token, password })
  }

  return (
    <form noValidate onSubmit={submit}>
      <Field label="Contraseña nueva">
        <PasswordInput
          autoFocus
          autoComplete="new-password"
          aria-describedby="password-rules"
          aria-invalid={tried && !isPasswordValid(password)}
          value={password}
          disabled={saving}
          show={showPassword}
          onToggle={() => setShowPassword(!showPassword)}
          onChange={(event) => setPassword(event.target.value)}
        />
        <ul id="password-rules" className="password-rules">
          {passwordRuleStates(password).map(({ key, label, ok }) => (
            <li key={key} data-met={ok}>
              {ok ? <CircleCheck role="img" aria-label="Cumplido:" /> : <Circle aria-hidden />}
              {label}
            </li>
          ))}
        </ul>
      </Field>
      <Field label="Confirmar contraseña" error={tried && mismatch}>
        <Input
          type={showPassword ? "text" : "password"}
          autoComplete="new-password"
          spellCheck={false}
          placeholder="••••••••"
          value={confirmation}
          disabled={saving}
          onChange={(event) => setConfirmation(event.target.value)}
        />
      </Field>
      <ErrorBanner
        text={error ? failureText(error, "No pudimos cambiar la contraseña. Intenta de nuevo.") : ""}
      />
      <Button type="submit" size="lg" busy={saving} busyLabel="Guardando…">
        Cambiar mi contraseña
      </Button>
      <div className="links">
        <Button variant="link" disabled={saving} onClick={onCancel}>
          Cancelar y volver
        </Button>
      </div>
    </form>
  )
}
