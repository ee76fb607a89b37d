/*
 * Checks the life of a token: how long it lasts, which user its claims name, how it sets the
 * person signed in on this machine, and that its key survives a restart. The tests share one
 * temporary data folder, and so one secret.
 */
import { mkdtempSync, statSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { expect, test, vi } from "vitest"
import type { UserType } from "../../common/enumerations.ts"
import { getCurrentUser, hasCurrentUser } from "./acting-user.ts"
import {
  generateToken,
  isTokenValid,
  readUserFromToken,
  setSessionFromToken,
  tokenTtlForType,
} from "./tokens.ts"

const folder = mkdtempSync(join(tmpdir(), "tendalix-tokens-"))
// Set before a test makes a token: the secret is created at first use and written to
// `settings.json` in this folder.
vi.stubEnv("TENDALIX_DATA_FOLDER", folder)

// Bogota is five hours behind UTC the whole year.
test.each<[UserType, string, string]>([
  ["employee", "2026-03-10T08:00-05:00", "2026-03-11T04:00-05:00"],
  ["employee", "2026-03-10T16:00-05:00", "2026-03-11T04:00-05:00"],
  ["employee", "2026-03-10T16:01-05:00", "2026-03-12T04:00-05:00"],
  ["employee", "2026-03-10T23:30-05:00", "2026-03-12T04:00-05:00"],
  ["owner", "2026-03-10T08:00-05:00", "2026-03-17T04:00-05:00"],
  ["manager", "2026-12-30T20:00-05:00", "2027-01-07T04:00-05:00"],
])("the token that a(n) %s gets at %s ends in the night, at %s", (type, now, end) => {
  // Twelve hours after 16:00 is 04:00 exactly, which still counts as that night; 16:01 gives 04:01
  // and so the night after. For the owner 08:00 leads to 04:00 on the 11th, and six days more to
  // the 17th.
  expect(new Date(Date.parse(now) + tokenTtlForType(type, Date.parse(now)))).toEqual(new Date(end))
})

test.each([
  [
    { user_id: 3, name: " Ana ", lastname: "" },
    { full_name: "Ana", type: "owner", account: "user" },
  ],
  [{ user_id: 3, name: "Ana", lastname: " Ruiz " }, { full_name: "Ana Ruiz" }],
  [{ user_id: 3 }, { name: "", lastname: "", full_name: "" }],
  [
    { user_id: 3, type: "employee", account: "EMPLOYEE" },
    { type: "employee", account: "user" },
  ],
  [{ user_id: 3, type: "employee", account: "employee" }, { account: "employee" }],
])("the claims %o name %o", async (claims, user) => {
  // The cast lets through "EMPLOYEE", which is no valid account: the comparison is exact, so it
  // reads as "user".
  const token = await generateToken(claims as Parameters<typeof generateToken>[0])
  expect(await readUserFromToken(token)).toMatchObject({ user_id: 3, ...user })
})

test("the person signed in on this machine follows the token", async () => {
  await setSessionFromToken(await generateToken({ user_id: 8, name: "Luz" }))
  expect(getCurrentUser()).toMatchObject({ user_id: 8, full_name: "Luz", type: "owner" })
  // A text that is no token must also remove the user set before.
  await setSessionFromToken("otro")
  expect(hasCurrentUser()).toBe(false)
  expect(getCurrentUser).toThrow("No hay un usuario con sesión iniciada")
})

test("the secret outlives the process and only its user can read it", async () => {
  const token = await generateToken({ user_id: 8 })
  expect(statSync(join(folder, "settings.json")).mode & 0o777).toBe(0o600)
  // The fresh import starts with no `secret` in memory, so it has to take the stored one.
  vi.resetModules()
  const restarted = await import("./tokens.ts")
  expect(await restarted.isTokenValid(token)).toBe(true)
  expect(await isTokenValid(`${token}x`)).toBe(false)
})
