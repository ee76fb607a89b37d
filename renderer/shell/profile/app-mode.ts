import { useQuery } from "@tanstack/react-query"
import type { AppMode } from "../../../common/machine/app-mode.ts"
import { bridge } from "../bridge.ts"

/** The installation's mode; none before one was chosen or while the answer is awaited. */
export const useAppMode = (): AppMode | undefined =>
  useQuery({
    queryKey: ["app-mode"],
    queryFn: () => bridge().config.getMode(),
    staleTime: 0,
    refetchOnMount: "always",
  }).data ?? undefined

/** False while the mode is unknown: what only the cloud can answer is not asked on a guess. */
export const useIsCloudMode = () => useAppMode() === "cloud"

/** What stands in place of something that only the cloud can answer, where it can't just be left out. */
export const CLOUD_ONLY = "Disponible solo en modo nube."
