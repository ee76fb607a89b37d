import { sql } from "kysely"
import { operationFailed } from "../../common/business-error.ts"
import type { Tx } from "../database/data-source.ts"
import { buildSyntheticEmail } from "../database/shop/synthetic-email.ts"
import type { Employee } from "../database/tables.ts"

/**
 * The account under which an employee acts: it owns the cash register and signs what the employee records. Made
 * when it is first needed, and kept for good.
 */
export async function ensureMirrorUserForEmployee(
  tx: Tx,
  employee: Pick<Employee, "id" | "name" | "username" | "password" | "user_id">,
): Promise<number> {
  if (employee.user_id !== null) return employee.user_id
  const { username, password } = employee
  if (!username || !password) throw operationFailed("El empleado no tiene credenciales configuradas")
  const email = buildSyntheticEmail(username)
  // Two first sign-ins at once: the second waits here for the first and takes its row.
  await tx
    .insertInto("users")
    .values({ name: employee.name, lastname: "", email, password, type: "employee", balance: 0 })
    .onConflict((conflict) => conflict.column("email").doNothing())
    .execute()
  const { id } = await tx
    .selectFrom("users")
    .select("id")
    .where("email", "=", email)
    .executeTakeFirstOrThrow()
  await tx
    .updateTable("employees")
    .set({ user_id: id, updated_at: sql<Date>`now()` })
    .where("id", "=", employee.id)
    .execute()
  return id
}
