/*
 * Lets people choose how a detail opens, as a row of tabs of which one is selected. The two
 * exported components differ only in the modes that they pass to `ModeTabs`, which draws the
 * buttons and handles the arrow keys. The chosen mode lives with the parent: a click reports it
 * through `onChange`, and the selection moves when `value` comes back changed.
 */
import { AppWindow, ExternalLink, PanelLeft } from "lucide-react"
import type { KeyboardEvent } from "react"
import { joinClasses } from "../join-classes.ts"
import { SteadyWords } from "../steady-words.tsx"

export type ViewMode = "modal" | "window"

const VIEW_MODES = {
  modal: { label: "Modal", icon: AppWindow, hint: "Ver en ventana modal centrada" },
  drawer: { label: "Panel", icon: PanelLeft, hint: "Ver en un panel lateral, sin dejar de vender" },
  window: { label: "Ventana", icon: ExternalLink, hint: "Abrir en una ventana independiente" },
}

interface Choice<Mode> {
  value: Mode
  onChange: (mode: Mode) => void
  /** Icons only. */
  compact?: boolean
  className?: string
}

/** Whether a detail opens as a dialog or in a window of its own. */
export const ViewModeToggle2 = (props: Choice<ViewMode>) => (
  <ModeTabs {...props} modes={["modal", "window"]} />
)

/** The same for what can also stand as a panel at the side. */
export const ViewModeSwitcher = (props: Choice<ViewMode | "drawer">) => (
  <ModeTabs {...props} modes={["modal", "drawer", "window"]} />
)

function ModeTabs<Mode extends keyof typeof VIEW_MODES>({
  modes,
  value,
  onChange,
  compact = false,
  className,
}: Choice<Mode> & { modes: Mode[] }) {
  const chooseNeighbour = (event: KeyboardEvent<HTMLElement>) => {
    // Left is a step of length − 1, which keeps the sum from going below zero. With three modes,
    // left from index 0 gives (0 + 2) % 3 = 2, the last one. Other keys find no step.
    const step = { ArrowRight: 1, ArrowLeft: modes.length - 1 }[event.key]
    if (!step) return
    const neighbour =
      event.currentTarget.querySelectorAll("button")[(modes.indexOf(value) + step) % modes.length]
    neighbour?.focus()
    // Focus alone chooses nothing; the click runs the button's own `onClick`.
    neighbour?.click()
  }
  return (
    <div
      role="tablist"
      tabIndex={-1}
      aria-label="Modo de visualización"
      className={joinClasses("seg", compact && "sm", className)}
      onKeyDown={chooseNeighbour}
    >
      {modes.map((mode) => {
        const { label, icon: Icon, hint } = VIEW_MODES[mode]
        // Only the selected button is a Tab stop, and the arrows reach the others. `aria-label`
        // keeps the name when `compact` leaves out the text.
        return (
          <button
            key={mode}
            type="button"
            role="tab"
            aria-selected={mode === value}
            aria-label={label}
            tabIndex={mode === value ? 0 : -1}
            title={hint}
            onClick={() => onChange(mode)}
          >
            <Icon aria-hidden />
            {!compact && (
              <span className="max-sm:hidden">
                <SteadyWords>{label}</SteadyWords>
              </span>
            )}
          </button>
        )
      })}
    </div>
  )
}
