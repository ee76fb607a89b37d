import { Sparkles } from "lucide-react"
import type { ReactNode } from "react"

/** A part of the sheet: what it asks for and why, then its fields. */
export const FieldBlock = ({
  id,
  title,
  hint,
  action,
  error,
  children,
}: {
  /** Of its one field; several have names of their own. */
  id?: string
  title: string
  hint: string
  /** At the right of the title. */
  action?: ReactNode
  error?: string
  children: ReactNode
}) => (
  <section className="profile-block field" aria-label={title}>
    <header>
      {id ? (
        <label htmlFor={id} className="label">
          {title}
        </label>
      ) : (
        <h3 className="label">{title}</h3>
      )}
      {action}
    </header>
    <small id={id && `${id}-hint`} className="hint">
      {hint}
    </small>
    {children}
    {error && (
      <span id={id && `${id}-error`} className="error" role="alert">
        {error}
      </span>
    )}
  </section>
)

export const AiMark = () => (
  <span className="ai-mark" title="Lo propuso la IA">
    <Sparkles aria-hidden />
    <span className="sr">Propuesto por la IA:</span>
  </span>
)
