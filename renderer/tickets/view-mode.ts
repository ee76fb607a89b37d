import type { ViewMode } from "../shell/kit/view-mode-toggle.tsx"
import { useProfileStore } from "../shell/profile/profile-store.ts"
import { useUserPref } from "../shell/use-user-pref.ts"

/** Whether this user sees a ticket in a dialog or in a window of its own. */
export function useSaleTicketViewMode(): [ViewMode, (mode: ViewMode) => void] {
  const userId = useProfileStore((store) => store.userProfile?.id)
  const [mode, setMode] = useUserPref(userId ? `sale_ticket_view::${userId}` : null, "modal")
  return [mode === "window" ? "window" : "modal", setMode]
}
