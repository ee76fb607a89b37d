import { useMutation } from "@tanstack/react-query"
import { ArrowLeft, Mail, MailCheck, Send } from "lucide-react"
import { type SubmitEvent, useState } from "react"
import { failureText } from "../../shell/http/api-error.ts"
import { Button } from "../../shell/kit/button.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Input } from "../../shell/kit/fields/input.tsx"
import { requestPasswordReset } from "../cloud/cloud-account.ts"
import { EntryHeading, ErrorBanner } from "../entry-frame.tsx"

const isEmailShape = (text: string) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text.trim())

const NOT_SENT = "No pudimos enviar el correo en este momento. Intenta de nuevo en unos minutos."

export function ForgotPasswordDialog({
  initialEmail = "",
  onClose,
}: {
  initialEmail?: string
  onClose: () => void
}) {
  const [email, setEmail] = useState(initialEmail)
  const {
    mutate,
    reset,
    error,
    isPending: sending,
    data: sentTo,
  } = useMutation({ mutationFn: requestPasswordReset })
  const canSend = isEmailShape(email) && !sending

  const submit = (event: SubmitEvent) => {
    event.preventDefault()
    if (canSend) mutate(email.trim())
  }

  if (sentTo) {
    return (
      <>
        <EntryHeading icon={MailCheck} title="Revisa tu correo">
          Enviamos un enlace a <strong className="address">{sentTo}</strong>. Ábrelo y Tendalix te llevará a
          escribir tu contraseña nueva.
        </EntryHeading>
        <div className="stack">
          <p className="note">El enlace vence en 2 horas. Si no lo ves, revisa la carpeta de spam.</p>
          <Button autoFocus variant="outline" size="lg" onClick={onClose}>
            <ArrowLeft aria-hidden />
            Volver a iniciar sesión
          </Button>
        </div>
      </>
    )
  }
  return (
    <>
      <EntryHeading icon={Mail} title="Recuperar contraseña">
        Escribe el correo de tu cuenta y te enviamos un enlace para crear una nueva.
      </EntryHeading>
      <form noValidate onSubmit={submit}>
        <Field label="Correo electrónico">
          <Input
            // A disabled field loses the focus; drawn anew, it has it again.
            key={String(sending)}
            autoFocus
            type="email"
            className="lg"
            placeholder="correo@minegocio.com"
            value={email}
            disabled={sending}
            onChange={(event) => {
              setEmail(event.target.value)
              reset()
            }}
          />
        </Field>
        <ErrorBanner text={error ? failureText(error, NOT_SENT) : ""} />
        <Button type="submit" size="lg" busy={sending} busyLabel="Enviando…" disabled={!canSend}>
          <Send aria-hidden />
          Enviar enlace
        </Button>
        <div className="links">
          <Button variant="link" disabled={sending} onClick={onClose}>
            <ArrowLeft aria-hidden />
            Volver a iniciar sesión
          </Button>
        </div>
      </form>
    </>
  )
}
