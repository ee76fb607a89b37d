import type { LucideIcon } from "lucide-react"
import type { ReactNode } from "react"

/** A framed note that helps with something outside Tendalix. */
export const HelpNote = ({
  icon: Icon,
  title,
  children,
}: {
  icon: LucideIcon
  title: ReactNode
  children: ReactNode
}) => (
  <section className="help-note">
    <h4>
      <Icon aria-hidden />
      {title}
    </h4>
    {children}
  </section>
)
