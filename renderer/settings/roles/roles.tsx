/*
 * Lists the roles as cards and leads to the editor for a new or an existing one. Loaded receives
 * the query and shows skeletons while waiting; its child then draws either the empty state or the
 * grid. Each card judges by the role's own flags whether it can be opened.
 */
import { ChevronRight, Lock, Plus, ShieldCheck, UsersRound } from "lucide-react"
import { useNavigate } from "react-router"
import type { ListedRole } from "../../../common/access/staff.ts"
import { formatCount } from "../../../common/formats/numbers.ts"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { ReportHeader } from "../../shell/kit/sections/report-header.tsx"
import { Skeleton } from "../../shell/kit/skeleton.tsx"
import { TOTAL_PERMISSIONS } from "./permission-catalog.ts"
import { RoleIconBadge } from "./role-badge.tsx"
import { roleColor } from "./role-look.ts"
import { isRoleEditable, ROLES_PATH, useRoles } from "./role-service.ts"

/** What each employee may see and do, by the role that they hold. */
export function Roles() {
  const navigate = useNavigate()
  // Leads to an address without a numeric id, which the editor takes as a new role. It serves both
  // the header's button and the one in the empty state.
  const create = () => navigate(`${ROLES_PATH}/new`)
  // useRoles is called inside a prop below, yet it is a hook of this component: no early return
  // may be put before this point.
  return (
    <div className="grid gap-4">
      <ReportHeader
        title="Roles y permisos"
        subtitle="Define qué puede ver y hacer cada empleado dentro del sistema"
        actions={
          <Button onClick={create}>
            <Plus aria-hidden />
            Nuevo rol
          </Button>
        }
      />
      <Loaded
        query={useRoles()}
        what="la lista de roles"
        waiting={
          <div className="role-grid">
            {[1, 2, 3].map((card) => (
              <Skeleton key={card} className="h-46" />
            ))}
          </div>
        }
      >
        {(roles) =>
          roles.length === 0 ? (
            <ReportEmptyState
              icon={ShieldCheck}
              title="Sin roles configurados"
              hint="Crea tu primer rol para asignar permisos a tus empleados"
              action={
                <Button variant="outline" onClick={create}>
                  <Plus aria-hidden />
                  Nuevo rol
                </Button>
              }
            />
          ) : (
            <div className="role-grid">
              {roles.map((role) => (
                <RoleCard
                  key={role.id}
                  role={role}
                  onOpen={() => navigate(`${ROLES_PATH}/${role.id}/edit`)}
                />
              ))}
            </div>
          )
        }
      </Loaded>
    </div>
  )
}

/**
 * One role with its badges, coverage and number of employees. The content is built once and then
 * wrapped according to whether the card can be opened.
 */
function RoleCard({ role, onOpen }: { role: ListedRole; onOpen: () => void }) {
  const isEditable = isRoleEditable(role)
  // Drives the figure and the bar: 10 of 25 permissions give round(100 * 10 / 25), a width of 40%.
  const { length } = role.permissions
  // Checked here because it goes straight into styles, where a stored text that is no colour would
  // leave the bar without one.
  const color = roleColor(role.color)
  // A CSS custom property, inherited by everything in the card, so that style rules can use the
  // role's colour.
  const glow = { "--role": color }
  const content = (
    <>
      <span className="marks">
        <RoleIconBadge role={role} className="lg" />
        {role.is_system && <SystemBadge />}
        {!isEditable && (
          <Badge tone="due">
            <Lock aria-hidden />
            No editable
          </Badge>
        )}
      </span>
      <Cut as="strong" text={role.name} />
      <span className="coverage">
        Permisos de acceso
        <span>
          <b>{length}</b> / {TOTAL_PERMISSIONS}
        </span>
        <span className="bar thin" aria-hidden>
          <i
            style={{
              width: `${Math.round((100 * length) / TOTAL_PERMISSIONS)}%`,
              background: color,
            }}
          />
        </span>
      </span>
      <span className="foot">
        <UsersRound aria-hidden />
        {formatCount(role.employee_count, "empleado", "empleados")}
        <span>
          {isEditable ? (
            <>
              Editar
              <ChevronRight aria-hidden />
            </>
          ) : (
            <>
              <Lock aria-hidden />
              Acceso total
            </>
          )}
        </span>
      </span>
    </>
  )
  // Only an editable role becomes a button. The other is a plain div, which takes neither focus
  // nor clicks, in line with the editor, which sends such roles back to this list.
  return isEditable ? (
    <button type="button" className="role-card" style={glow} onClick={onOpen}>
      {content}
    </button>
  ) : (
    <div className="role-card" style={glow}>
      {content}
    </div>
  )
}

/**
 * Marks roles with is_system, here and in the editor's heading. That flag is separate from
 * is_editable: a card may show this badge and still open, and in the editor it is is_system that
 * hides the delete button.
 */
export const SystemBadge = () => (
  <Badge>
    <ShieldCheck aria-hidden />
    Sistema
  </Badge>
)
