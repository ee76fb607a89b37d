import { BusinessError, forbidden } from "../../common/business-error.ts"
import {
  LEGACY_EMPLOYEE_PERMISSIONS,
  PERMISSION_KEYS,
  type PermissionKey,
  sanitizePermissionKeys,
} from "../../common/permission-keys.ts"
import { OUT_OF_SERVICE } from "../../common/refusal-codes.ts"
import { getDataSource, type Tx } from "../database/data-source.ts"
import { type CurrentUser, getCurrentUser, getCurrentUserOrNull, isPrivilegedUser } from "./acting-user.ts"

/**
 * What an operation asks of the person who calls it. A list admits whoever holds any one of its keys, `allOf`
 * whoever holds every one; "owner" admits only the privileged, who pass every other check too.
 * "signed-in" asks for no key. An employee who was archived or lost the sign-in may still have a token: only
 * "any-token" admits that one.
 */
export type Right =
  | "any-token"
  | "signed-in"
  | "owner"
  | PermissionKey
  | readonly PermissionKey[]
  | { allOf: readonly PermissionKey[] }

type Holder = Pick<CurrentUser, "user_id" | "type">

/**
 * The keys that the user holds at this moment. Read anew each time, so that a changed role, an archived employee
 * or a withdrawn sign-in takes effect on the next request, however long the token still lives.
 */
export const resolveEffectivePermissions = async (user: Holder, source?: Tx): Promise<PermissionKey[]> =>
  (await findKeys(user, source)) ?? []

/** Whether the holder of a token still works here, with a sign-in. */
export const isInService = async (user: Holder): Promise<boolean> => (await findKeys(user)) !== null

/** Null for a person who no longer works here. An empty list is another thing: a role without any key. */
async function findKeys(user: Holder, source?: Tx): Promise<PermissionKey[] | null> {
  if (isPrivilegedUser(user)) return [...PERMISSION_KEYS]
  const employee = await (source ?? getDataSource())
    .selectFrom("employees")
    .leftJoin("roles", "roles.id", "employees.role_id")
    .select(["employees.is_archived", "employees.login_enabled", "employees.role_id", "roles.permissions"])
    .where("employees.user_id", "=", user.user_id)
    .executeTakeFirst()
  // A manager's account needs no employee behind it; an employee's does.
  if (!employee) return user.type === "employee" ? null : [...LEGACY_EMPLOYEE_PERMISSIONS]
  if (employee.is_archived || !employee.login_enabled) return null
  return employee.role_id === null
    ? [...LEGACY_EMPLOYEE_PERMISSIONS]
    : sanitizePermissionKeys(employee.permissions)
}

async function holdsRight(user: CurrentUser, right: Right): Promise<boolean> {
  if (right === "any-token" || isPrivilegedUser(user)) return true
  if (right === "owner") return false
  const keys = await findKeys(user)
  if (keys === null) throw new BusinessError("Sin permisos", { status: 403, code: OUT_OF_SERVICE })
  if (right === "signed-in") return true
  const held = new Set(keys)
  if (typeof right === "string") return held.has(right)
  return "allOf" in right ? right.allOf.every((key) => held.has(key)) : right.some((key) => held.has(key))
}

/**
 * Refuses unless the acting user may do this: the request's user on the REST road, the person signed in on this
 * machine on the bridge. Where the installation works against another server, that server checks.
 */
export async function requireRight(right: Right): Promise<void> {
  const user = getCurrentUserOrNull()
  if (!user) throw new BusinessError("No autorizado", { status: 401 })
  if (!(await holdsRight(user, right))) throw forbidden()
}

/** Whose sales the acting user sees: null for everybody's, else the id that `created_by_id` must have. */
export async function resolveSalesScopeUserId(): Promise<number | null> {
  const user = getCurrentUser()
  const seesAll = (await resolveEffectivePermissions(user)).includes("canViewAllSales")
  return seesAll ? null : user.user_id
}

/** For owners only, where the screen is shown to others too: they read `refusal`. */
export const ownersOnly = (refusal: string) => (): Right => {
  if (!isPrivilegedUser(getCurrentUser())) throw forbidden(refusal)
  return "owner"
}
