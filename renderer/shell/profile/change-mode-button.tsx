import { bridge } from "../bridge.ts"
import { Button } from "../kit/button.tsx"
import { useAppMode } from "./app-mode.ts"

/**
 * The way out for a till that can't reach its server. A server stays what it is, since the other tills work on it; only
 * a new one, which holds no shop yet, may have been chosen by mistake.
 */
export function ChangeModeButton({ isNew = false }: { isNew?: boolean }) {
  const mode = useAppMode()
  if (!isNew && mode !== "client" && mode !== "cloud") return null
  return (
    <Button variant="link" onClick={() => bridge().config.backToModeSelect()}>
      Cambiar modo de operación
    </Button>
  )
}
