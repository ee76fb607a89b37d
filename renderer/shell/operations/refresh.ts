import {
  focusManager,
  type InvalidateOptions,
  partialMatchKey,
  type QueryClient,
  type QueryKey,
} from "@tanstack/react-query"
import { queryClient } from "../http/query-client.ts"
import { type Subject, subjectsOf } from "./query-keys.ts"

/** A whole subject, or the reads whose key begins so. "everything" is for a change that nobody has answered. */
export type Change = Subject | "everything" | QueryKey

export const TICKETS_KEY = ["tickets"] as const

/**
 * Reports and histories that are not on screen are read again when they are next shown. Today's tickets are
 * left out: they are patched in place, and hold rows that no read can bring back.
 */
export const markLazyStale = (client: QueryClient) =>
  void client.invalidateQueries({
    type: "inactive",
    refetchType: "none",
    predicate: ({ queryKey }) => queryKey[0] !== TICKETS_KEY[0],
  })

const touches = (change: Change, key: QueryKey) =>
  change === "everything" ||
  (typeof change === "string" ? subjectsOf(key[0]).includes(change) : partialMatchKey(key, change))

/** For changes of other machines: each window looks for those by itself. */
export function refreshThisWindow(changes: Change[], options?: InvalidateOptions) {
  if (changes.some((change) => typeof change === "string")) markLazyStale(queryClient)
  return queryClient.invalidateQueries(
    { predicate: ({ queryKey }) => changes.some((change) => touches(change, queryKey)) },
    options,
  )
}

let otherWindows: BroadcastChannel | undefined

/**
 * What a writer calls when it has succeeded: `refresh("money", ["payment-banks"])`. Every open window reads
 * again what it shows of that; the promise waits for this window only, and never rejects.
 */
export function refresh(...changes: Change[]): Promise<void> {
  otherWindows?.postMessage(changes)
  return refreshThisWindow(changes)
}

/** Once, when a window starts. */
export function followOtherWindows() {
  otherWindows = new BroadcastChannel("changes")
  otherWindows.onmessage = ({ data }: MessageEvent<Change[]>) => {
    if (focusManager.isFocused() || !data.includes("stock")) return refreshThisWindow(data)
    // Thousands of products that nobody sees would keep the till waiting at each sale. They are read once this window is
    // looked at again, as all figures are.
    const predicate = ({ queryKey }: { queryKey: QueryKey }) => touches("stock", queryKey)
    queryClient.invalidateQueries({ predicate, refetchType: "none" })
    return refreshThisWindow(data.filter((change) => change !== "stock"))
  }
}

const refreshPOSData = () => void refresh("money", "stock", "tickets", "customers")

/** After a change to a ticket, which may have moved its money, its stock and its customer's debt. */
export const useRefreshPOSData = () => refreshPOSData

export interface MethodsUsed {
  hasTransfer?: boolean
  isCredit?: boolean
  hasAdvance?: boolean
}

/** The same after a payment. The customers are a long list, and only a credit or an advance changes them. */
export const useReconcileAfterPayment =
  () =>
  ({ isCredit, hasAdvance }: MethodsUsed) =>
    void refresh("money", "stock", "tickets", ...(isCredit || hasAdvance ? (["customers"] as const) : []))
