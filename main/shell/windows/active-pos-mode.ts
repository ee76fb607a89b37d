const POS_MODES = ["retail", "restaurant", "lender"] as const
type PosMode = (typeof POS_MODES)[number]

let active: PosMode = "retail"

/** The kind of business, as the windows last told it: it decides which till opens, if any. */
export const getActivePosMode = (): PosMode => active

export function setActivePosMode(mode: unknown): PosMode {
  active = POS_MODES.find((known) => known === mode) ?? "retail"
  return active
}

/** A lender neither sells nor buys goods. */
export const hasSalesWindows = (mode: PosMode): boolean => mode !== "lender"
