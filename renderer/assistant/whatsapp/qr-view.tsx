import { Spinner } from "../../shell/kit/spinner.tsx"

/** The code that links a phone, and how to scan it. */
export const QrView = ({
  qr,
  title,
  phone,
  waiting,
}: {
  qr: string
  title: string
  /** Whose phone it is: "tu teléfono". */
  phone: string
  waiting: string
}) => (
  <div className="qr-view">
    <img src={qr} alt="Código QR de WhatsApp" width={224} height={224} />
    <div>
      <h4>{title}</h4>
      <ol className="steps">
        <li>
          Abre <strong>WhatsApp</strong> en {phone}.
        </li>
        <li>
          Ve a <strong>Ajustes → Dispositivos vinculados</strong>.
        </li>
        <li>
          Toca <strong>Vincular un dispositivo</strong> y apunta la cámara a este código.
        </li>
      </ol>
      <p className="working">
        <Spinner /> {waiting}
      </p>
    </div>
  </div>
)
