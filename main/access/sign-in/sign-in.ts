import { sql } from "kysely"
import type { LoginResult } from "../../../common/access/profile.ts"
import { BusinessError, invalidInput } from "../../../common/business-error.ts"
import { getDataSource } from "../../database/data-source.ts"
import { inTransaction } from "../../database/transaction.ts"
import type { CurrentUser } from "../../identity/acting-user.ts"
import { generateToken } from "../../identity/tokens.ts"
import { ensureMirrorUserForEmployee } from "../mirror-user.ts"
import { verify } from "../passwords.ts"

/** Who may sign in: an account of `users`, or an employee by way of the mirror user. */
type Account = LoginResult["user"] & Pick<CurrentUser, "account">

/** One text whichever check failed, so that a refusal tells a stranger nothing. */
const refused = () => new BusinessError("Credenciales inválidas", { status: 401 })

export async function signIn({ username, password }: Record<string, unknown>): Promise<LoginResult> {
  if (typeof username !== "string" || typeof password !== "string" || !username || !password) {
    throw invalidInput("Usuario y contraseña requeridos")
  }
  const { account, ...user } = await authenticate(username, password)
  const { id: user_id, name, lastname, type } = user
  const books = await nameBooks()
  return { access_token: await generateToken({ user_id, name, lastname, type, account, books }), user }
}

/** The moment of the shop's first user: it is in every backup, and no other shop has it. */
async function nameBooks(): Promise<string> {
  const first = await getDataSource()
    .selectFrom("users")
    .select("created_at")
    .orderBy("id")
    .limit(1)
    .executeTakeFirstOrThrow()
  return first.created_at.getTime().toString(36)
}

/** Costs two look-ups and one comparison whether or not the account exists. */
export async function authenticate(identifier: string, password: string): Promise<Account> {
  const [user, employee] = await Promise.all([findUser(identifier), findEmployee(identifier)])
  const matches = await verify(user ? user.password : employee?.password, password)

  if (user) {
    if (!matches) throw refused()
    const { id, name, lastname, email, type, employee_id } = user
    if (employee_id === null) return { id, name, lastname, email, type, account: "user" }
    if (user.is_archived || !user.login_enabled) throw refused()
    await noteLogin(employee_id)
    return { id, name, lastname, email, type, account: "employee" }
  }

  if (!employee?.login_enabled || !matches) throw refused()
  await noteLogin(employee.id)
  const id = await inTransaction((tx) => ensureMirrorUserForEmployee(tx, employee))
  const email = employee.email || employee.username || ""
  return { id, name: employee.name, lastname: "", email, type: "employee", account: "employee" }
}

/** As typed first; then as the setup stores an address: trimmed and in lower case. */
const spellings = (identifier: string) => [identifier, identifier.trim(), identifier.trim().toLowerCase()]

function findUser(identifier: string) {
  const names = spellings(identifier)
  return getDataSource()
    .selectFrom("users")
    .leftJoin("employees", "employees.user_id", "users.id")
    .select(["users.id", "users.name", "users.lastname", "users.email", "users.type", "users.password"])
    .select(["employees.id as employee_id", "employees.is_archived", "employees.login_enabled"])
    .where("users.email", "in", names)
    .orderBy(sql`array_position(${names}::text[], users.email)`)
    .limit(1)
    .executeTakeFirst()
}

/** Older names may hold capitals, and two may differ in nothing else: then the one as typed is meant. */
function findEmployee(identifier: string) {
  const name = identifier.trim()
  return getDataSource()
    .selectFrom("employees")
    .selectAll()
    .where(sql<boolean>`lower(username) = lower(${name})`)
    .where("is_archived", "=", false)
    .orderBy(sql`username = ${name}`, "desc")
    .orderBy("username")
    .limit(1)
    .executeTakeFirst()
}

const noteLogin = (employeeId: number) =>
  getDataSource()
    .updateTable("employees")
    .set({ last_login: new Date() })
    .where("id", "=", employeeId)
    .execute()
