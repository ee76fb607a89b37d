import { useQuery } from "@tanstack/react-query"
import { bridge } from "../bridge.ts"

/** What waits on this machine for its server. */
export const useOutboxStatus = () =>
  useQuery({
    queryKey: ["outbox-status"],
    queryFn: () => bridge().outbox.getStatus(),
    refetchInterval: 2000,
    refetchOnMount: "always",
  }).data
