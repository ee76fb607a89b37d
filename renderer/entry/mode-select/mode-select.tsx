import { useQuery } from "@tanstack/react-query"
import { ArrowRight, Cloud, Laptop, type LucideIcon, Network, Server } from "lucide-react"
import { type SubmitEvent, useState } from "react"
import type { AppMode } from "../../../common/machine/app-mode.ts"
import { bridge } from "../../shell/bridge.ts"
import { Alert } from "../../shell/kit/alert.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { EntryFrame, EntryHeading, ErrorBanner } from "../entry-frame.tsx"
import { ClientPanel } from "./client-panel.tsx"
import { ServerInfoPanel } from "./server-info-panel.tsx"
import { useServerChoice } from "./use-server-choice.ts"

interface Card {
  icon: LucideIcon
  title: string
  description: string
  /** Who chose without knowing looked for tables on every page. */
  tables?: string
  accent: "emerald" | "sky" | "amber"
}

const CARDS: (Card & { mode: AppMode })[] = [
  {
    mode: "server",
    icon: Server,
    title: "Servidor",
    description: "Los datos se almacenan aquí. Recomendado para la caja principal.",
    tables: "Sin mesas ni cocina de restaurante.",
    accent: "emerald",
  },
  {
    mode: "client",
    icon: Laptop,
    title: "Cliente",
    description: "Conecta a otro equipo servidor en la misma red.",
    accent: "sky",
  },
  {
    mode: "cloud",
    icon: Cloud,
    title: "Cloud",
    description: "Accede a tu negocio desde cualquier lugar. Requiere internet.",
    tables: "Con mesas y cocina para restaurantes.",
    accent: "amber",
  },
]

function applyMode(mode: AppMode, serverUrl: string) {
  const { config } = bridge()
  if (mode === "client") return config.applyClientMode(serverUrl)
  return mode === "server" ? config.applyServerMode() : config.applyCloudMode()
}

/** The role of this machine in the shop's network. The back end closes this window once it has taken the choice. */
export function ModeSelect() {
  const [selectedMode, setSelectedMode] = useState<AppMode>()
  const [isSubmitting, setSubmitting] = useState(false)
  const [refusal, setRefusal] = useState("")
  const server = useServerChoice()
  const lacksCloud =
    useQuery({ queryKey: ["cloud-api-url"], queryFn: () => bridge().config.getCloudApiUrl(), staleTime: 0 })
      .data === ""
  const canConfirm =
    selectedMode === "server" ||
    (selectedMode === "cloud" && !lacksCloud) ||
    (selectedMode === "client" && server.connection.status === "ok")

  const handleConfirm = async (event: SubmitEvent) => {
    event.preventDefault()
    if (!selectedMode || !canConfirm) return
    setRefusal("")
    setSubmitting(true)
    const reply = await applyMode(selectedMode, server.address).catch(() => undefined)
    if (reply?.success) return
    setRefusal(reply?.message ?? "")
    setSubmitting(false)
  }

  return (
    <EntryFrame long>
      <EntryHeading icon={Network} title="Configurar modo de operación">
        Indica el rol de este equipo en la red del negocio
      </EntryHeading>
      <form noValidate onSubmit={handleConfirm}>
        <div role="radiogroup" aria-label="Modo de operación" className="grid gap-2">
          {CARDS.map(({ mode, ...card }) => (
            <ModeCard
              key={mode}
              {...card}
              selected={mode === selectedMode}
              onSelect={() => {
                setSelectedMode(mode)
                server.forgetTest()
              }}
            />
          ))}
        </div>
        {selectedMode === "server" && <ServerInfoPanel />}
        {selectedMode === "client" && <ClientPanel server={server} />}
        {selectedMode === "cloud" && <CloudInfoPanel lacksCloud={lacksCloud} />}
        <ErrorBanner text={refusal} />
        <Button type="submit" size="lg" disabled={!canConfirm || isSubmitting}>
          {isSubmitting ? "Configurando..." : "Continuar"}
          <ArrowRight aria-hidden />
        </Button>
      </form>
    </EntryFrame>
  )
}

function ModeCard({
  icon: Icon,
  title,
  description,
  tables,
  accent,
  selected,
  onSelect,
}: Card & { selected: boolean; onSelect: () => void }) {
  return (
    <label className="mode-card" data-accent={accent}>
      <span className="tile">
        <Icon aria-hidden />
      </span>
      <span className="flex-1">
        <strong>{title}</strong>
        <small>{description}</small>
        {tables && <small>{tables}</small>}
      </span>
      <input type="radio" name="mode" className="radio" checked={selected} onChange={onSelect} />
    </label>
  )
}

function CloudInfoPanel({ lacksCloud }: { lacksCloud: boolean }) {
  return (
    <section className="mode-panel">
      <div className="flex gap-3">
        <Cloud aria-hidden className="is-due size-5 flex-none" />
        <div>
          <h2 className="font-semibold">Modo Cloud</h2>
          <p className="quiet">
            Al continuar podrás iniciar sesión o crear una cuenta nueva para acceder a tu negocio.
          </p>
        </div>
      </div>
      {lacksCloud && (
        <Alert variant="warning">
          Esta instalación no tiene un servicio en la nube. Elige Servidor o Cliente.
        </Alert>
      )}
    </section>
  )
}
