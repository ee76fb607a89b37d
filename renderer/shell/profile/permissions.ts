/*
 * Turns a user's profile into one flat record of flags for the screens. `buildPermissions` does
 * the work from its argument alone; `usePermissions` feeds it inside components, and
 * `getKnownPermissions` elsewhere. Without a user no right is granted and `userType` is undefined.
 */
import { useMemo } from "react"
import type { UserProfile } from "../../../common/access/profile.ts"
import type { UserType } from "../../../common/enumerations.ts"
import { PERMISSION_KEYS, type PermissionKey } from "../../../common/permission-keys.ts"
import { getKnownProfile, useProfile } from "./profile.ts"

/** What the screens offer the signed-in user. The back end checks the rights again on every request. */
export type PermissionFlags = Record<PermissionKey, boolean> & {
  userType: UserType | undefined
  /** An owner or a superadmin. */
  isAdmin: boolean
  /** An administrator, or somebody whose role grants every right. */
  isAdminLevel: boolean
  /**
   * This flag and those below draw on the profile's own `can_…` fields; `canChargeOrders` also
   * follows from `canViewAllSales`.
   */
  canViewProfit: boolean
  canViewCash: boolean
  canViewProductMargin: boolean
  canViewProductProfit: boolean
  canChargeOrders: boolean
}

export const buildPermissions = (user: UserProfile | null | undefined): PermissionFlags => {
  const isAdmin = user?.type === "owner" || user?.type === "superadmin"
  // A missing user or list gives an empty set, so nothing is granted and nothing throws.
  const granted = new Set(user?.permissions)
  const grants = (key: PermissionKey) => isAdmin || granted.has(key)
  const keys = Object.fromEntries(PERMISSION_KEYS.map((key) => [key, grants(key)])) as Record<
    PermissionKey,
    boolean
  >
  // The listed keys are spread first, so a flag named below wins over a key of the same name.
  // `canChargeOrders` needs no `isAdmin` of its own, because `keys.canViewAllSales` is already
  // true for an administrator.
  return {
    ...keys,
    userType: user?.type,
    isAdmin,
    isAdminLevel: PERMISSION_KEYS.every(grants),
    canViewProfit: isAdmin || Boolean(user?.can_view_profit),
    canViewCash: isAdmin || Boolean(user?.can_view_cash),
    canViewProductMargin: isAdmin || Boolean(user?.can_view_product_margin),
    canViewProductProfit: isAdmin || Boolean(user?.can_view_product_profit),
    canChargeOrders: keys.canViewAllSales || Boolean(user?.can_charge_orders),
  }
}

/** For what isn't a component. */
export const getKnownPermissions = (): PermissionFlags => buildPermissions(getKnownProfile().userProfile)

export const usePermissions = (): PermissionFlags => {
  const user = useProfile((profile) => profile.userProfile)
  // The same object is returned while the user is unchanged, so effects and memos that depend on
  // it don't run again at each render.
  return useMemo(() => buildPermissions(user), [user])
}
