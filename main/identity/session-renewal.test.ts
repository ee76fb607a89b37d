/*
 * Checks when a token in its last hours is replaced, once through the running REST server and once
 * through `renewToken` itself. The cases sign their own tokens with the installation's secret,
 * because `generateToken` sets the end itself.
 */
import { SignJWT } from "jose"
import { expect, test } from "vitest"
import { useTestDatabase } from "../../tests/support/database.ts"
import { startRestServer } from "../../tests/support/drivers/rest-server.ts"
import { addStaff } from "../../tests/support/fixtures/staff.ts"
import { getDataSource } from "../database/data-source.ts"
import { renewToken } from "./session-renewal.ts"
import { type AccessTokenClaims, getJwtSecret } from "./tokens.ts"

useTestDatabase()
const call = await startRestServer()
const tokenThatEnds = (claims: AccessTokenClaims, end: string) =>
  new SignJWT({ ...claims }).setProtectedHeader({ alg: "HS256" }).setExpirationTime(end).sign(getJwtSecret())

test.each([
  ["at work", {}, true],
  ["archived", { is_archived: true }, false],
  ["without a sign-in", { login_enabled: false }, false],
])("a token in its last hours is renewed for an employee %s: %o %o", async (name, change, isRenewed) => {
  const { claims, employeeId } = await addStaff(name, [])
  // `updated_at` gives the update a column to set in the case whose change is empty.
  await getDataSource()
    .updateTable("employees")
    .set({ updated_at: new Date(), ...change })
    .where("id", "=", employeeId)
    .execute()
  // One hour is within the three that `renewToken` allows, so the employee's state alone decides.
  const authorization = `Bearer ${await tokenThatEnds(claims, "1h")}`
  const { headers } = await call("POST /no-such-path", { headers: { authorization } })
  expect(headers.has("Renewed-Token")).toBe(isRenewed)
})

test("a token that has ended is not renewed, though its employee still works here", async () => {
  const { claims } = await addStaff("Sara", [])
  expect(await renewToken(await tokenThatEnds(claims, "1 hour"))).toBeDefined()
  // A past end passes the three-hour comparison too; `isTokenValid` is what refuses it.
  expect(await renewToken(await tokenThatEnds(claims, "1 minute ago"))).toBeUndefined()
})
