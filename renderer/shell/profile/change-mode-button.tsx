import { useQuery } from "@tanstack/react-query"
import { bridge } from "../bridge.ts"
import { Button } from "../kit/button.tsx"

/** For a machine that can't get in, or was given the wrong role. */
export function ChangeModeButton() {
  const { data: isOffered } = useQuery({
    queryKey: ["may-change-mode"],
    queryFn: () => bridge().config.mayChangeMode(),
    staleTime: 0,
    refetchOnMount: "always",
    meta: { inSnapshot: false },
  })
  if (!isOffered) return null
  return (
    <Button variant="link" onClick={() => bridge().config.backToModeSelect()}>
      Cambiar modo de operación
    </Button>
  )
}
