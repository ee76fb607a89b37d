import { QueryClient } from "@tanstack/react-query"

/**
 * The one cache of a window. Screens read under a key and invalidate by its beginning.
 * The server often stands on this machine or in the next room: being offline is no reason to wait.
 */
export const queryClient = new QueryClient({
  defaultOptions: {
    queries: { refetchOnWindowFocus: false, retry: 1, staleTime: 30_000, networkMode: "always" },
    mutations: { networkMode: "always" },
  },
})
