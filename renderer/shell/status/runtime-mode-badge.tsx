/*
 * Shows in which mode this installation runs and whether its connection holds. The back end is
 * asked every five seconds; describeMode turns its answer into label, icon and tone, and the badge
 * draws those, with an extra class on the icon while the tone is bad.
 */
import { useQuery } from "@tanstack/react-query"
import { Cloud, CloudOff, Laptop, type LucideIcon, Server, WifiOff } from "lucide-react"
import { formatCount } from "../../../common/formats/numbers.ts"
import type { RuntimeModeInfo } from "../../../common/machine/app-mode.ts"
import { bridge } from "../bridge.ts"
import { joinClasses } from "../kit/join-classes.ts"

/** The state of the operation mode as the back end last saw it. */
const useRuntimeMode = () =>
  useQuery({
    queryKey: ["runtime-mode"],
    queryFn: () => bridge().app.getRuntimeMode(),
    staleTime: 4000,
    refetchInterval: 5000,
  })

interface ModeBadge {
  label: string
  Icon: LucideIcon
  tone: "is-server" | "is-good" | "is-bad"
}

/**
 * The name wins over the address, and a blank name counts as none. URL.parse gives null for a text
 * that is no URL, such as "la caja", which is then shown whole.
 */
const hostLabel = (hostname: string | null, address: string | null) =>
  hostname?.trim() || (address ? (URL.parse(address)?.hostname ?? address) : "Desconocido")

/**
 * A mode of null matches no case, so the result is undefined and RuntimeModeBadge draws nothing.
 */
export const describeMode = (info: RuntimeModeInfo): ModeBadge | undefined => {
  switch (info.mode) {
    case "server":
      return {
        label: `Servidor · ${formatCount(info.connectedClients, "cliente", "clientes")}`,
        Icon: Server,
        tone: "is-server",
      }
    case "client":
      return info.connected
        ? {
            label: `Cliente · ${hostLabel(info.serverHostname, info.serverUrl)}`,
            Icon: Laptop,
            tone: "is-good",
          }
        : { label: "Cliente · Desconectado", Icon: Laptop, tone: "is-bad" }
    case "cloud":
      if (info.status === "offline") return { label: "Cloud · Sin internet", Icon: WifiOff, tone: "is-bad" }
      if (info.status === "unreachable")
        return { label: "Cloud · Desconectado", Icon: CloudOff, tone: "is-bad" }
      // Reached once offline and unreachable are ruled out, so it stands for a working connection.
      return { label: "Cloud", Icon: Cloud, tone: "is-good" }
  }
}

export function RuntimeModeBadge() {
  const { data } = useRuntimeMode()
  const badge = data && describeMode(data)
  if (!badge) return null
  const { label, Icon, tone } = badge
  return (
    <span className={tone}>
      <Icon className={joinClasses(tone === "is-bad" && "breathing")} aria-hidden />
      {label}
    </span>
  )
}
