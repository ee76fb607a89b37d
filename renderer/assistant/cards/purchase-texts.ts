import { Decimal, roundToDecimals } from "../../../common/amounts.ts"
import type { PurchasePreviewLine } from "./ai-card.ts"

export interface CostChange {
  direction: "up" | "down"
  /** None after a last cost of 0. */
  percent: number | null
}

/** How the cost of a package changed since it was last bought; nothing where it did not. */
export function describeCostChange(unit_cost: number, last_cost: number | null): CostChange | undefined {
  if (last_cost === null || !Number.isFinite(unit_cost) || !Number.isFinite(last_cost)) return undefined
  const change = new Decimal(unit_cost).minus(last_cost)
  if (change.isZero()) return undefined
  return {
    direction: change.isPositive() ? "up" : "down",
    percent: last_cost === 0 ? null : roundToDecimals(change.abs().div(last_cost).times(100), 1),
  }
}

/** "Paca x25", or "x12 und" of a package without a name. */
export function describePackaging({
  packaging_name,
  packaging_value,
}: Pick<PurchasePreviewLine, "packaging_name" | "packaging_value">): string | undefined {
  const units = new Decimal(packaging_value).toFixed()
  if (packaging_name) return `${packaging_name} x${units}`
  return packaging_value === 1 ? undefined : `x${units} und`
}
