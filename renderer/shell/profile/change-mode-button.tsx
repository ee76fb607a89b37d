import { bridge } from "../bridge.ts"
import { Button } from "../kit/button.tsx"
import { useAppMode } from "./app-mode.ts"

/** The way out for a till that can't reach its server. A server stays what it is: the other tills work on it. */
export function ChangeModeButton({ className }: { className?: string }) {
  const mode = useAppMode()
  if (mode !== "client" && mode !== "cloud") return null
  return (
    <Button variant="link" className={className} onClick={() => bridge().config.backToModeSelect()}>
      Cambiar modo de operación
    </Button>
  )
}
