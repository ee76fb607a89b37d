/*
 * Describes the app's modes in one table and draws a chosen set of them as buttons. ModeChoices
 * looks up each mode it is given in MODES and hands the clicked one back to its caller.
 */
import { Cloud, Laptop, type LucideIcon, Server } from "lucide-react"
import type { AppMode } from "../../../common/machine/app-mode.ts"

/**
 * The Record type demands an entry for each AppMode, so a new mode does not compile until it is
 * described here.
 */
export const MODES: Record<AppMode, { label: string; description: string; icon: LucideIcon }> = {
  server: {
    label: "Servidor",
    description: "Guarda los datos en este equipo y los comparte con las demás cajas de la red.",
    icon: Server,
  },
  client: {
    label: "Cliente",
    description: "Trabaja con los datos de otro equipo de la misma red.",
    icon: Laptop,
  },
  cloud: {
    label: "Cloud",
    description: "Lleva tus datos a tu cuenta en la nube y trabaja desde cualquier lugar.",
    icon: Cloud,
  },
}

/**
 * The type parameter ties onChoose to the modes passed in: with ["server", "client"] the callback
 * need not handle "cloud". The prefix is joined to the label as it stands, so it must bring its
 * own space.
 */
export const ModeChoices = <Mode extends AppMode>({
  modes,
  prefix = "",
  onChoose,
}: {
  modes: Mode[]
  prefix?: string
  onChoose: (mode: Mode) => void
}) => (
  <div className="mode-choices">
    {modes.map((mode) => {
      // Renamed with a capital because JSX reads a lowercase tag as an HTML element.
      const { label, description, icon: Icon } = MODES[mode]
      return (
        <button key={mode} type="button" onClick={() => onChoose(mode)}>
          <span className="tile info" aria-hidden>
            <Icon />
          </span>
          <span>
            <strong>{prefix + label}</strong>
            <small>{description}</small>
          </span>
        </button>
      )
    })}
  </div>
)
