/*
 * Checks which entries `sanitizePermissionKeys` keeps, and in what order.
 */
import { expect, test } from "vitest"
import { sanitizePermissionKeys } from "./permission-keys.ts"

// Keys match by exact case, and a bare string yields nothing because it is not an array.
test.each([
  [
    ["canAccessPOS", "canFly", "canAccessPOS", 7, "canViewAllSales"],
    ["canAccessPOS", "canViewAllSales"],
  ],
  [["canaccesspos"], []],
  ["canAccessPOS", []],
  [null, []],
])("of %j only the valid keys stay, each once", (input, keys) => {
  expect(sanitizePermissionKeys(input)).toEqual(keys)
})
