/*
 * Tells the user to activate the new account by mail and moves on by itself after 15 seconds. One
 * timer lowers secondsLeft, from which both the bar and the label are derived, and a second effect
 * calls onGoToLogin at zero. The button calls the same function without waiting.
 */
import { ArrowRight, MailCheck } from "lucide-react"
import { useEffect, useEffectEvent, useState } from "react"
import { Button } from "../../shell/kit/button.tsx"
import { ProgressBar } from "../../shell/kit/figures/progress-bar.tsx"
import { EntryFrame, EntryHeading } from "../entry-frame.tsx"

const REDIRECT_SECONDS = 15

/**
 * Stops at zero, though the timer ticks on until unmount. The state then no longer changes, so the
 * effect that leaves does not run again.
 */
const tickCountdown = (seconds: number) => Math.max(seconds - 1, 0)

/**
 * In percent: 15 seconds left give 0, 12 give 20 and none give 100. The bar takes a fraction,
 * hence the division where it is drawn.
 */
const countdownProgress = (secondsLeft: number) => ((REDIRECT_SECONDS - secondsLeft) / REDIRECT_SECONDS) * 100

const countdownLabel = (secondsLeft: number) =>
  secondsLeft > 0 ? `Te llevamos al inicio de sesión en ${secondsLeft} s` : "Llevándote al inicio de sesión…"

export function RegistrationSuccess({ email, onGoToLogin }: { email: string; onGoToLogin: () => void }) {
  const [secondsLeft, setSecondsLeft] = useState(REDIRECT_SECONDS)
  // Calls the newest onGoToLogin without being a dependency, so a parent that passes a new
  // function on each render does not set the effect off.
  const leave = useEffectEvent(onGoToLogin)

  useEffect(() => {
    // Passing the function itself gives each tick the current count, so one interval serves the
    // whole countdown.
    const ticks = setInterval(() => setSecondsLeft(tickCountdown), 1000)
    return () => clearInterval(ticks)
  }, [])
  useEffect(() => {
    if (secondsLeft === 0) leave()
  }, [secondsLeft])

  return (
    <EntryFrame>
      <EntryHeading icon={MailCheck} title="Cuenta creada. Falta un paso">
        Te enviamos un correo a <strong className="address">{email}</strong>. Ábrelo y pulsa{" "}
        <strong>Activar mi cuenta</strong> para poder iniciar sesión.
      </EntryHeading>
      <div className="stack">
        <p className="note">
          ¿No lo ves? Revisa la carpeta de spam o correo no deseado. El enlace vence en 7 días.
        </p>
        <Button autoFocus size="lg" onClick={onGoToLogin}>
          Ir a iniciar sesión
          <ArrowRight aria-hidden />
        </Button>
        <div className="countdown">
          <ProgressBar thin value={countdownProgress(secondsLeft) / 100} ariaLabel="Espera" />
          <p aria-live="polite">{countdownLabel(secondsLeft)}</p>
        </div>
      </div>
    </EntryFrame>
  )
}
