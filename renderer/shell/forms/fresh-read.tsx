import { type ReactNode, useEffect, useEffectEvent, useState } from "react"
import { Spinner } from "../kit/spinner.tsx"
import { LoadFailure, type Unread } from "./load-failure.tsx"

export type Reading<Answer> = Unread & {
  read: () => Promise<Answer>
  waiting?: ReactNode
  /** Puts something around or beside the failure's notice. */
  failed?: (notice: ReactNode) => ReactNode
}

/**
 * Reads a record for a form: once, when it appears, and never from a cache. So no old copy fills the fields, and no later
 * read overwrites what is typed. If it can go from one record to another, give it the record's id as `key`.
 */
export function FreshRead<Answer>({
  read,
  waiting = <Waiting />,
  failed,
  children,
  ...unread
}: Reading<Answer> & { children: (answer: Answer) => ReactNode }) {
  const [outcome, setOutcome] = useState<{ answer: Answer } | { error: unknown }>()
  const ask = useEffectEvent(read)
  useEffect(() => {
    if (outcome) return
    let isAwaited = true
    ask().then(
      (answer) => isAwaited && setOutcome({ answer }),
      (error) => isAwaited && setOutcome({ error }),
    )
    return () => {
      isAwaited = false
    }
  }, [outcome])

  if (!outcome) return waiting
  if ("answer" in outcome) return children(outcome.answer)
  const notice = <LoadFailure {...unread} error={outcome.error} onRetry={() => setOutcome(undefined)} />
  return failed ? failed(notice) : notice
}

/** Says what it waits for where that takes long enough to be read. */
export const Waiting = ({ children }: { children?: string }) =>
  children ? (
    <p role="status" className="empty">
      <Spinner />
      {children}
    </p>
  ) : (
    <div className="grid h-48 place-items-center">
      <Spinner label="Cargando" />
    </div>
  )
