/*
 * Stands in for the conversation when the installation runs in local mode, and tells the owner why
 * there is no chat and where to change the mode.
 */
import { CloudOff, Sparkles } from "lucide-react"

export const CloudOnlyNotice = () => (
  <div className="cloud-only">
    <span className="glyph">
      <Sparkles aria-hidden />
      <i>
        <CloudOff aria-hidden />
      </i>
    </span>
    <h2>Ixel funciona en modo nube</h2>
    <p>
      Ixel consulta los datos de tu negocio directamente en el servidor en la nube. Esta instalación está
      operando en modo local (LAN), así que el chat no está disponible aquí.
    </p>
    <p className="hint">Cambia a modo nube desde Configuraciones para habilitarlo.</p>
  </div>
)
