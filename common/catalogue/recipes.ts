import { Decimal, sum } from "../amounts.ts"
import { computeCostOfUnits } from "./units.ts"

// A combo has neither a cost nor a stock of its own: both come from its recipe.

export interface ComboCostInput {
  /** Of one package of the component. */
  component_cost: number
  component_packaging_value: number | null
  /** In minimum units. */
  quantity: number
}

const counts = ({ quantity }: { quantity: number }) => Number.isFinite(quantity) && quantity > 0

export const computeComponentCost = (line: ComboCostInput): number =>
  counts(line) && Number.isFinite(line.component_cost)
    ? computeCostOfUnits(line.component_cost, line.component_packaging_value, line.quantity)
    : 0

export const computeComboCost = (lines: readonly ComboCostInput[]): number =>
  sum(lines.map(computeComponentCost)).toNumber()

/** The whole combos that the scarcest component allows; below zero when that one is oversold. */
export function computeComboStock(lines: readonly { quantity: number; component_stock: number }[]): number {
  const allowed = lines
    .filter(counts)
    .map(({ quantity, component_stock: stock }) =>
      Number.isFinite(stock) ? new Decimal(stock).div(quantity).trunc().toNumber() : 0,
    )
  // Truncating a small debt gives -0.
  return allowed.length === 0 ? 0 : Math.min(...allowed) || 0
}
