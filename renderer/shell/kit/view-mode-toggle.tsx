/*
 * Offers two ways to show a detail as a pair of tabs. The caller holds the choice: it comes in as
 * `value`, and a click or an arrow key sends a mode out through `onChange`. Nothing is kept here,
 * so the marked tab moves only once the caller passes the new value back.
 */
import { AppWindow, ExternalLink } from "lucide-react"
import type { KeyboardEvent } from "react"
import { joinClasses } from "./join-classes.ts"

export type ViewMode = "modal" | "window"

const VIEW_MODES = [
  { mode: "modal", label: "Modal", icon: AppWindow, hint: "Ver en ventana modal centrada" },
  { mode: "window", label: "Ventana", icon: ExternalLink, hint: "Abrir en una ventana independiente" },
] as const

/** Whether a detail opens as a dialog or in a window of its own. */
export function ViewModeToggle2({
  value,
  onChange,
  className,
}: {
  value: ViewMode
  onChange: (mode: ViewMode) => void
  className?: string
}) {
  // With two tabs the neighbour is simply the one that is not selected, so left and right do the
  // same. With "modal" selected, either arrow focuses the "window" tab and clicks it.
  const chooseNeighbour = (event: KeyboardEvent<HTMLElement>) => {
    if (event.key !== "ArrowLeft" && event.key !== "ArrowRight") return
    const neighbour = event.currentTarget.querySelector<HTMLElement>('[aria-selected="false"]')
    neighbour?.focus()
    neighbour?.click()
  }
  return (
    <div
      role="tablist"
      tabIndex={-1}
      aria-label="Modo de visualización"
      className={joinClasses("seg", className)}
      onKeyDown={chooseNeighbour}
    >
      {VIEW_MODES.map(({ mode, label, icon: Icon, hint }) => (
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
          <span className="max-sm:hidden">{label}</span>
        </button>
      ))}
    </div>
  )
}
