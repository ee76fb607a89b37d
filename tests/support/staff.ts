/*
 * Creates a role, a user and an employee, in that order because the employee row holds the ids of
 * the other two. The result carries the claims for an access token, not a signed token.
 */
import type { PermissionKey } from "../../common/permission-keys.ts"
import type { AccessTokenClaims } from "../../main/access/tokens.ts"
import { getDataSource } from "../../main/database/data-source.ts"

/**
 * `claims.user_id` is the id of the `users` row, while `employeeId` is that of the `employees`
 * row; the two need not be equal.
 */
interface Staff {
  claims: AccessTokenClaims
  employeeId: number
  roleId: number
}

/** An employee who may sign in and holds exactly the given keys, ready to call the REST server. */
export async function addStaff(name: string, permissions: PermissionKey[]): Promise<Staff> {
  const { id: roleId } = await getDataSource()
    .insertInto("roles")
    .values({ name: `Rol de ${name}`, permissions: JSON.stringify(permissions) })
    .returning("id")
    .executeTakeFirstOrThrow()
  // The email is built from the name, so staff of one database need different names to have
  // different emails.
  const { id: user_id } = await getDataSource()
    .insertInto("users")
    .values({ name, lastname: "", email: `${name}@test`, password: "", type: "employee" })
    .returning("id")
    .executeTakeFirstOrThrow()
  const { id: employeeId } = await getDataSource()
    .insertInto("employees")
    .values({ name, user_id, role_id: roleId, login_enabled: true, created_by: "Ana", created_by_id: 1 })
    .returning("id")
    .executeTakeFirstOrThrow()
  return { claims: { user_id, name, type: "employee", account: "employee" }, employeeId, roleId }
}
