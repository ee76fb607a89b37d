/*
 * Compares what `normalizeUrl` makes of typed addresses, whole or malformed.
 */
import { expect, test } from "vitest"
import { normalizeUrl } from "./server-address.ts"

// URL parsing drops port 80 as http's default, so 3800 fills in; "mi caja" cannot be parsed and
// only gains the scheme.
test.each([
  ["192.0.2.10", "http://192.0.2.10:3800"],
  [" HTTP://192.0.2.10:8080/api// ", "http://192.0.2.10:8080"],
  ["https://caja.local", "https://caja.local:3800"],
  ["http://192.0.2.10:80", "http://192.0.2.10:3800"],
  ["//", ""],
  ["mi caja", "http://mi caja"],
])("%j leads to %j", (typed, address) => {
  expect(normalizeUrl(typed)).toBe(address)
})
