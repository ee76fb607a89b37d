import type { LucideIcon } from "lucide-react"
import type { ReactNode } from "react"
import type { Tone } from "../../shell/kit/badge.tsx"
import { formatDateTime } from "../ticket-dates.ts"

/** How every row of the panel begins: a mark, a title and its small print. */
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

export const WhenAndWho = ({ createdAt, createdBy }: { createdAt: string; createdBy?: string | null }) => (
  <small>
    {formatDateTime(createdAt)}
    {createdBy && ` · ${createdBy}`}
  </small>
)
