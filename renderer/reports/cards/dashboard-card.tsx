import type { ReactNode } from "react"
import type { Unread } from "../../shell/forms/load-failure.tsx"
import { Loaded } from "../../shell/forms/loaded.tsx"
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

/** The shape of a card's figures, while they are read. */
export const CardSkeleton = ({ title, children }: { title: string; children: ReactNode }) => (
  <div role="status" aria-busy aria-label={`Cargando ${title.toLowerCase()}`} className="grid gap-3 py-1">
    {children}
  </div>
)

/** A card that needs its figures to draw itself: without them its title stands alone. */
export function LoadedCard<Data>({
  title,
  rows = 6,
  query,
  children,
  ...unread
}: Unread & {
  title: string
  /** How many lines its figures will take. */
  rows?: number
  query: { data: Data | undefined; error: unknown; refetch: () => unknown }
  children: (data: Data) => ReactNode
}) {
  const frame = (content: ReactNode) => <DashboardCard title={title}>{content}</DashboardCard>
  const skeleton = (
    <CardSkeleton title={title}>
      {Array.from({ length: rows }, (_, row) => (
        <div key={row} className="flex justify-between gap-4">
          <Skeleton className="h-3.5 w-32" />
          <Skeleton className="h-3.5 w-16" />
        </div>
      ))}
    </CardSkeleton>
  )
  return (
    <Loaded query={query} waiting={frame(skeleton)} failed={frame} {...unread}>
      {children}
    </Loaded>
  )
}
