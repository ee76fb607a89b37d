/*
 * Asks for a PostgreSQL password during the boot, in one of two variants picked by the request's
 * reason. A new password is checked for length and typed twice, while the administrator's existing
 * one is passed on without a check. What is typed stays in local state until the form is submitted
 * to the caller.
 */
import { KeyRound } from "lucide-react"
import { type SubmitEvent, useState } from "react"
import type { CredentialsRequest } from "../../../common/machine/boot.ts"
import { Button } from "../../shell/kit/button.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { PasswordInput } from "../../shell/kit/fields/password-input.tsx"

/** For a new password only: the administrator's is whatever it is. */
const MIN_LENGTH = 4

/**
 * Every reason other than "new-app-password" gets the administrator's wording. A hint from the
 * request replaces the standard description; an empty hint falls back to it. isNew also governs
 * the second field and the checks in submit.
 */
const getRequestCopy = ({ reason, hint }: CredentialsRequest) =>
  reason === "new-app-password"
    ? {
        title: "Crea la contraseña del usuario tendalix",
        description:
          hint || "Se usará para que la aplicación se conecte a PostgreSQL. Anótala en un lugar seguro.",
        placeholder: "Nueva contraseña",
        isNew: true,
      }
    : {
        title: "Contraseña del administrador de PostgreSQL",
        description: hint || "Solo se usa una vez para crear el usuario y la base de datos.",
        placeholder: "Contraseña admin",
        isNew: false,
      }

export function BootCredentialsForm({
  request,
  onSubmit,
  onUseBundled,
}: {
  request: CredentialsRequest
  /**
   * The confirmation is left out for the administrator's password, so its absence tells the two
   * variants apart.
   */
  onSubmit: (password: string, confirmPassword?: string) => void
  onUseBundled: () => void
}) {
  const { title, description, placeholder, isNew } = getRequestCopy(request)
  const [password, setPassword] = useState("")
  const [confirmation, setConfirmation] = useState("")
  const [revealed, setRevealed] = useState(false)
  const [error, setError] = useState("")

  const submit = (event: SubmitEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault()
    // The first rule that fails is the one reported: "abc" with no confirmation is told about the
    // length, "abcd" against "abce" about the mismatch. Only when both hold is the password handed
    // on.
    if (!isNew) onSubmit(password)
    else if (password.length < MIN_LENGTH) setError(`Mínimo ${MIN_LENGTH} caracteres.`)
    else if (confirmation !== password) setError("Las contraseñas no coinciden.")
    else onSubmit(password, confirmation)
  }
  // Both password fields take these, and the single revealed flag makes them show or hide their
  // text together.
  const shared = {
    className: "font-mono",
    autoComplete: "new-password",
    show: revealed,
    onToggle: () => setRevealed(!revealed),
  }

  // The alert line is rendered even when empty and has a minimum height, so a message does not
  // push the form about.
  return (
    <form className="boot-panel due" aria-labelledby="boot-question" onSubmit={submit}>
      <KeyRound aria-hidden />
      <div>
        <h2 id="boot-question">{title}</h2>
        <p className="quiet">{description}</p>
        <div className="mt-3 flex items-end gap-3">
          <Field label="Contraseña" className="min-w-0 flex-1">
            <PasswordInput
              {...shared}
              autoFocus
              placeholder={placeholder}
              value={password}
              onChange={(event) => setPassword(event.target.value)}
            />
          </Field>
          {isNew && (
            <Field label="Confirmar contraseña" className="min-w-0 flex-1">
              <PasswordInput
                {...shared}
                placeholder="Repite la contraseña"
                value={confirmation}
                onChange={(event) => setConfirmation(event.target.value)}
              />
            </Field>
          )}
          {request.canUseBundled && (
            <Button variant="outline" onClick={onUseBundled}>
              Usar el PostgreSQL incluido
            </Button>
          )}
          <Button type="submit">Continuar</Button>
        </div>
        <p role="alert" className="is-bad mt-1.5 min-h-4 font-mono text-xs">
          {error}
        </p>
      </div>
    </form>
  )
}
