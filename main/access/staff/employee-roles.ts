import { sql } from "kysely"
import { findDefaultRole } from "../../../common/access/staff.ts"
import { BusinessError, forbidden } from "../../../common/business-error.ts"
import { LEGACY_EMPLOYEE_PERMISSIONS, sanitizePermissionKeys } from "../../../common/permission-keys.ts"
import type { Tx } from "../../database/data-source.ts"
import type { Employee } from "../../database/tables.ts"
import { getCurrentUser } from "../../identity/acting-user.ts"
import { resolveEffectivePermissions } from "../../identity/rights.ts"
import { readId } from "../../service-access/rest/request-values.ts"

export async function findDefaultRoleId(tx: Tx): Promise<number | null> {
  const roles = await tx.selectFrom("roles").select(["id", "name", "is_default"]).execute()
  return findDefaultRole(roles)?.id ?? null
}

/** Spelt in any way, as the roles' names are unique. */
async function findRoleIdByName(tx: Tx, name: string): Promise<number | null> {
  const role = await tx
    .selectFrom("roles")
    .select("id")
    .where(sql<boolean>`lower(btrim(name)) = lower(${name})`)
    .executeTakeFirst()
  return role?.id ?? null
}

const findRole = (tx: Tx, id: number) =>
  tx.selectFrom("roles").select("permissions").where("id", "=", id).executeTakeFirst()

/** The role that a body names: null for none, undefined where it says nothing. */
export async function checkRoleId(tx: Tx, value: unknown): Promise<number | null | undefined> {
  if (value === undefined || value === null) return value
  if (typeof value !== "number" || !Number.isInteger(value) || value <= 0) {
    throw new BusinessError("El role_id proporcionado es inválido.")
  }
  if (!(await findRole(tx, readId(value) ?? 0))) throw new BusinessError("El rol especificado no existe.")
  return value
}

/**
 * Nobody gains a key by managing the staff: giving a role, or taking over the credentials of who holds it, is for
 * those who hold all its keys themselves. No role at all has keys too.
 */
export async function requireKeysOfRole(tx: Tx, roleId: number | null): Promise<void> {
  const keys =
    roleId === null
      ? LEGACY_EMPLOYEE_PERMISSIONS
      : sanitizePermissionKeys((await findRole(tx, roleId))?.permissions)
  const held = await resolveEffectivePermissions(getCurrentUser(), tx)
  if (!keys.every((key) => held.includes(key))) throw forbidden()
}

/** Else one would demote a superior and then set her password. Who has neither role nor account holds no key. */
export async function requireKeysOfEmployee(tx: Tx, { role_id, user_id }: Employee): Promise<void> {
  if (role_id !== null || user_id !== null) await requireKeysOfRole(tx, role_id)
}

/** Who becomes a cashier sees the cash, and who stops being one no longer; undefined leaves the switch alone. */
export async function resolveCashVisibilityOnRoleChange(
  tx: Tx,
  role: number | null,
  previous: number | null,
): Promise<boolean | undefined> {
  const cashier = await findRoleIdByName(tx, "Cajero")
  if (cashier === null || (role === cashier) === (previous === cashier)) return undefined
  return role === cashier
}
