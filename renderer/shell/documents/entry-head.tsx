import type { LucideIcon } from "lucide-react"
import type { ReactNode } from "react"
import type { Tone } from "../kit/badge.tsx"

/** How every row of a viewer's lists begins: a mark, a title and its small print. */
export const EntryHead = ({
  icon: Icon,
  tone,
  title,
  children,
}: {
  icon: LucideIcon
  tone: Tone
  title: ReactNode
  children: ReactNode
}) => (
  <>
    <span className={`tile ${tone}`}>
      <Icon aria-hidden />
    </span>
    <span className="text">
      <strong>{title}</strong>
      {children}
    </span>
  </>
)
