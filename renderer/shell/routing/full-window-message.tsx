/*
 * Lays out an icon, a title, a sentence and optional actions in the centre of the space, for
 * states that have nothing else to show.
 */
import type { LucideIcon } from "lucide-react"
import type { ReactNode } from "react"

/** One sentence in the middle of an otherwise empty window or page. */
export function FullWindowMessage({
  icon: Icon,
  title,
  actions,
  children,
}: {
  /**
   * The component itself, not an element: it is drawn here and hidden from screen readers.
   */
  icon: LucideIcon
  title: string
  /**
   * Without it the row is left out, margin included.
   */
  actions?: ReactNode
  children: ReactNode
}) {
  return (
    <div className="grid min-h-[80vh] place-content-center p-6">
      <div className="empty max-w-md">
        <span className="glyph">
          <Icon aria-hidden />
        </span>
        <h1 className="text-lg font-semibold text-foreground">{title}</h1>
        <p className="text-pretty">{children}</p>
        {actions && <div className="mt-3 flex items-center gap-4">{actions}</div>}
      </div>
    </div>
  )
}
