import { SignJWT } from "jose"
import { expect, test } from "vitest"
import { useTestDatabase } from "../../tests/support/database.ts"
import { startRestServer } from "../../tests/support/drivers/rest-server.ts"
import { addStaff } from "../../tests/support/fixtures/staff.ts"
import { getDataSource } from "../database/data-source.ts"
import { getJwtSecret } from "./tokens.ts"

useTestDatabase()
const call = await startRestServer()

test.each([
  ["at work", {}, true],
  ["archived", { is_archived: true }, false],
  ["without a sign-in", { login_enabled: false }, false],
])("a token in its last hours is renewed for an employee %s: %o %o", async (name, change, isRenewed) => {
  const { claims, employeeId } = await addStaff(name, [])
  await getDataSource()
    .updateTable("employees")
    .set({ updated_at: new Date(), ...change })
    .where("id", "=", employeeId)
    .execute()
  const late = new SignJWT({ ...claims }).setProtectedHeader({ alg: "HS256" }).setExpirationTime("1h")
  const authorization = `Bearer ${await late.sign(getJwtSecret())}`
  const { headers } = await call("POST /no-such-path", { headers: { authorization } })
  expect(headers.has("Renewed-Token")).toBe(isRenewed)
})
