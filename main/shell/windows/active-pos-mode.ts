import { type BusinessMode, resolvePosMode } from "../../../common/access/profile.ts"

let active: BusinessMode = "retail"

/** The kind of business, as the windows last told it: it decides which till opens, if any. */
export const getActivePosMode = (): BusinessMode => active

export function setActivePosMode(mode: unknown): BusinessMode {
  active = resolvePosMode(mode)
  return active
}

/** A lender neither sells nor buys goods. */
export const hasSalesWindows = (mode: BusinessMode): boolean => mode !== "lender"
