import { type Query, useIsFetching } from "@tanstack/react-query"
import { RefreshCw } from "lucide-react"
import { queryClient } from "../http/query-client.ts"
import { Button, type ButtonProps } from "../kit/button.tsx"
import type { QueryName } from "../operations/query-keys.ts"

/**
 * Reads again what the window shows under these names. It takes a press at any time: windows read by themselves when
 * somebody comes back to them, and an answer may never arrive.
 */
export function RefreshButton({
  reads,
  children = "Actualizar",
  ...props
}: Omit<ButtonProps, "onClick"> & { reads: QueryName[] }) {
  const shown = { type: "active", predicate: ({ queryKey }: Query) => reads.includes(queryKey[0]) } as const
  const isFetching = useIsFetching(shown) > 0
  const readAgain = async () => {
    // A first read under way would be joined.
    await queryClient.cancelQueries(shown)
    await queryClient.refetchQueries(shown)
  }
  return (
    <Button variant="outline" onClick={readAgain} {...props}>
      <RefreshCw aria-hidden className={isFetching ? "motion-safe:animate-spin" : undefined} />
      {children}
    </Button>
  )
}
