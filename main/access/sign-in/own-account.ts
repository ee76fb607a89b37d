import { sql } from "kysely"
import { z } from "zod"
import type { AccountRecord } from "../../../common/access/account.ts"
import { BusinessError, conflict, invalidInput, notFound } from "../../../common/business-error.ts"
import { EMAIL_RE } from "../../../common/email-address.ts"
import { getDataSource } from "../../database/data-source.ts"
import { refuseDuplicates } from "../../database/unique-violation.ts"
import { parseBody, requiredText } from "../../service-access/rest/request-values.ts"
import { hash, verify } from "../passwords.ts"
import { askForNewPassword } from "./new-password.ts"

const ACCOUNT = ["id", "name", "lastname", "email", "type"] as const

const existing = <T>(row: T | undefined): T => {
  if (!row) throw notFound("Usuario no encontrado")
  return row
}

export const readAccount = async (id: number): Promise<AccountRecord> =>
  existing(await getDataSource().selectFrom("users").select(ACCOUNT).where("id", "=", id).executeTakeFirst())

const changesSchema = z.object({
  name: requiredText("El nombre es obligatorio.").optional(),
  lastname: requiredText("El apellido es obligatorio.").optional(),
  email: z
    .string("El correo electrónico no es válido.")
    .trim()
    .toLowerCase()
    .regex(EMAIL_RE, "El correo electrónico no es válido.")
    .optional(),
})

export async function updateAccount(id: number, body: unknown): Promise<AccountRecord> {
  const changes = parseBody(changesSchema, body)
  const taken = conflict("Ya existe una cuenta con ese correo.", "EMAIL_TAKEN")
  const { email } = await readAccount(id)
  if (changes.email && changes.email !== email && (await findEmployeeNamed(changes.email))) throw taken
  const account = getDataSource()
    .updateTable("users")
    .set({ ...changes, updated_at: sql<Date>`now()` })
    .where("id", "=", id)
    .returning(ACCOUNT)
    .executeTakeFirst()
  return existing(await refuseDuplicates(account, taken))
}

/** An employee whose username is an account's address could never sign in: the account comes first. */
const findEmployeeNamed = (email: string) =>
  getDataSource()
    .selectFrom("employees")
    .select("id")
    .where(sql`lower(username)`, "=", email)
    .executeTakeFirst()

const SHORTEST_PASSWORD = 8
const password = z.string("Todos los campos son obligatorios.").min(1, "Todos los campos son obligatorios.")
const passwordsSchema = z.object({
  current_password: password,
  new_password: password,
  confirm_password: password,
})

/** Who changes it stays signed in; wherever else the account is open, it asks for the new one. */
export async function changePassword(id: number, body: unknown): Promise<{ updated: true }> {
  const { current_password, new_password, confirm_password } = parseBody(passwordsSchema, body)
  if (new_password.length < SHORTEST_PASSWORD) {
    throw invalidInput(`La nueva contraseña debe tener al menos ${SHORTEST_PASSWORD} caracteres.`)
  }
  if (new_password !== confirm_password) {
    throw invalidInput("La nueva contraseña y su confirmación no coinciden.")
  }
  if (new_password === current_password) {
    throw invalidInput("La nueva contraseña debe ser distinta a la actual.")
  }
  const users = getDataSource()
  const stored = existing(
    await users.selectFrom("users").select("password").where("id", "=", id).executeTakeFirst(),
  )
  if (!(await verify(stored.password, current_password))) {
    throw new BusinessError("La contraseña actual es incorrecta.", { status: 401 })
  }
  await users
    .updateTable("users")
    .set({ password: await hash(new_password), updated_at: sql<Date>`now()` })
    .where("id", "=", id)
    .execute()
  askForNewPassword(id)
  return { updated: true }
}
