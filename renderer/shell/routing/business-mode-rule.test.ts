/*
 * Pins down how paths are matched, by business mode and for the pages that fill the whole area.
 * The cases sit on the edges, where a plain prefix test would give another answer.
 */
import { expect, it } from "vitest"
import type { BusinessMode } from "../../../common/access/profile.ts"
import { isFullBleedRoute } from "../frame/full-bleed.ts"
import { blockedRouteFallback, isPathAllowedForMode } from "./business-mode-rule.ts"

// A base covers itself and what follows a slash: "/dashboard/customers/7" passes,
// "/dashboard/customersX" does not. Public paths must match whole, so "/login/other" is refused.
it.each<[BusinessMode, string, boolean]>([
  ["lender", "/dashboard/reports", false],
  ["lender", "/dashboard/customers/7", true],
  ["lender", "/dashboard/customersX", false],
  ["lender", "/dashboard/", true],
  ["lender", "/", true],
  ["lender", "/pos", false],
  ["lender", "/customer-credits", false],
  ["lender", "/reset-password", true],
  ["lender", "/login/other", false],
  ["retail", "/dashboard/loans", false],
  ["restaurant", "/dashboard/loan-plans/3", false],
  ["retail", "/dashboard/loans-report", true],
  ["retail", "/pos", true],
])("a %s business opens %s: %s", (mode, path, isAllowed) => {
  expect(isPathAllowedForMode(path, mode)).toBe(isAllowed)
})

// "/dashboards" shares the letters of "/dashboard" but is not below it, so it gets no fallback.
it("sends a refused page home and locks a refused window", () => {
  expect(["/dashboard/reports", "/pos", "/dashboards"].map(blockedRouteFallback)).toEqual([
    "/dashboard",
    undefined,
    undefined,
  ])
})

it("gives the assistant the whole area", () => {
  const paths = ["/dashboard/ai", "/dashboard/ai/", "/dashboard/ai/chat", "/dashboard/aim", "/dashboard", ""]
  expect(paths.map(isFullBleedRoute)).toEqual([true, true, true, false, false, false])
})
