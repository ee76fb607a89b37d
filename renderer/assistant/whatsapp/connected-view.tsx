/*
 * Shows the linked account with a button to log out, and below it a form that sends a test
 * message. Everything is controlled from outside: the number, the busy flags and the countdown
 * come in as props, and typing, sending and logging out go back through callbacks. Nothing here
 * counts down, so the caller has to bring `cooldown` to 0 before another message can be sent.
 */
import { CircleCheck, LogOut, Send } from "lucide-react"
import { SettingsCard } from "../../settings/settings-card.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Input } from "../../shell/kit/fields/input.tsx"
import { describeLinkedAccount } from "./linked-number.ts"

/** The linked account, and a message that proves the link. */
export function ConnectedView({
  phone,
  name,
  number,
  onNumberChange,
  onSend,
  sending,
  cooldown,
  onLogout,
  loggingOut,
}: {
  phone: string
  /**
   * Without a name the card shows the number alone.
   */
  name?: string
  /** Where the test message goes. */
  number: string
  onNumberChange: (number: string) => void
  /**
   * Gets no argument: the caller sends the `number` it holds. That is the text as typed, since the
   * blank check below trims only for itself.
   */
  onSend: () => void
  sending: boolean
  /** Seconds until the next test message. */
  cooldown: number
  onLogout: () => void
  loggingOut: boolean
}) {
  // The disabled submit button also blocks Enter in the field, so a number of mere spaces or a
  // running `cooldown` stops both ways of sending. At 41 the button reads "Espera 41s".
  return (
    <>
      <SettingsCard
        icon={CircleCheck}
        title="Conectado"
        description={describeLinkedAccount({ phone, name })}
        tone="good"
        className="is-live"
        control={
          <Button variant="outline" className="rose" busy={loggingOut} onClick={onLogout}>
            <LogOut aria-hidden />
            Cerrar sesión
          </Button>
        }
      />
      <SettingsCard
        icon={Send}
        title="Enviar mensaje de prueba"
        description="Escribe un número y te enviaremos un mensaje genérico para comprobar la conexión."
      >
        <form
          className="test-message"
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and load the page anew.
            event.preventDefault()
            onSend()
          }}
        >
          <Field label="Número de destino">
            <Input
              type="tel"
              inputMode="numeric"
              placeholder="Ej: 3001234567"
              value={number}
              onChange={(event) => onNumberChange(event.target.value)}
            />
          </Field>
          <Button
            type="submit"
            busy={sending}
            busyLabel="Enviando…"
            disabled={cooldown > 0 || !number.trim()}
          >
            <Send aria-hidden />
            {cooldown > 0 ? `Espera ${cooldown}s` : "Enviar mensaje de prueba"}
          </Button>
        </form>
        <p className="quiet text-sm">
          Para evitar bloqueos de WhatsApp, el botón se inhabilita 1 minuto después de cada envío.
        </p>
      </SettingsCard>
    </>
  )
}
