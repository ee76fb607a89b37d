import { expect, test } from "vitest"
import { MOUNT_TABLE } from "./mount-table.ts"
import { type Access, listRoutes } from "./resource.ts"

function describeAccess(access: Access): string {
  if (typeof access === "function") {
    return access.name === "access" ? "depends on the request" : `depends on the request: ${access.name}`
  }
  if (typeof access === "string") return access
  return "allOf" in access ? `all of ${access.allOf.length} keys` : access.join(" or ")
}

/** A new or changed route shows here who may call it: read the difference, then run `npx vitest run -u` on this file. */
test("who may call what", async () => {
  const lines = listRoutes(MOUNT_TABLE).map(
    ({ method, path, route }) => `${method.padEnd(6)} ${path.padEnd(58)} ${describeAccess(route.access)}`,
  )
  await expect(`${lines.join("\n")}\n`).toMatchFileSnapshot("./route-access.txt")
})

test("no two routes share a method and a path", () => {
  const signatures = listRoutes(MOUNT_TABLE).map(
    ({ method, path }) => `${method} ${path.replace(/:\w+/g, ":")}`,
  )
  expect(signatures).toEqual([...new Set(signatures)])
})
