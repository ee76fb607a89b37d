import { useQuery } from "@tanstack/react-query"
import type { ListedRole, RoleRecord } from "../../../common/access/staff.ts"
import { LEGACY_EMPLOYEE_PERMISSIONS, type PermissionKey } from "../../../common/permission-keys.ts"
import { api, payloadOf } from "../../shell/http/api.ts"
import { refresh } from "../../shell/operations/refresh.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"

export const ROLES_PATH = "/dashboard/roles"

export const isRoleEditable = ({ is_editable }: RoleRecord) => is_editable

export const getRoles = () => payloadOf(api.get<ListedRole[]>("/roles"))

const NO_ROLES: ListedRole[] = []

/** Every role of the business. `error` is there only while none could be read. */
export function useRoles() {
  const { data, isLoading, error, refetch } = useQuery({ queryKey: ["roles"], queryFn: getRoles })
  return { data, roles: data ?? NO_ROLES, isLoading, error: data ? null : error, refetch }
}

type RoleValues = Pick<RoleRecord, "name" | "color" | "icon" | "permissions">

/** Without an id it makes a new role. */
export async function saveRole(id: number | null, role: RoleValues) {
  await (id ? api.put(`/roles/${id}`, role) : api.post("/roles", role))
  refresh("staff")
}

export async function deleteRole(id: number) {
  await api.delete(`/roles/${id}`)
  refresh("staff")
}

const CHARGING_KEYS = ["canAccessPOS", "canViewAllSales"] as const

/** Of an employee without a role, whose rights are more than most people expect. */
export const RIGHTS_WITHOUT_ROLE = "cambiar productos y precios, registrar gastos y ver la cartera"

/** What a role is for, and at the till: there whoever may not charge only finds that the buttons are missing. */
export function useRoleHint(roleId: number | null, keysWithoutRole = LEGACY_EMPLOYEE_PERMISSIONS): string {
  const { roles } = useRoles()
  const me = usePermissions()
  const hint = "Define a qué módulos puede acceder. Sin rol usa los permisos por defecto."
  const keys = roleId === null ? keysWithoutRole : roles.find(({ id }) => id === roleId)?.permissions
  if (!keys?.includes("canAccessPOS") || keys.includes("canViewAllSales")) return hint
  const [charging] = roles
    .filter((role) => isRoleEditable(role) && holdsAll(me, role.permissions))
    .filter(({ permissions }) => CHARGING_KEYS.every((key) => permissions.includes(key)))
    .toSorted((one, other) => one.permissions.length - other.permissions.length)
  return `${hint} Así registra pedidos, pero no cobra.${charging ? ` Para que cobre, elige ${charging.name}.` : ""}`
}

/** Nobody gives, or takes from somebody, keys that they lack themselves: the server refuses it. */
export const holdsAll = (held: Record<PermissionKey, boolean>, keys: readonly PermissionKey[]) =>
  keys.every((key) => held[key])
