import { beforeAll, describe, expect, test } from "vitest"
import type { UserType } from "../../common/enumerations.ts"
import { LEGACY_EMPLOYEE_PERMISSIONS, PERMISSION_KEYS } from "../../common/permission-keys.ts"
import { useTestDatabase } from "../../tests/support/database.ts"
import { getDataSource } from "../database/data-source.ts"
import { type CurrentUser, clearCurrentUser, runWithHttpUser } from "./acting-user.ts"
import { type Right, requireRight, resolveEffectivePermissions, resolveSalesScopeUserId } from "./rights.ts"

useTestDatabase()

const users = new Map<string, CurrentUser>()

async function addUser(name: string, type: UserType, employee?: object) {
  const { id } = await getDataSource()
    .insertInto("users")
    .values({ name, lastname: "", email: `${name}@test`, password: "", type })
    .returning("id")
    .executeTakeFirstOrThrow()
  users.set(name, { user_id: id, name, lastname: "", full_name: name, type, account: "user" })
  if (!employee) return
  await getDataSource()
    .insertInto("employees")
    .values({ name, user_id: id, login_enabled: true, created_by: "Ana", created_by_id: 1, ...employee })
    .execute()
}

beforeAll(async () => {
  const { id: role_id } = await getDataSource()
    .insertInto("roles")
    .values({ name: "Caja", permissions: JSON.stringify(["canAccessPOS", "canViewAllSales", "canFly"]) })
    .returning("id")
    .executeTakeFirstOrThrow()
  await addUser("owner", "owner")
  await addUser("superadmin", "superadmin")
  await addUser("manager", "manager")
  await addUser("cashier", "employee", { role_id })
  await addUser("no role", "employee", {})
  await addUser("archived", "employee", { role_id, is_archived: true })
  await addUser("withdrawn", "employee", { role_id, login_enabled: false })
  await addUser("orphan", "employee")
})

test.each([
  ["owner", PERMISSION_KEYS],
  ["superadmin", PERMISSION_KEYS],
  ["manager", LEGACY_EMPLOYEE_PERMISSIONS],
  ["cashier", ["canAccessPOS", "canViewAllSales"]],
  ["no role", LEGACY_EMPLOYEE_PERMISSIONS],
  ["archived", []],
  ["withdrawn", []],
  ["orphan", []],
])("%s holds %o", async (name, keys) => {
  expect(await resolveEffectivePermissions(users.get(name)!)).toEqual(keys)
})

describe("a right", () => {
  const cases: [Right, string[]][] = [
    ["any-token", ["owner", "cashier", "no role", "archived"]],
    ["signed-in", ["owner", "cashier", "no role"]],
    ["owner", ["owner"]],
    ["canViewAllSales", ["owner", "cashier"]],
    [
      ["canViewAllSales", "canAccessExpenses"],
      ["owner", "cashier", "no role"],
    ],
    [{ allOf: ["canAccessPOS", "canViewAllSales"] }, ["owner", "cashier"]],
    [{ allOf: PERMISSION_KEYS }, ["owner"]],
  ]
  test.each(cases)("%o admits %o and nobody else", async (right, admitted) => {
    const people = ["owner", "cashier", "no role", "archived"]
    const outcomes = await Promise.all(
      people.map((name) =>
        runWithHttpUser(users.get(name)!, () => requireRight(right)).then(
          () => [name],
          (error) => {
            expect(error).toMatchObject({ status: 403, message: "Sin permisos" })
            return []
          },
        ),
      ),
    )
    expect(outcomes.flat()).toEqual(admitted)
  })

  test("admits nobody when nobody is signed in", async () => {
    clearCurrentUser()
    await expect(requireRight("signed-in")).rejects.toMatchObject({ status: 401, message: "No autorizado" })
  })
})

test.each([
  ["owner", true],
  ["cashier", true],
  ["no role", false],
])("%s sees the sales of everybody: %o", async (name, everybody) => {
  const user = users.get(name)!
  expect(await runWithHttpUser(user, resolveSalesScopeUserId)).toBe(everybody ? null : user.user_id)
})
