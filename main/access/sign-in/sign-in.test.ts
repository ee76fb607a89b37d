import * as crypto from "node:crypto"
import type { Insertable } from "kysely"
import { beforeAll, describe, expect, test, vi } from "vitest"
import { PERMISSION_KEYS } from "../../../common/permission-keys.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { getDataSource } from "../../database/data-source.ts"
import type { EmployeeTable } from "../../database/tables.ts"
import { readUserFromToken } from "../../identity/tokens.ts"
import { hash } from "../passwords.ts"
import { createFirstOwner } from "./first-owner.ts"
import { signIn } from "./sign-in.ts"

vi.mock("node:crypto", { spy: true })

useTestDatabase()
const call = await startRestServer()

const PASSWORD = "café con leche"
let ownerId: number

beforeAll(async () => {
  const owner = { name: "Ana", lastname: "Ruiz", email: " Ana@Tienda.co ", company_name: " La Tienda " }
  ownerId = (await createFirstOwner({ ...owner, password: PASSWORD })).userId
  const password = await hash(PASSWORD)
  const common = { password, login_enabled: true, created_by: "Ana Ruiz", created_by_id: ownerId }
  const employees: (Partial<Insertable<EmployeeTable>> & { name: string; username: string })[] = [
    { name: "Luz", username: "caja1", email: "luz@correo.co", can_view_cash: true },
    { name: "Sin acceso", username: "quieto", login_enabled: false },
    { name: "Archivado", username: "viejo", is_archived: true },
    { name: "Sin clave", username: "nuevo", password: null },
  ]
  await getDataSource()
    .insertInto("employees")
    .values(employees.map((employee) => ({ ...common, ...employee })))
    .execute()
})

const readEmployee = (username: string) =>
  getDataSource()
    .selectFrom("employees")
    .selectAll()
    .where("username", "=", username)
    .executeTakeFirstOrThrow()

test.each(["ana@tienda.co", "Ana@Tienda.co", " ANA@tienda.co "])(
  "the owner signs in as %o",
  async (username) => {
    const { user, access_token } = await signIn({ username, password: PASSWORD })
    expect(user).toEqual({
      id: ownerId,
      name: "Ana",
      lastname: "Ruiz",
      email: "ana@tienda.co",
      type: "owner",
    })
    expect(await readUserFromToken(access_token)).toMatchObject({
      user_id: ownerId,
      full_name: "Ana Ruiz",
      type: "owner",
      account: "user",
    })
  },
)

test("an employee acts through one mirror account, whichever way it signs in", async () => {
  // Two tills at once: both must end on the same account.
  const signIns = await Promise.all([1, 2].map(() => signIn({ username: "caja1", password: PASSWORD })))
  const { user_id, last_login, id } = await readEmployee("caja1")
  expect(last_login).not.toBeNull()
  expect(user_id).not.toBe(id)
  for (const { user, access_token } of signIns) {
    expect(user).toEqual({ id: user_id, name: "Luz", lastname: "", email: "luz@correo.co", type: "employee" })
    expect(await readUserFromToken(access_token)).toMatchObject({
      user_id,
      type: "employee",
      account: "employee",
    })
  }
  const mirror = await getDataSource()
    .selectFrom("users")
    .selectAll()
    .where("id", "=", user_id)
    .executeTakeFirst()
  const byAddress = await signIn({ username: mirror?.email, password: PASSWORD })
  expect(await readUserFromToken(byAddress.access_token)).toMatchObject({ user_id, account: "employee" })

  await getDataSource().updateTable("employees").set({ login_enabled: false }).where("id", "=", id).execute()
  await expect(signIn({ username: mirror?.email, password: PASSWORD })).rejects.toThrow(
    "Credenciales inválidas",
  )
  await getDataSource().updateTable("employees").set({ login_enabled: true }).where("id", "=", id).execute()
})

test.each([
  ["a wrong password", "ana@tienda.co", "otra"],
  ["an employee's wrong password", "caja1", "otra"],
  ["an unknown account", "nadie@tienda.co", PASSWORD],
  ["a withdrawn sign-in", "quieto", PASSWORD],
  ["an archived employee", "viejo", PASSWORD],
  ["an employee without a password", "nuevo", PASSWORD],
])("%s is refused in the same words after the same effort", async (_case, username, password) => {
  vi.mocked(crypto.argon2).mockClear()
  await expect(signIn({ username, password })).rejects.toMatchObject({
    status: 401,
    message: "Credenciales inválidas",
  })
  expect(crypto.argon2).toHaveBeenCalledOnce()
})

test.each([
  {},
  { username: "ana@tienda.co" },
  { username: "", password: "x" },
  { username: ["a"], password: "x" },
])("%o lacks something", async (body) => {
  await expect(signIn(body)).rejects.toMatchObject({
    status: 400,
    message: "Usuario y contraseña requeridos",
  })
})

describe("over the network", () => {
  test("the token of a sign-in opens the profile", async () => {
    const body = { username: "ana@tienda.co", password: PASSWORD }
    const { status, reply } = await call("POST /auth/user", { body })
    expect(status).toBe(200)
    const profile = await call("GET /auth/profile", {
      headers: { authorization: `Bearer ${reply.payload.access_token}` },
    })
    expect(profile.reply.payload).toMatchObject({
      company_profile: { primary: { name: "La Tienda", is_branch: false, balance: 0, address: null } },
      user_profile: { id: ownerId, type: "owner", can_view_profit: true, permissions: [...PERMISSION_KEYS] },
    })
    expect(profile.reply.payload.company_profile.companies).toHaveLength(1)
  })

  test("an employee's profile shows its own id, flags and rights", async () => {
    const { id, user_id } = await readEmployee("caja1")
    const as = { user_id: user_id!, type: "employee", account: "employee" } as const
    const { reply } = await call("GET /auth/profile", { as })
    expect(reply.payload.user_profile).toMatchObject({
      id,
      email: "luz@correo.co",
      lastname: "",
      can_view_cash: true,
      can_view_profit: false,
    })
    expect(reply.payload.user_profile.permissions).toHaveLength(12)
  })

  test.each([
    ["employee", "Empleado no encontrado", { code: "OUT_OF_SERVICE" }],
    ["user", "Usuario no encontrado", undefined],
  ] as const)("a token of an %s who is gone finds no profile", async (account, error, payload) => {
    const gone = await call("GET /auth/profile", { as: { user_id: 999, account } })
    expect(gone).toMatchObject({ status: 404 })
    expect(gone.reply).toEqual({ success: false, error, payload })
  })

  test("a foreign web page can't use up the machine's tries", async () => {
    const tryFrom = (Origin: string) =>
      call("POST /auth/user", { headers: { Origin, "Content-Type": "text/plain" }, body: "x" })
    const statuses = []
    for (let attempt = 1; attempt <= 11; attempt++) {
      statuses.push((await tryFrom(`https://site${attempt}.example`)).status)
    }
    expect(statuses).toEqual([...Array(10).fill(400), 429])
  })

  test("ten sign-ins pass in a minute and the eleventh waits", async () => {
    // One was sent above.
    const statuses = []
    for (let attempt = 2; attempt <= 11; attempt++) {
      const { status } = await call("POST /auth/user", {
        headers: attempt % 2 ? { Origin: "http://tendalix.localhost" } : {},
        body: { username: "ana@tienda.co", password: "no" },
      })
      statuses.push(status)
    }
    expect(statuses).toEqual([...Array(9).fill(401), 429])
    expect((await call("POST /auth/user")).reply).toEqual({
      success: false,
      error: "Demasiados intentos. Espera un momento.",
    })
  })
})
