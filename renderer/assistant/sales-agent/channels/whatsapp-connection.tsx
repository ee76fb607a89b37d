/*
 * Shows the state of the WhatsApp link and offers the action that fits it. WhatsappConnection
 * reads the state and the connect function from useWhatsapp and hands both to ConnectionView,
 * which picks its view by state.status. Nothing here connects by itself: connect runs on a click,
 * offered after an error or while disconnected. botEnabled changes the wording of the connected
 * view and has no effect on the link.
 */
import { CircleCheck } from "lucide-react"
import type { WhatsappStatus } from "../../../../common/whatsapp.ts"
import { Button } from "../../../shell/kit/button.tsx"
import { Spinner } from "../../../shell/kit/spinner.tsx"
import { useWhatsapp } from "../../../shell/use-whatsapp.ts"
import { describeLinkedAccount } from "../../whatsapp/linked-number.ts"
import { QrView } from "../../whatsapp/qr-view.tsx"

/** The link that the agent answers over: the one of this machine, which it starts. */
export function WhatsappConnection({ botEnabled }: { botEnabled: boolean }) {
  const { state, connect } = useWhatsapp()
  return (
    <div className="link-state">
      <ConnectionView state={state} botEnabled={botEnabled} onConnect={connect} />
    </div>
  )
}

function ConnectionView({
  state,
  botEnabled,
  onConnect,
}: {
  state: WhatsappStatus
  botEnabled: boolean
  onConnect: () => void
}) {
  // The status tells the members of WhatsappStatus apart, so state.qr and state.message can be
  // read just inside their own case.
  switch (state.status) {
    case "connected":
      return (
        <>
          <CircleCheck aria-hidden className="is-good" />
          <p>
            <strong>Conectado · {describeLinkedAccount(state)}</strong>
            <small>
              {botEnabled
                ? "El asistente responde los mensajes que lleguen a este número."
                : "Activa el asistente abajo para que empiece a responder."}{" "}
              Es la misma sesión de Configuraciones → WhatsApp.
            </small>
          </p>
        </>
      )
    // There is no button in this state: the next step happens on the phone, and the view changes
    // when the hook reports another status.
    case "qr":
      return (
        <QrView
          qr={state.qr}
          title="Escanea este código con el WhatsApp del negocio"
          phone="el teléfono del negocio"
          waiting="Esperando a que escanees…"
        />
      )
    case "error":
      return (
        <>
          <p className="is-bad">{state.message}</p>
          <Button variant="outline" size="sm" onClick={onConnect}>
            Reintentar
          </Button>
        </>
      )
    case "disconnected":
      return (
        <>
          <p>No hay ningún número conectado.</p>
          <Button variant="outline" size="sm" onClick={onConnect}>
            Generar código QR
          </Button>
        </>
      )
    // Takes every status without a case above, so a status added later shows up as connecting
    // until it gets its own.
    default:
      return (
        <p className="working">
          <Spinner /> Conectando con WhatsApp…
        </p>
      )
  }
}
