import { beforeAll, expect, test } from "vitest"
import { PERMISSION_KEYS } from "../../../common/permission-keys.ts"
import { useTestDatabase } from "../../../tests/support/database.ts"
import { startRestServer } from "../../../tests/support/drivers/rest-server.ts"
import { addStaff } from "../../../tests/support/fixtures/staff.ts"
import { getDataSource } from "../../database/data-source.ts"
import type { AccessTokenClaims } from "../../identity/tokens.ts"
import { type Access, listRoutes, resource } from "../../service-access/rest/resource.ts"
import { MOUNT_TABLE } from "./mount-table.ts"

useTestDatabase()

/** The server's own routes and rights, without what they do. */
const call = await startRestServer(
  MOUNT_TABLE.map(({ prefix, routes }) =>
    resource(
      prefix,
      Object.fromEntries(
        Object.entries(routes).map(([signature, { access }]) => [signature, { access, run: () => null }]),
      ),
    ),
  ),
)

const ROLES = ["Administrador", "Cajero", "Vendedor", "no role"]
let employees: AccessTokenClaims[]

beforeAll(async () => {
  const roles = await getDataSource().selectFrom("roles").select(["id", "name"]).execute()
  employees = await Promise.all(
    ROLES.map(async (name) => {
      const account = { name, lastname: "", email: `${name}@test`, password: "", type: "employee" } as const
      const { id } = await getDataSource()
        .insertInto("users")
        .values(account)
        .returning("id")
        .executeTakeFirstOrThrow()
      const role_id = roles.find((role) => role.name === name)?.id ?? null
      await getDataSource()
        .insertInto("employees")
        .values({ name, role_id, user_id: id, login_enabled: true, created_by: "Ana", created_by_id: id })
        .execute()
      return { user_id: id, type: "employee", account: "employee" }
    }),
  )
})

function describeAccess(access: Access): string {
  if (typeof access === "function") return "depends on the request"
  if (typeof access === "string") return access
  return "allOf" in access ? `all of ${access.allOf.length} keys` : access.join(" or ")
}

const OUTCOMES: Record<number, string> = { 200: "yes", 201: "yes", 403: "-" }

/**
 * A new or changed route shows here who may call it: read the difference, then take it over with
 * `npx vitest run main/shell/server/route-access.test.ts --update`.
 */
test("who may call what", async () => {
  const lines = [line("", "", ROLES, "(owners may call everything)")]
  for (const { method, path, route } of listRoutes(MOUNT_TABLE)) {
    const outcomes = employees.map(async (as) => {
      const { status } = await call(`${method} ${path.replace(/:\w+/g, "1") as "/"}`, { as })
      return OUTCOMES[status] ?? `${status}`
    })
    lines.push(line(method, path, await Promise.all(outcomes), describeAccess(route.access)))
  }
  await expect(`${lines.join("\n")}\n`).toMatchFileSnapshot("./route-access.txt")
})

const line = (method: string, path: string, outcomes: string[], access: string) =>
  [method.padEnd(6), path.padEnd(52), ...outcomes.map((outcome) => outcome.padEnd(13)), access].join(" ")

test.each([{ is_archived: true }, { login_enabled: false }])(
  "the token of an employee with %o opens nothing but the profile",
  async (change) => {
    const { claims, employeeId } = await addStaff(Object.keys(change).join(), [...PERMISSION_KEYS])
    await getDataSource().updateTable("employees").set(change).where("id", "=", employeeId).execute()
    const open: string[] = []
    for (const { method, path, route } of listRoutes(MOUNT_TABLE)) {
      if (route.access === "public") continue
      const { reply } = await call(`${method} ${path.replace(/:\w+/g, "1") as "/"}`, { as: claims })
      if (reply.success) open.push(`${method} ${path}`)
    }
    expect(open).toEqual(["GET /auth/profile"])
    expect(await call("POST /sales", { as: claims })).toMatchObject({
      status: 403,
      reply: { payload: { code: "OUT_OF_SERVICE" } },
    })
  },
)

test("no two routes share a method and a path", () => {
  const signatures = listRoutes(MOUNT_TABLE).map(
    ({ method, path }) => `${method} ${path.replace(/:\w+/g, ":")}`,
  )
  expect(signatures).toEqual([...new Set(signatures)])
})
