import { type InvalidateOptions, type InvalidateQueryFilters, QueryClient } from "@tanstack/react-query"
import { showsFigures } from "../operations/query-keys.ts"

/**
 * On an invalidation the library starts a read under way anew only if it is on screen and not the first.
 * Any other lands with figures from before the change and passes for fresh, so it is invalidated again then.
 */
class WindowCache extends QueryClient {
  override invalidateQueries(filters?: InvalidateQueryFilters, options?: InvalidateOptions) {
    if (options?.cancelRefetch !== false) {
      for (const { queryKey, promise } of this.getQueryCache().findAll(filters)) {
        promise?.then(
          () => this.invalidateQueries({ queryKey, exact: true }, { cancelRefetch: false }),
          // Cancelled or failed, it left nothing behind; its failure is the query's to show.
          () => {},
        )
      }
    }
    return super.invalidateQueries(filters, options)
  }
}

/**
 * The one cache of a window. Screens read under a key and invalidate by its beginning.
 * The server often stands on this machine or in the next room: being offline is no reason to wait.
 */
export const queryClient = new WindowCache({
  defaultOptions: {
    queries: {
      // Whoever looks at a window again sees what is true now.
      refetchOnWindowFocus: ({ queryKey }) => showsFigures(queryKey) && "always",
      retry: 1,
      staleTime: 30_000,
      networkMode: "always",
    },
    mutations: { networkMode: "always" },
  },
})

/** For a list that comes whole, however long: too much to store, or to compare row by row with the last answer. */
export const UNPAGED = { meta: { inSnapshot: false }, structuralSharing: false }
