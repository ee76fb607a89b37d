import { type LucideIcon, X } from "lucide-react"
import type { ReactNode } from "react"
import type { Tone } from "../kit/badge.tsx"
import { Button } from "../kit/button.tsx"
import { Cut } from "../kit/cut.tsx"
import { type ViewMode, ViewModeToggle2 } from "../kit/sections/view-mode-toggle.tsx"

export interface ViewerControls {
  currentMode: ViewMode
  onSelectMode: (mode: ViewMode) => void
  onClose: () => void
}

/** The head of a document's viewer: what it is, whose it is, its standing, and the way to another place. */
export const ViewerHeader = ({
  icon: Icon,
  tone,
  kind,
  number,
  party,
  origin,
  pills,
  currentMode,
  onSelectMode,
  onClose,
}: ViewerControls & {
  icon: LucideIcon
  tone: Tone
  kind: string
  number: string
  party: string
  /** When it was made and by whom. */
  origin: string
  pills: ReactNode
}) => (
  <header>
    <span className={`tile lg ${tone}`}>
      <Icon aria-hidden />
    </span>
    <div className="title">
      <small>{kind}</small>
      <h1>{number}</h1>
    </div>
    <div className="who">
      <Cut as="strong" text={party} />
      <Cut as="small" text={origin} />
    </div>
    <div className="flex gap-1.5">{pills}</div>
    <ViewModeToggle2 value={currentMode} onChange={onSelectMode} />
    <Button variant="ghost" size="icon" aria-label="Cerrar" title="Cerrar" onClick={onClose}>
      <X aria-hidden />
    </Button>
  </header>
)
