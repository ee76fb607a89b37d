import { useEffect, useRef, useState } from "react"

const ARRIVAL_HIGHLIGHT_MS = 2400
const NONE: ReadonlySet<number> = new Set()

/** The orders that a read of one page gave. */
interface View {
  /** What was asked for. */
  request: string
  ids: number[]
}

/** What a read brings that the last one of the same page did not have. */
const newlyArrivedIds = (last: View | undefined, view: View) =>
  last?.request === view.request ? view.ids.filter((id) => !last.ids.includes(id)) : []

/** Lights for a moment the orders that arrive while the page is open. No view: the page is being read. */
export function useLitArrivals(view: View | undefined): ReadonlySet<number> {
  const [lit, setLit] = useState(NONE)
  const last = useRef<View>(undefined)
  const timers = useRef(new Set<ReturnType<typeof setTimeout>>())

  useEffect(() => {
    if (!view) return
    const arrived = new Set(newlyArrivedIds(last.current, view))
    last.current = view
    if (arrived.size === 0) return
    setLit((others) => others.union(arrived))
    timers.current.add(
      setTimeout(() => setLit((others) => new Set(others).difference(arrived)), ARRIVAL_HIGHLIGHT_MS),
    )
  }, [view])
  useEffect(() => {
    const started = timers.current
    return () => started.forEach(clearTimeout)
  }, [])
  return lit
}
