import { sql } from "kysely"
import { z } from "zod"
import type { EmployeeRecord } from "../../../common/access/staff.ts"
import { invalidInput } from "../../../common/business-error.ts"
import type { Tx } from "../../database/data-source.ts"
import { buildSyntheticEmail } from "../../database/shop/synthetic-email.ts"
import { refuseDuplicates } from "../../database/unique-violation.ts"
import { optionalText, parseBody } from "../../service-access/rest/request-values.ts"
import { ensureMirrorUserForEmployee } from "../mirror-user.ts"
import { hash } from "../passwords.ts"
import { askForNewPassword } from "../sign-in/new-password.ts"
import { changeEmployee, writeEmployee } from "./employee-records.ts"
import { findDefaultRoleId, requireKeysOfEmployee, requireKeysOfRole } from "./employee-roles.ts"

const credentialsSchema = z.object({
  username: optionalText("El usuario").transform((username) => username?.toLowerCase()),
  password: z.string("La contraseña debe ser un texto").nullish(),
})

/** What the body gives of the two, the password as its hash. */
export async function parseCredentials(body: unknown): Promise<{ username?: string; password?: string }> {
  const { username, password } = parseBody(credentialsSchema, body)
  return { ...(username && { username }), ...(password && { password: await hash(password) }) }
}

const taken = () => invalidInput("El nombre de usuario ya está en uso")

/** Taken by another employee, archived or not, or by the account whose address it would give. */
export const refuseTakenUsername = <T>(write: Promise<T>) => refuseDuplicates(write, taken())

/**
 * Older names may hold capitals, which nobody has to mind when signing in. There an account's address comes before an
 * employee's name.
 */
export async function assertFreeUsername(tx: Tx, username: string | undefined): Promise<void> {
  if (!username) return
  const other = await tx
    .selectFrom("employees")
    .select("id")
    .where(sql`lower(username)`, "=", username)
    .union(tx.selectFrom("users").select("id").where(sql`lower(email)`, "=", username))
    .executeTakeFirst()
  if (other) throw taken()
}

/** The mirror account follows: it signs in with the same password, under the address of the username. */
export async function updateCredentials(id: number, body: unknown): Promise<EmployeeRecord> {
  const credentials = await parseCredentials(body)
  if (!credentials.username && !credentials.password) {
    throw invalidInput("Debe proporcionar al menos un campo para actualizar")
  }
  const change = changeEmployee(id, async (tx, employee) => {
    await requireKeysOfRole(tx, employee.role_id)
    const { password } = credentials
    const keepsName = credentials.username === employee.username?.toLowerCase()
    const username = keepsName ? undefined : credentials.username
    if (!password && !username) return
    await assertFreeUsername(tx, username)
    const changes = { ...(username && { username }), ...(password && { password }) }
    await writeEmployee(tx, id, changes)
    const userId = await ensureMirrorUserForEmployee(tx, { ...employee, ...changes })
    await tx
      .updateTable("users")
      .set({ email: username && buildSyntheticEmail(username), password, updated_at: sql<Date>`now()` })
      .where("id", "=", userId)
      .execute()
  })
  const employee = await refuseTakenUsername(change)
  if (credentials.password && employee.user_id !== null) askForNewPassword(employee.user_id)
  return employee
}

const toggleSchema = z.object({ enabled: z.boolean("enabled debe ser un valor booleano") })

/** Withdrawing the sign-in leaves role, account and register for the day it is given back. */
export function toggleLogin(id: number, body: unknown): Promise<EmployeeRecord> {
  const { enabled } = parseBody(toggleSchema, body)
  return changeEmployee(id, async (tx, employee) => {
    if (!enabled) {
      await requireKeysOfEmployee(tx, employee)
      return writeEmployee(tx, id, { login_enabled: false })
    }
    if (!employee.username) {
      throw invalidInput(
        "El empleado no tiene credenciales configuradas. Debe asignar usuario y contraseña primero.",
      )
    }
    const role_id = employee.role_id ?? (await findDefaultRoleId(tx))
    await requireKeysOfRole(tx, role_id)
    await writeEmployee(tx, id, { login_enabled: true, role_id })
    return ensureMirrorUserForEmployee(tx, employee)
  })
}
