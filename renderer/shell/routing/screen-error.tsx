/*
 * Replaces a route that threw, failed to load or matched nothing. It tells a missing path from a
 * real failure, and only the failure offers a retry, since reloading a path without a screen would
 * end here again.
 */
import { RotateCw, TriangleAlert } from "lucide-react"
import { useEffect } from "react"
import { isRouteErrorResponse, useRouteError } from "react-router"
import { Button } from "../kit/button.tsx"
import { FullWindowMessage } from "./full-window-message.tsx"

/** What a screen that failed, or a path without a screen, shows in its place. */
export function ScreenError() {
  const failure = useRouteError()
  const isMissing = isRouteErrorResponse(failure) && failure.status === 404
  // In an effect, so a failure is logged when it changes and not on every render.
  useEffect(() => console.error(failure), [failure])

  if (isMissing) {
    return (
      <FullWindowMessage icon={TriangleAlert} title="Esta página no existe">
        La dirección no corresponde a ninguna pantalla de Tendalix.
      </FullWindowMessage>
    )
  }
  // The reload keeps the hash, so the window starts over on the same screen.
  return (
    <FullWindowMessage
      icon={TriangleAlert}
      title="Algo falló en esta pantalla"
      actions={
        <Button variant="outline" onClick={() => window.location.reload()}>
          <RotateCw aria-hidden />
          Reintentar
        </Button>
      }
    >
      Lo que ya guardaste está a salvo. Vuelve a intentarlo y, si se repite, cierra la ventana y ábrela otra
      vez.
    </FullWindowMessage>
  )
}
