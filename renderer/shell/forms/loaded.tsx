import type { ReactNode } from "react"
import { Waiting } from "./fresh-read.tsx"
import { LoadFailure, type Unread } from "./load-failure.tsx"

/**
 * What was read, or why it was not, or that it is on its way. What was read once stays in sight when reading
 * it again fails.
 */
export function Loaded<Data>({
  query: { data, error, refetch },
  waiting = <Waiting />,
  failed,
  tellsStale,
  children,
  ...unread
}: Unread & {
  /** A query's result, or anything that looks like one. */
  query: { data: Data | undefined; error: unknown; refetch: () => unknown }
  waiting?: ReactNode
  /** Puts something around or beside the failure's notice. */
  failed?: (notice: ReactNode) => ReactNode
  /** Says above old data that they could not be read again. */
  tellsStale?: boolean
  children: (data: Data) => ReactNode
}) {
  const notice = error ? <LoadFailure {...unread} error={error} onRetry={refetch} /> : null
  const shownNotice = notice && failed ? failed(notice) : notice
  const isRead = data !== undefined
  // Both stand in one place: what is drawn alike while it waits keeps its state and the keyboard.
  return (
    <>
      {(tellsStale || !isRead) && shownNotice}
      {isRead ? children(data) : !notice && waiting}
    </>
  )
}
