/*
 * Frames part of a form as a section whose visible heading also names it for assistive technology.
 */
import type { ReactNode } from "react"

export const FormSection = ({
  title,
  actions,
  children,
}: {
  title: string
  actions?: ReactNode
  children: ReactNode
}) => (
  <section className="form-section" aria-label={title}>
    <header>
      <h3>{title}</h3>
      {actions}
    </header>
    {children}
  </section>
)
