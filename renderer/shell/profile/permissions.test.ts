/*
 * Checks the flags that `buildPermissions` derives from a profile, and the mode that
 * `resolvePosMode` makes of any value. Each row of the table lays a partial profile over one
 * employee and names only the flags that matter to it, since `toMatchObject` ignores the rest.
 */
import { expect, it } from "vitest"
import { resolvePosMode, type UserProfile } from "../../../common/access/profile.ts"
import { PERMISSION_KEYS } from "../../../common/permission-keys.ts"
import { userOf } from "../../../tests/support/fixtures/people.ts"
import { buildPermissions, type PermissionFlags } from "./permissions.ts"

/**
 * A row without `permissions` keeps this employee's own, so the false flags expected there rely on
 * the fixture not granting them.
 */
const employee = userOf("vendedor")

it.each<[string, Partial<UserProfile> | null, Partial<PermissionFlags>]>([
  ["nobody", null, { isAdmin: false, isAdminLevel: false, canAccessPOS: false, canViewCash: false }],
  [
    "an owner, whatever the lists hold",
    { type: "owner", permissions: [] },
    {
      isAdmin: true,
      isAdminLevel: true,
      canAccessSettings: true,
      canViewProfit: true,
      canChargeOrders: true,
    },
  ],
  ["a superadmin", { type: "superadmin", permissions: [] }, { isAdmin: true, canAccessNetWorthReport: true }],
  ["a role with every right", { permissions: [...PERMISSION_KEYS] }, { isAdmin: false, isAdminLevel: true }],
  ["a role with all rights but one", { permissions: PERMISSION_KEYS.slice(1) }, { isAdminLevel: false }],
  [
    "who sees every sale",
    { permissions: ["canViewAllSales"], can_charge_orders: false },
    { canChargeOrders: true, canAccessPOS: false },
  ],
  ["who may charge orders", { can_charge_orders: true }, { canChargeOrders: true, canViewAllSales: false }],
  ["who may see cash", { can_view_cash: true }, { canViewCash: true, canViewProfit: false }],
])("%s has the rights of the profile", (_who, user, expected) => {
  // `user &&` passes null on as it is; spreading it would test the plain employee instead of
  // nobody.
  expect(buildPermissions(user && { ...employee, ...user })).toMatchObject(expected)
})

it("takes a business that names no known mode for a shop", () => {
  // "Restaurant" differs from a known mode by its capital only. "toString" is inherited by every
  // plain object, so a lookup that follows the prototype would take it for a mode.
  const modes = ["restaurant", "lender", "Restaurant", "toString", undefined, null].map(resolvePosMode)
  expect(modes).toEqual(["restaurant", "lender", "retail", "retail", "retail", "retail"])
})
