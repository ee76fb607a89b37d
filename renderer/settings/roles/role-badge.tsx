/*
 * Draws a role's icon and colour, alone as a tile or with the name as a pill. Both pass the stored
 * values through role-look first, so unknown ones fall back to the defaults.
 */
import type { RoleRecord } from "../../../common/access/staff.ts"
import { Cut } from "../../shell/kit/cut.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { getRoleIcon, roleColor } from "./role-look.ts"

type Look = Pick<RoleRecord, "color" | "icon">

/** The role's icon in its colour, on a tint of the same. */
export function RoleIconBadge({ role, className }: { role: Look; className?: string }) {
  const Icon = getRoleIcon(role.icon)
  // Has to be six-digit hex, because the tint appends an alpha byte: #6366f1 becomes #6366f11f,
  // about 12% opaque.
  const color = roleColor(role.color)
  return (
    <i
      aria-hidden
      className={joinClasses("tile role-tile", className)}
      style={{ color, background: `${color}1f` }}
    >
      <Icon />
    </i>
  )
}

export function RoleBadge({ role }: { role: Look & Pick<RoleRecord, "name"> }) {
  const Icon = getRoleIcon(role.icon)
  const color = roleColor(role.color)
  return (
    <span className="pill role-badge" style={{ background: `${color}1f` }} title={role.name}>
      <Icon aria-hidden color={color} />
      <Cut text={role.name} />
    </span>
  )
}
