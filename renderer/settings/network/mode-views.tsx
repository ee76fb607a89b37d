/*
 * Draws what the settings show of the active mode, with one view each for server, client and
 * cloud. The three only prepare texts and rows, and ModeView lays them out in the same card. The
 * server view shows values it was handed, while the client and cloud views follow their server
 * through useConnectionStatus and so change with each test.
 */
import { Cloud, Laptop, type LucideIcon, Server } from "lucide-react"
import type { ReactNode } from "react"
import { formatInMachineZone } from "../../../common/formats/date-time.ts"
import type { LanIpInfo, SystemInfo } from "../../../common/machine/connection.ts"
import { hostOf } from "../../../common/machine/server-address.ts"
import { Alert } from "../../shell/kit/alert.tsx"
import { ConnectionStatusBadge } from "../../shell/kit/connection-status-badge.tsx"
import { CopyButton } from "../../shell/kit/copy-button.tsx"
import { InfoRow } from "../../shell/kit/sections/section-header.tsx"
import { SettingsCard } from "../settings-card.tsx"
import { useConnectionStatus } from "./use-connection-status.ts"

/**
 * The third place, when true, is passed to InfoRow as `mono`, here for addresses, ports and times.
 */
type Row = [label: string, value: ReactNode, isMono?: boolean]

/** How this machine works, and what it knows of itself or of its server. */
function ModeView({
  icon,
  title,
  description,
  status,
  rowsTitle,
  rows,
  children,
}: {
  icon: LucideIcon
  title: string
  description: string
  status?: ReactNode
  rowsTitle: string
  /**
   * The label serves as the React key, so it must not occur twice in one view. An empty, null,
   * undefined or false value is shown as a dash, which lets callers pass what they have without
   * checking it.
   */
  rows: Row[]
  children?: ReactNode
}) {
  return (
    <SettingsCard icon={icon} title={title} description={description} tone="good" control={status}>
      <section aria-label={rowsTitle}>
        <h4 className="font-semibold">{rowsTitle}</h4>
        <dl>
          {rows.map(([label, value, mono]) => (
            <InfoRow key={label} label={label} value={value || "—"} mono={mono} />
          ))}
        </dl>
      </section>
      {children}
    </SettingsCard>
  )
}

const PLATFORM_NAMES: Record<string, string> = { linux: "Linux", win32: "Windows", darwin: "macOS" }
/**
 * A platform that is not in the table is shown under its own id, "freebsd" for one. A missing one
 * becomes an empty text, which ModeView turns into a dash.
 */
const platformName = (platform = "") => PLATFORM_NAMES[platform] ?? platform

/**
 * The address and the URL may each be absent. Without an address its row shows a dash and the
 * warning appears; without a URL there is nothing to copy, so the button is left out.
 */
export const ServerModeView = ({ lanIp, localSystem }: { lanIp: LanIpInfo; localSystem: SystemInfo }) => (
  <ModeView
    icon={Server}
    title="Modo Servidor activo"
    description="Esta máquina almacena los datos. Otros dispositivos pueden conectarse a través de la red local."
    rowsTitle="Información del dispositivo"
    rows={[
      ["Nombre del equipo", localSystem.hostname],
      ["Plataforma", platformName(localSystem.platform)],
      ["Dirección IP local", lanIp.ip, true],
      ["Puerto", lanIp.port, true],
      ["URL del servidor", lanIp.url, true],
    ]}
  >
    {!lanIp.ip && (
      <Alert variant="warning">No se detectó IP de red. Verifica que estés conectado a la red local.</Alert>
    )}
    {lanIp.url && (
      <CopyButton text={lanIp.url} copied="Copiado" className="justify-self-end">
        Copiar URL
      </CopyButton>
    )}
  </ModeView>
)

/**
 * Compares with undefined so that a latency of 0 still reads "0 ms". With no latency it gives
 * false, which the row shows as a dash.
 */
const formatLatency = (latencyMs: number | undefined) => latencyMs !== undefined && `${latencyMs} ms`

export function ClientModeView({ serverUrl }: { serverUrl: string }) {
  // After a failed test latencyMs is gone but serverInfo stays, so the latency row falls back to a
  // dash while the server keeps its name. Until the server has told its name and address, the rows
  // show "Desconocido" and the host taken from the URL.
  const { state, latencyMs, serverInfo, error, lastCheckAt } = useConnectionStatus(serverUrl)
  return (
    <ModeView
      icon={Laptop}
      title="Modo Cliente activo"
      description="Esta máquina se conecta a un servidor remoto en la red local."
      status={<ConnectionStatusBadge state={state} latencyMs={latencyMs} />}
      rowsTitle="Servidor remoto"
      rows={[
        ["Nombre del dispositivo", serverInfo?.hostname || "Desconocido"],
        ["Dirección IP", serverInfo?.ipv4 || hostOf(serverUrl), true],
        ["URL", serverUrl, true],
        ["Plataforma", platformName(serverInfo?.platform)],
        ["Latencia", formatLatency(latencyMs), true],
        ["Última verificación", formatInMachineZone(lastCheckAt, "h:mm:ss a"), true],
      ]}
    >
      {error && (
        <Alert variant="destructive">
          <span className="font-mono text-xs wrap-anywhere">{error}</span>
        </Alert>
      )}
    </ModeView>
  )
}

export function CloudModeView({ cloudUrl }: { cloudUrl: string }) {
  // The status row knows two texts: "Conectado" for a stable connection and "Verificando…" for
  // each other state. The finer difference between the states is left to the badge, which gets the
  // state itself.
  const { state, latencyMs } = useConnectionStatus(cloudUrl)
  return (
    <ModeView
      icon={Cloud}
      title="Modo Cloud activo"
      description="Este equipo trabaja contra tu cuenta en la nube. Los datos viven en el servidor remoto."
      status={<ConnectionStatusBadge state={state} latencyMs={latencyMs} />}
      rowsTitle="Servidor en la nube"
      rows={[
        ["Estado", state === "stable" ? "Conectado" : "Verificando…"],
        ["Host del API", hostOf(cloudUrl), true],
        ["URL del API", cloudUrl, true],
        ["Latencia", formatLatency(latencyMs), true],
      ]}
    />
  )
}
