import type { LucideIcon } from "lucide-react"
import type { ReactNode } from "react"
import { joinClasses } from "../shell/kit/join-classes.ts"

export interface CardHeading {
  icon: LucideIcon
  /** Where in the business the setting belongs. */
  eyebrow?: string
  title: string
  description?: ReactNode
}

/** One subject of the settings: what it is, its switch at the right, and below what belongs to it. */
export function SettingsCard({
  icon: Icon,
  eyebrow,
  title,
  description,
  tone = "info",
  control,
  className,
  children,
}: CardHeading & {
  tone?: "info" | "good" | "due" | "off"
  control?: ReactNode
  className?: string
  children?: ReactNode
}) {
  return (
    <section className={joinClasses("settings-card", tone, className)} aria-label={title}>
      <header>
        <i className={joinClasses("tile", tone)} aria-hidden>
          <Icon />
        </i>
        <HeadingText eyebrow={eyebrow} title={title} description={description} />
        {control}
      </header>
      {children}
    </section>
  )
}

export const HeadingText = ({ eyebrow, title, description }: Omit<CardHeading, "icon">) => (
  <div className="settings-heading">
    {eyebrow && <small>{eyebrow}</small>}
    <h3>{title}</h3>
    {description && <p>{description}</p>}
  </div>
)
