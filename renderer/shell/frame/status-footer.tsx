/*
 * Draws the bar of state badges. The badge of daily health needs two answers from the profile: an
 * administrator, and a mode other than lender. The group on the right depends on neither and shows
 * for everybody.
 */
import { usePermissions } from "../profile/permissions.ts"
import { useIsLenderMode } from "../profile/profile.ts"
import { DailyHealthBadge } from "../status/daily-health-badge.tsx"
import { OutboxBadge } from "../status/outbox-badge.tsx"
import { RuntimeModeBadge } from "../status/runtime-mode-badge.tsx"
import { ServerStatusBadge } from "../status/server-status-badge.tsx"
import { AppVersionLabel } from "../updater/app-version-label.tsx"

export function StatusFooter() {
  const { isAdmin } = usePermissions()
  const isLender = useIsLenderMode()
  return (
    <footer>
      {isAdmin && !isLender && <DailyHealthBadge />}
      <div className="right">
        <OutboxBadge />
        <AppVersionLabel />
        <ServerStatusBadge />
        <RuntimeModeBadge />
      </div>
    </footer>
  )
}
