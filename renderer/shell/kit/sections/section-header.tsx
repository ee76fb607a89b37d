import type { LucideIcon } from "lucide-react"
import type { ReactNode } from "react"
import { joinClasses } from "../join-classes.ts"

/** The heading of a section of a form; `id` lets the section name it as its label. */
export function SectionHeader({
  id,
  icon: Icon,
  title,
}: {
  id?: string
  icon: LucideIcon
  title: ReactNode
}) {
  return (
    <h2 id={id} className="section-head">
      <span className="tile info">
        <Icon aria-hidden />
      </span>
      {title}
    </h2>
  )
}

/** One labelled value; rows stand together in a `<dl>`. */
export function InfoRow({
  label,
  value,
  mono = false,
}: {
  label: ReactNode
  value: ReactNode
  /** For addresses and codes that are compared sign by sign. */
  mono?: boolean
}) {
  return (
    <div className="info-row">
      <dt>{label}</dt>
      <dd className={joinClasses(mono && "mono")}>{value}</dd>
    </div>
  )
}
