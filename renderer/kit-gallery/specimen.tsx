/*
 * Gives the gallery its shared frame: a titled section, labelled with the same title for assistive
 * technology, and a wrapping row for samples.
 */
import type { ReactNode } from "react"

/** One panel of the gallery. */
export const Specimen = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="panel min-w-0" aria-label={title}>
    <header>
      <h2>{title}</h2>
    </header>
    <div className="body gap-3">{children}</div>
  </section>
)

export const Row = ({ children }: { children: ReactNode }) => (
  <div className="flex flex-wrap items-center gap-2">{children}</div>
)
