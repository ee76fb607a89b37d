import type { LucideIcon } from "lucide-react"
import type { Tone } from "../kit/badge.tsx"
import { joinClasses } from "../kit/join-classes.ts"

/** A figure under its name; it stands in a `dl`. */
export const SimpleMetric = ({
  label,
  value,
  tone,
  icon: Icon,
}: {
  label: string
  value: string
  tone?: Tone
  icon?: LucideIcon
}) => (
  <div className="metric">
    <dt>{label}</dt>
    <dd className={joinClasses("money", tone && `is-${tone}`)}>
      {Icon && <Icon aria-hidden />}
      {value}
    </dd>
  </div>
)
