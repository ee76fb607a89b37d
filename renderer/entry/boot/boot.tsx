/*
 * Draws the boot screen from what useBootSequence returns and keeps no state itself. The header
 * and the log of steps are shown throughout, while the phase decides what follows them: the
 * password form, an error panel or the closing message. Their buttons lead straight back to the
 * hook's functions, whose effect comes back as a new state.
 */
import { CircleAlert, CircleCheck, RotateCw, X } from "lucide-react"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Logo } from "../../shell/kit/logo.tsx"
import { BootCredentialsForm } from "./boot-credentials-form.tsx"
import { BootLog } from "./boot-log.tsx"
import type { BootErrorInfo, BootPhase, BootStepEntry } from "./boot-state.ts"
import { useBootSequence } from "./use-boot-sequence.ts"

/** A server prepares its database; this screen follows, and asks for what only a person knows. */
export function Boot() {
  const { state, submitCredentials, retry, useBundled, quitApp } = useBootSequence()
  const { phase, steps, credentialsRequest, fatalError, abortReason } = state
  // An abort leaves only a reason in the state, so it is shaped into an error here: without a
  // step, and not retryable, which leaves closing as the one way on. Going by the phase also keeps
  // an old fatalError out of sight once the boot is running again.
  const error: BootErrorInfo | null =
    phase === "aborted"
      ? { stepId: null, message: abortReason || "Arranque cancelado.", retryable: false }
      : phase === "error"
        ? fatalError
        : null

  // The key gives each reason a form of its own. Without it, an administrator's password already
  // typed would still stand in the field when the next question asks for a new one.
  return (
    <main className="boot">
      <BootHeader phase={phase} />
      <BootLog steps={steps} />
      {phase === "awaiting-credentials" && credentialsRequest && (
        <BootCredentialsForm
          key={credentialsRequest.reason}
          request={credentialsRequest}
          onSubmit={submitCredentials}
          onUseBundled={useBundled}
        />
      )}
      {error && (
        <BootErrorPanel
          error={error}
          failingStep={steps.find(({ id }) => id === error.stepId)}
          onRetry={retry}
          onUseBundled={useBundled}
          onQuit={quitApp}
        />
      )}
      {phase === "complete" && <BootCompletePanel />}
    </main>
  )
}

/**
 * The constant assertions keep each tone a literal type instead of a plain string.
 */
function getStatusVisual(phase: BootPhase) {
  if (phase === "complete") return { label: "LISTO", tone: "good", pulses: false } as const
  if (phase === "error") return { label: "ERROR", tone: "bad", pulses: false } as const
  // The boot is unfinished while a person is being asked, so this badge pulses, unlike those for
  // an error or the end.
  if (phase === "awaiting-credentials")
    return { label: "ESPERANDO ENTRADA", tone: "due", pulses: true } as const
  return { label: "EN PROGRESO", tone: "good", pulses: true } as const
}

function BootHeader({ phase }: { phase: BootPhase }) {
  const { label, tone, pulses } = getStatusVisual(phase)
  // With the status role, the badge is announced by screen readers when a new phase changes its
  // label.
  return (
    <header>
      <Logo className="size-10" />
      <div className="flex-1">
        <p className="overline-text">TENDALIX</p>
        <h1>Preparando el sistema</h1>
      </div>
      <Badge caps tone={tone} role="status" className={pulses ? "pulses" : undefined}>
        {label}
      </Badge>
    </header>
  )
}

/**
 * Serves both failures and aborts; what the error says of itself decides which buttons appear
 * besides the one for closing.
 */
function BootErrorPanel({
  error,
  failingStep,
  onRetry,
  onUseBundled,
  onQuit,
}: {
  error: BootErrorInfo
  /**
   * Undefined when the error names no step or one that is not listed; the line above the message
   * is then left out.
   */
  failingStep: BootStepEntry | undefined
  onRetry: () => void
  onUseBundled: () => void
  onQuit: () => void
}) {
  // Only the texts stand inside the alert, so the buttons are not read out with them. The message
  // keeps its line breaks, and a long one scrolls within the panel instead of pushing the buttons
  // away. A retry button takes the focus as it appears, so Enter is enough to try again.
  return (
    <section className="boot-panel bad">
      <CircleAlert aria-hidden />
      <div>
        <div role="alert" className="max-h-32 overflow-y-auto whitespace-pre-line wrap-anywhere">
          {failingStep && <p className="overline-text">{failingStep.label}</p>}
          <p className="font-mono text-sm">{error.message}</p>
          {error.hint && <p className="quiet mt-1 text-xs">{error.hint}</p>}
        </div>
        {error.canUseBundled && (
          <Button variant="outline" className="mt-2" onClick={onUseBundled}>
            Usar el PostgreSQL incluido
          </Button>
        )}
      </div>
      <Button variant="outline" onClick={onQuit}>
        <X aria-hidden />
        Cerrar
      </Button>
      {error.retryable && (
        <Button autoFocus variant="destructive" onClick={onRetry}>
          <RotateCw aria-hidden />
          Reintentar
        </Button>
      )}
    </section>
  )
}

/**
 * Offers nothing to press, because the hook acknowledges the end by itself as soon as the phase is
 * "complete".
 */
function BootCompletePanel() {
  return (
    <section className="boot-panel good">
      <CircleCheck aria-hidden />
      <div>
        <h2>Todo listo</h2>
        <p className="quiet">Abriendo la aplicación…</p>
      </div>
    </section>
  )
}
