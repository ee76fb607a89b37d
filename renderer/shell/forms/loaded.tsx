import type { ReactNode } from "react"
import { joinClasses } from "../kit/join-classes.ts"
import { Waiting } from "./fresh-read.tsx"
import { LoadFailure, type Unread } from "./load-failure.tsx"

/** Dims what is being read again. A quick answer, such as after a sale at the till, leaves the page still. */
export const dimmedWhile = (isOutdated: boolean) =>
  joinClasses("transition-opacity", isOutdated && "opacity-60 delay-300")

/**
 * Shows the data of a query, or that it is being read, or why that has failed. Data that was read before stays on screen
 * if the next read fails.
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
  /** A function is called once there is data. Anything else is drawn at once, such as a table with a loading state. */
  children: ReactNode | ((data: Data) => ReactNode)
}) {
  const notice = error ? <LoadFailure {...unread} error={error} onRetry={refetch} /> : null
  const shownNotice = notice && failed ? failed(notice) : notice
  if (data === undefined && shownNotice) return shownNotice
  const content = typeof children !== "function" ? children : data === undefined ? waiting : children(data)
  return (
    <>
      {tellsStale && shownNotice}
      {content}
    </>
  )
}
