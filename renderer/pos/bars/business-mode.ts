/*
 * Gives the till mode's Spanish label, letting resolvePosMode settle unknown values first.
 */
import { type BusinessMode, resolvePosMode } from "../../../common/access/profile.ts"

const LABELS: Record<BusinessMode, string> = {
  retail: "Retail",
  restaurant: "Restaurante",
  lender: "Prestamistas",
}

export const posModeLabel = (value: unknown) => LABELS[resolvePosMode(value)]
