import type { BusinessMode } from "../../../common/access/profile.ts"

const LABELS: Record<BusinessMode, string> = {
  retail: "Retail",
  restaurant: "Restaurante",
  lender: "Prestamistas",
}

/** The local server names no mode: a business that says nothing else is a shop. */
export const resolvePosMode = (value: unknown): BusinessMode =>
  typeof value === "string" && Object.hasOwn(LABELS, value) ? (value as BusinessMode) : "retail"

export const posModeLabel = (value: unknown) => LABELS[resolvePosMode(value)]
