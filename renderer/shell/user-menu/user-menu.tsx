/*
 * Shows the signed-in person as a button that opens a floating menu, with entries that depend on
 * permissions and on whether this machine can update itself. The menu and the theme dialog each
 * have their own open state here. A check for updates goes through the shared updater store, which
 * is how its progress reaches the footer bar, and signing out goes through the bridge.
 */
import { ChevronsUpDown, LogOut, Palette, RefreshCw, Settings } from "lucide-react"
import { type MouseEventHandler, type Ref, useEffect, useRef, useState } from "react"
import { useNavigate } from "react-router"
import { clearPersistedQueryCache } from "../http/query-snapshot.ts"
import { initialsOf } from "../initials.ts"
import { Cut } from "../kit/cut.tsx"
import { FloatingPanel, MenuItem } from "../kit/layers/floating-panel.tsx"
import { NotificationsBell } from "../notifications/notifications-bell.tsx"
import { usePermissions } from "../profile/permissions.ts"
import { useProfile } from "../profile/profile.ts"
import { userTypeLabel } from "../profile/user-type-label.ts"
import { useUpdaterStore } from "../updater/updater-store.ts"
import { ThemeModal } from "./theme-modal.tsx"

const useSignedInPerson = () => {
  const user = useProfile((profile) => profile.userProfile)
  // Without a profile the name falls back to "Usuario" and there is no role. The trim removes the
  // space that an empty surname would leave.
  return {
    fullName: user ? `${user.name} ${user.lastname}`.trim() : "Usuario",
    roleLabel: user && userTypeLabel(user.type),
  }
}

const useUpdaterSupport = () => {
  // Starts as false, so the update entry is absent until the bridge says yes, and stays absent
  // where there is no bridge or the question fails.
  const [isSupported, setSupported] = useState(false)
  useEffect(() => {
    window.api?.updater
      .isSupported()
      .then(setSupported)
      .catch(() => {})
  }, [])
  return isSupported
}

const checkForUpdates = () => {
  // Must come before `checkNow`: it sets `manual`, without which the bar would hide "checking",
  // "available" and "up-to-date".
  useUpdaterStore.getState().startManualCheck()
  window.api?.updater.checkNow()
}

const signOut = () => {
  // Neither step is waited for. Where there is no bridge, this is the only one that happens.
  clearPersistedQueryCache()
  window.api?.auth.logout()
}

/** The signed-in person at the foot of the rail, with what belongs to them and to this machine. */
export function UserMenu({ isCollapsed }: { isCollapsed: boolean }) {
  // Shared by the button and the panel, which is anchored to it.
  const trigger = useRef<HTMLButtonElement>(null)
  const [isOpen, setOpen] = useState(false)
  const [isThemeOpen, setThemeOpen] = useState(false)
  const canUpdate = useUpdaterSupport()
  const { canAccessSettings, canAccessDashboard } = usePermissions()
  const navigate = useNavigate()
  const { fullName, roleLabel } = useSignedInPerson()

  // `detail` counts the clicks in a row: 0 from the keyboard, 1 for a first click, 2 for the
  // second of a double click. Ignoring 2 and above lets a double click open the menu once instead
  // of closing it again at once. The theme dialog stands beside the panel, not in it, so it does
  // not depend on the menu staying open. A collapsed rail shows only the avatar, so the menu
  // repeats the name and role.
  return (
    <footer>
      <UserTrigger
        ref={trigger}
        isCollapsed={isCollapsed}
        isOpen={isOpen}
        fullName={fullName}
        roleLabel={roleLabel}
        onClick={({ detail }) => detail < 2 && setOpen(!isOpen)}
      />
      {canAccessDashboard && <NotificationsBell />}
      <FloatingPanel
        open={isOpen}
        anchorRef={trigger}
        onClose={() => setOpen(false)}
        placement="top"
        offset={6}
        ariaLabel="Menú de usuario"
      >
        {isCollapsed && (
          <p className="menu-person">
            {fullName}
            <small>{roleLabel}</small>
          </p>
        )}
        {canAccessSettings && (
          <MenuItem icon={Settings} label="Configuración" onClick={() => navigate("/dashboard/settings")} />
        )}
        <MenuItem icon={Palette} label="Tema" onClick={() => setThemeOpen(true)} />
        {canUpdate && <MenuItem icon={RefreshCw} label="Buscar actualizaciones" onClick={checkForUpdates} />}
        <MenuItem icon={LogOut} label="Cerrar sesión" tone="rose" onClick={signOut} />
      </FloatingPanel>
      <ThemeModal open={isThemeOpen} onClose={() => setThemeOpen(false)} />
    </footer>
  )
}

function UserTrigger({
  ref,
  isCollapsed,
  isOpen,
  fullName,
  roleLabel,
  onClick,
}: {
  ref: Ref<HTMLButtonElement>
  isCollapsed: boolean
  isOpen: boolean
  fullName: string
  roleLabel: string | null
  onClick: MouseEventHandler
}) {
  // When collapsed, the button holds nothing but an `aria-hidden` avatar, so the label gives it
  // its name.
  return (
    <button
      ref={ref}
      type="button"
      className="user"
      aria-haspopup="menu"
      aria-expanded={isOpen}
      aria-label={isCollapsed ? fullName : undefined}
      onClick={onClick}
    >
      <i className="avatar" aria-hidden>
        {initialsOf(fullName, "?")}
      </i>
      {!isCollapsed && (
        <>
          <span>
            <Cut as="b" text={fullName} />
            {roleLabel && <Cut as="small" text={roleLabel} />}
          </span>
          <ChevronsUpDown aria-hidden />
        </>
      )}
    </button>
  )
}
