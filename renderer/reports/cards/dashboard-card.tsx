import type { ReactNode } from "react"
import { LoadFailure, type Unread } from "../../shell/forms/load-failure.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { Skeleton } from "../../shell/kit/skeleton.tsx"

/** The frame of every card of the home page and of the reports. */
export function DashboardCard({
  title,
  description,
  actions,
  className,
  children,
}: {
  title: string
  description?: ReactNode
  /** At the right end of the head, such as a `CountPill`. */
  actions?: ReactNode
  className?: string
  children: ReactNode
}) {
  return (
    <section className={joinClasses("panel", className)} aria-label={title}>
      <header>
        <div>
          <h2>{title}</h2>
          {description && <p>{description}</p>}
        </div>
        {actions}
      </header>
      <div className="body">{children}</div>
    </section>
  )
}

/** The card without its figures: while they load, and when they could not be read. */
export const UnreadCard = ({
  title,
  rows = 6,
  reading: { error, refetch },
  ...failure
}: {
  title: string
  /** How many lines its figures will take. */
  rows?: number
  reading: { error: unknown; refetch: () => void }
} & Unread) => (
  <DashboardCard title={title}>
    {error ? (
      <LoadFailure {...failure} error={error} onRetry={refetch} />
    ) : (
      <div role="status" aria-busy aria-label={`Cargando ${title.toLowerCase()}`} className="grid gap-3 py-1">
        {Array.from({ length: rows }, (_, row) => (
          <div key={row} className="flex justify-between gap-4">
            <Skeleton className="h-3.5 w-32" />
            <Skeleton className="h-3.5 w-16" />
          </div>
        ))}
      </div>
    )}
  </DashboardCard>
)
