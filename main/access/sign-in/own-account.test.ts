import { SignJWT } from "jose"
import { beforeAll, describe, expect, test } from "vitest"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { OWNER, refusalOf, startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { addStaff } from "../../../tests/support/fixtures/staff.ts"
import { getDataSource } from "../../database/data-source.ts"
import { hasCurrentUser } from "../../identity/acting-user.ts"
import { type AccessTokenClaims, getJwtSecret, setSessionFromToken } from "../../identity/tokens.ts"
import { createFirstOwner } from "./first-owner.ts"
import { signIn } from "./sign-in.ts"

useTestDatabase()
const call = await startRestServer()

const GONE = { ...OWNER, user_id: 999 }
let as: AccessTokenClaims
let employee: AccessTokenClaims

beforeAll(async () => {
  const owner = { name: "Ana", lastname: "Ruiz", email: "ana@tienda.co", password: "primera1" }
  as = { ...OWNER, user_id: (await createFirstOwner({ ...owner, company_name: "Tienda" })).userId }
  employee = (await addStaff("Luz", ["canAccessSettings"])).claims
})

describe("the own data", () => {
  test("change as far as the request names them", async () => {
    const body = { name: " Ana María ", email: " ANA@Tienda.co " }
    const account = { name: "Ana María", lastname: "Ruiz", email: "ana@tienda.co", type: "owner" }
    expect((await call("PUT /users/me", { as, body })).reply.payload).toEqual({ id: as.user_id, ...account })
    expect((await call("PUT /users/me", { as, body: {} })).reply.payload).toMatchObject(account)
    expect((await call("GET /users/me", { as })).reply.payload).toMatchObject(account)
  })

  test.each([
    [{ name: " " }, 400, "El nombre es obligatorio."],
    [{ lastname: null }, 400, "El apellido es obligatorio."],
    [{ email: "ana@tienda" }, 400, "El correo electrónico no es válido."],
    [{ email: "LUZ@test" }, 400, "El correo electrónico no es válido."],
  ])("%o is refused", async (body, status, error) => {
    expect(await call("PUT /users/me", { as, body })).toMatchObject({ status, reply: { error } })
  })

  test("the address of another account is refused with its code", async () => {
    const other = {
      name: "Eva",
      lastname: "",
      email: "eva@correo.co",
      password: "",
      type: "manager",
    } as const
    await getDataSource().insertInto("users").values(other).execute()
    expect(await call("PUT /users/me", { as, body: { email: "Eva@correo.co" } })).toMatchObject({
      status: 409,
      reply: { error: "Ya existe una cuenta con ese correo.", payload: { code: "EMAIL_TAKEN" } },
    })
  })

  test("an address is never an employee's username as well, who could not sign in", async () => {
    const hire = async (username: string) => {
      const body = { name: "Sol", login_enabled: true, username, password: "clave" }
      return refusalOf(await call("POST /employees", { as, body }))
    }
    expect(await hire("Ana@Tienda.co")).toBe("400 El nombre de usuario ya está en uso")
    await hire("sol@tienda.co")
    const change = async (body: object) => refusalOf(await call("PUT /users/me", { as, body }))
    expect(await change({ email: "Sol@tienda.co" })).toBe("409 Ya existe una cuenta con ese correo.")

    // As an older version allowed: that keeps nobody from a new name.
    const employees = getDataSource().updateTable("employees")
    await employees.set({ username: "ana@tienda.co" }).where("username", "=", "sol@tienda.co").execute()
    expect(await change({ name: "Ana", email: "ana@tienda.co" })).toBe("200 undefined")
  })
})

describe("the own password", () => {
  const change = (current_password: unknown, new_password: unknown, confirm_password = new_password) =>
    call("PUT /users/me/password", { as, body: { current_password, new_password, confirm_password } })

  test.each([
    ["", "segunda2", undefined, 400, "Todos los campos son obligatorios."],
    ["otra", "corta77", undefined, 400, "La nueva contraseña debe tener al menos 8 caracteres."],
    ["otra", "segunda2", "segunda3", 400, "La nueva contraseña y su confirmación no coinciden."],
    ["primera1", "primera1", undefined, 400, "La nueva contraseña debe ser distinta a la actual."],
    ["otra", "segunda2", undefined, 401, "La contraseña actual es incorrecta."],
  ])("from %o to %o (again: %o) is refused", async (current, next, confirmation, status, error) => {
    expect(await change(current, next, confirmation)).toMatchObject({ status, reply: { error } })
  })

  test("ends every session but the one that set it", async () => {
    const by = (token: string | null) => ({ authorization: `Bearer ${token}` })
    const { access_token } = await signIn({ username: "ana@tienda.co", password: "primera1" })
    const other = by(access_token)
    // This machine's own windows ask it directly, without a token.
    await setSessionFromToken(access_token)
    // In its last hours, so that the change itself renews it.
    const late = new SignJWT({ ...as, jti: "propia" }).setProtectedHeader({ alg: "HS256" })
    const own = by(await late.setExpirationTime("1h").sign(getJwtSecret()))
    const readWith = async (headers: Record<string, string>) =>
      (await call("GET /users/me", { headers })).status
    expect([await readWith(own), await readWith(other)]).toEqual([200, 200])
    const passwords = { new_password: "segunda2", confirm_password: "segunda2" }
    const body = { current_password: "primera1", ...passwords }
    const { reply, headers } = await call("PUT /users/me/password", { headers: own, body })
    expect(reply.payload).toEqual({ updated: true })
    expect(hasCurrentUser()).toBe(false)
    const renewed = by(headers.get("Renewed-Token"))
    expect([await readWith(own), await readWith(renewed), await readWith(other)]).toEqual([200, 200, 401])
    expect((await signIn({ username: "ana@tienda.co", password: "segunda2" })).user.id).toBe(as.user_id)
    await expect(signIn({ username: "ana@tienda.co", password: "primera1" })).rejects.toThrow()
  })
})

test.each(["GET /users/me", "PUT /users/me", "PUT /users/me/password"] as const)(
  "%s is for accounts that exist and are no employee's",
  async (route) => {
    const body = route.startsWith("GET")
      ? undefined
      : { current_password: "primera1", new_password: "segunda2", confirm_password: "segunda2" }
    expect(await call(route, { as: GONE, body })).toMatchObject({
      status: 404,
      reply: { error: "Usuario no encontrado" },
    })
    expect(await call(route, { as: employee, body })).toMatchObject({
      status: 403,
      reply: { error: "Solo el propietario puede gestionar su cuenta" },
    })
  },
)

describe("agreements", () => {
  const accept = (body: unknown, who = as) => call("POST /agreements/accept", { as: who, body })

  test("accepted twice is one acceptance, in the latest version, of this account alone", async () => {
    await accept({ key: "b", version: 1 })
    const both = await Promise.all([accept({ key: " a ", version: 2 }), accept({ key: "a", version: "2" })])
    expect(both).toMatchObject([{ status: 201 }, { status: 201 }])
    expect((await accept({ key: "a", version: 1 })).reply.payload).toMatchObject({
      agreementKey: "a",
      version: 1,
    })
    await accept({ key: "c", version: 1 }, { ...as, account: "employee" })
    expect((await call("GET /agreements/acceptances", { as })).reply.payload).toMatchObject([
      { agreementKey: "a", version: 1 },
      { agreementKey: "b", version: 1 },
    ])
  })

  test.each([
    [{ version: 1 }, "Falta el identificador del acuerdo."],
    [{ key: " ", version: 0 }, "Falta el identificador del acuerdo."],
    [{ key: "a" }, "Versión del acuerdo inválida."],
    [{ key: "a", version: 1.5 }, "Versión del acuerdo inválida."],
  ])("%o is refused", async (body, error) => {
    expect(await accept(body)).toMatchObject({ status: 400, reply: { error } })
  })
})
