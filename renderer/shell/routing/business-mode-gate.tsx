/*
 * Draws the nested route only if the business mode allows the current path. A refused dashboard
 * page leads to the dashboard's home, and any other refused path shows a locked message.
 */
import { Lock } from "lucide-react"
import { Navigate, Outlet, useLocation } from "react-router"
import { useBusinessMode } from "../profile/profile.ts"
import { blockedRouteFallback, isPathAllowedForMode } from "./business-mode-rule.ts"
import { FullWindowMessage } from "./full-window-message.tsx"

export function BusinessModeGate() {
  const mode = useBusinessMode()
  const { pathname } = useLocation()
  if (isPathAllowedForMode(pathname, mode)) return <Outlet />

  const fallback = blockedRouteFallback(pathname)
  // "/dashboard" is open in every mode, so this cannot loop; `replace` keeps the refused path out
  // of the history.
  if (fallback) return <Navigate to={fallback} replace />
  return (
    <FullWindowMessage icon={Lock} title="Esta ventana no está disponible">
      Tu negocio opera como prestamista, sin punto de venta. Puedes cerrar esta ventana.
    </FullWindowMessage>
  )
}
