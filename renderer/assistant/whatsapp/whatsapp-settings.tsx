/*
 * Picks one view by the connection status: the connected account, a QR code to scan, an error with
 * a retry, or the offer to generate a code. Any other status shows as waiting. The typed number,
 * the cooldown and both running flags live here, above the views, and the connected view gets them
 * as props together with the handlers. Nothing of this mounts until the agreement gate renders its
 * children.
 */
import { MessageCircle, QrCode, RefreshCw } from "lucide-react"
import { useState } from "react"
import { SettingsCard } from "../../settings/settings-card.tsx"
import { Waiting } from "../../shell/forms/fresh-read.tsx"
import { useRunning } from "../../shell/forms/use-running.ts"
import { Alert } from "../../shell/kit/alert.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { useAlerts } from "../../shell/kit/layers/alerts.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { useCooldown } from "../../shell/use-cooldown.ts"
import { useWhatsapp } from "../../shell/use-whatsapp.ts"
import { AgreementGate } from "./agreement/agreement-gate.tsx"
import { ConnectedView } from "./connected-view.tsx"
import { QrView } from "./qr-view.tsx"

/**
 * Applies after a successful test whose reply names no pause of its own; it shows as 60 seconds.
 */
const TEST_PAUSE_MS = 60_000
/**
 * Rounds up, so the countdown never ends before the pause does: 1,200 ms gives 2 seconds.
 */
const inSeconds = (milliseconds: number) => Math.ceil(milliseconds / 1000)

export const WhatsappTab = () => (
  <AgreementGate agreementKey="whatsapp_liability_disclaimer">
    <WhatsappSettings />
  </AgreementGate>
)

/** Links the business's WhatsApp account to this machine, proves the link and ends it. */
function WhatsappSettings() {
  const { state, connect, logout, sendTest } = useWhatsapp()
  const [number, setNumber] = useState("")
  const [cooldown, setCooldown] = useCooldown()
  const [sending, runSend] = useRunning()
  const [loggingOut, runLogout] = useRunning()
  const { toast, swal } = useAlerts()

  const send = () => {
    // Refuses by itself a blank number and a running cooldown, however the view draws its button.
    if (!number.trim() || cooldown > 0) return
    void runSend(async () => {
      const reply = await sendTest(number.trim())
      if (reply.success) toast.fire({ icon: "success", title: "Mensaje de prueba enviado" })
      else toast.fire({ icon: "error", title: reply.error || "No se pudo enviar el mensaje" })
      // A pause named by the reply wins, even 0 after a success, because ?? replaces only a
      // missing value. A failure with 30,000 ms starts 30 seconds; a failure without one gives 0,
      // so another try is possible at once.
      const pause = reply.retryAfterMs ?? (reply.success ? TEST_PAUSE_MS : 0)
      if (pause) setCooldown(inSeconds(pause))
    })
  }

  // The question is asked outside runLogout, so the logout counts as running only once it is
  // confirmed, not while the dialog is open.
  const askAndLogOut = async () => {
    const { isConfirmed } = await swal.fire({
      icon: "warning",
      title: "Cerrar sesión de WhatsApp",
      text: "Se desvinculará la cuenta y tendrás que volver a escanear el QR para conectarla de nuevo.",
      confirmText: "Cerrar sesión",
      cancelText: "Cancelar",
      destructive: true,
    })
    if (!isConfirmed) return
    await runLogout(async () => {
      // Awaited before the toast: if the logout rejects, no success is announced.
      await logout()
      toast.fire({ icon: "success", title: "Sesión de WhatsApp cerrada" })
    })
  }

  return (
    <>
      <SettingsCard
        icon={MessageCircle}
        title="WhatsApp"
        description="Conecta tu cuenta de WhatsApp escaneando el código QR desde tu teléfono. Úsala con un número de confianza y evita envíos masivos para cuidar tu cuenta."
      />
      {state.status === "connected" ? (
        <ConnectedView
          phone={state.phone}
          name={state.name}
          number={number}
          onNumberChange={setNumber}
          onSend={send}
          sending={sending}
          cooldown={cooldown}
          onLogout={askAndLogOut}
          loggingOut={loggingOut}
        />
      ) : (
        <div className="settings-card">
          {state.status === "qr" ? (
            <QrView
              qr={state.qr}
              title="Escanea este código con tu WhatsApp"
              phone="tu teléfono"
              waiting="El código se actualiza automáticamente. Esperando a que escanees…"
            />
          ) : state.status === "error" ? (
            <>
              <Alert variant="destructive">{state.message}</Alert>
              <Button variant="outline" className="justify-self-start" onClick={connect}>
                <RefreshCw aria-hidden />
                Reintentar
              </Button>
            </>
          ) : state.status === "disconnected" ? (
            <ReportEmptyState
              icon={QrCode}
              title="No hay ninguna cuenta conectada"
              hint="Genera un código QR para vincular tu WhatsApp."
              action={
                <Button onClick={connect}>
                  <QrCode aria-hidden />
                  Generar código QR
                </Button>
              }
            />
          ) : (
            <Waiting>Conectando con WhatsApp…</Waiting>
          )}
        </div>
      )}
    </>
  )
}
