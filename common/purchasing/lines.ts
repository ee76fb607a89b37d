import { Decimal, roundMoney, roundQuantity, sum } from "../amounts.ts"
import { safePackagingValue } from "../catalogue/units.ts"
import type { PurchaseStatus } from "../enumerations.ts"
import { formatNumber } from "../formats/numbers.ts"

// The arithmetic of a purchase's lines, for the editor that shows it and the server that stores it.

/** What a person types of a line. */
export interface LineInputs {
  /** Packages bought. */
  packaging_qty: number
  /** Of one package, before IVA. */
  packaging_price: number
  /** Per cent. */
  iva_rate: number
}

/** A line's money, to the cent. */
export interface LineMoney {
  subtotal: number
  iva_amount: number
  total: number
}

export interface LineAmounts extends LineMoney {
  /** In minimum units; neither is rounded. */
  unit_qty: number
  unit_price: number
}

export interface PurchaseTotals {
  subtotal: number
  iva_total: number
  /** Without the freight, which is owed to the carrier. */
  total: number
}

type ExactMoney = Record<keyof LineMoney, Decimal.Value>

function exactMoneyOf({ packaging_qty, packaging_price, iva_rate }: LineInputs): ExactMoney {
  const subtotal = new Decimal(packaging_qty || 0).times(packaging_price || 0)
  const iva_amount = subtotal.times(iva_rate || 0).div(100)
  return { subtotal, iva_amount, total: subtotal.plus(iva_amount) }
}

/** The total is rounded from the exact parts, so it can be a cent off the sum of the rounded ones. */
export function computeLineMoney(line: LineInputs): LineMoney {
  const { subtotal, iva_amount, total } = exactMoneyOf(line)
  return { subtotal: roundMoney(subtotal), iva_amount: roundMoney(iva_amount), total: roundMoney(total) }
}

/** All that follows from what was typed, in a packaging of that value or in none. */
export function computeTotals(values: LineInputs, packagingValue: number | null | undefined): LineAmounts {
  const factor = safePackagingValue(packagingValue)
  return {
    ...computeLineMoney(values),
    unit_qty: new Decimal(values.packaging_qty || 0).times(factor).toNumber(),
    unit_price: new Decimal(values.packaging_price || 0).div(factor).toNumber(),
  }
}

export const recomputeLine = <Line extends LineInputs & { packaging_value: number | null }>(line: Line) => ({
  ...line,
  ...computeTotals(line, line.packaging_value),
})

const addUp = (lines: readonly ExactMoney[]): PurchaseTotals => ({
  subtotal: roundMoney(sum(lines.map((line) => line.subtotal))),
  iva_total: roundMoney(sum(lines.map((line) => line.iva_amount))),
  total: roundMoney(sum(lines.map((line) => line.total))),
})

/** What a purchase is recorded at: its lines are added before they are rounded. */
export const totalsOfNewPurchase = (lines: readonly LineInputs[]): PurchaseTotals =>
  addUp(lines.map(exactMoneyOf))

type ProductLine = LineInputs & { product_id: number }

/** What was bought and at what price, as exactly as it is stored, in whichever order. */
const contentOf = (lines: readonly ProductLine[]): string =>
  lines
    .map(({ product_id, packaging_qty, packaging_price, iva_rate }) =>
      [product_id, roundQuantity(packaging_qty), roundMoney(packaging_price), roundMoney(iva_rate)].join(),
    )
    .sort()
    .join(";")

/**
 * What a purchase comes to once it is saved with these lines: the sum of their amounts. While the same goods stand at
 * the same prices it keeps its totals, or saving a paid purchase again could ask for the refund of a cent.
 */
export function totalsAfterEdit(
  purchase: PurchaseTotals & { lines: readonly ProductLine[] },
  lines: readonly (ProductLine & LineMoney)[],
): PurchaseTotals {
  const { subtotal, iva_total, total } = purchase
  return contentOf(lines) === contentOf(purchase.lines) ? { subtotal, iva_total, total } : addUp(lines)
}

interface PackedIn {
  packaging_name: string | null
  packaging_value: number | null
}

/** "Caja ×24"; nothing for what has no packaging. */
export const labelPackaging = ({ packaging_name, packaging_value }: PackedIn): string | undefined =>
  packaging_name && packaging_value ? `${packaging_name} ×${formatNumber(packaging_value, 4)}` : undefined

/** The same where "Unidad ×1" would say nothing: on paper, and beside a cost. The cloud service may send a text. */
export const describePackaging = (packed: PackedIn): string | undefined =>
  Number(packed.packaging_value) === 1 ? undefined : labelPackaging(packed)

interface EditedPurchase {
  status: PurchaseStatus
  carrier_id?: number | null
  transport_cost?: number | null
  total_kilos?: number | null
  lines?: readonly (ProductLine & { packaging_id?: number | null; unit_qty: number })[]
}

/**
 * What must not have changed since a purchase was opened for an edit: the goods, their receipt and the freight. A
 * payment that somebody has made meanwhile, for one, refuses no edit.
 */
export function stateForEdit(purchase: EditedPurchase): string {
  const { status, carrier_id, transport_cost, total_kilos, lines = [] } = purchase
  const goods = lines.map((line) => [
    ...[line.product_id, line.packaging_id, line.packaging_qty, line.unit_qty],
    ...[line.packaging_price, line.iva_rate],
  ])
  // An edit stores 0 where nobody has given a weight.
  return JSON.stringify([status, carrier_id, transport_cost, total_kilos ?? 0, goods])
}

export interface LineUnits {
  product_id: number
  packaging_value: number | null
  packaging_qty: number
  unit_qty: number
}

/** The minimum units that a line brings. */
export const computeStockDelta = ({ unit_qty, packaging_qty, packaging_value }: LineUnits): Decimal =>
  unit_qty > 0 ? new Decimal(unit_qty) : new Decimal(packaging_qty).times(safePackagingValue(packaging_value))

/** The minimum units of each product that brings any, in the order of its first line. */
export function unitsByProduct(lines: readonly LineUnits[]): Map<number, Decimal> {
  const totals = new Map<number, Decimal>()
  for (const line of lines) {
    const units = computeStockDelta(line)
    if (units.gt(0)) totals.set(line.product_id, units.plus(totals.get(line.product_id) ?? 0))
  }
  return totals
}

/** By how many minimum units each product's stock moves when a received purchase gets other lines; by ascending id. */
export function diffStockTotals(before: readonly LineUnits[], after: readonly LineUnits[]) {
  const changes = unitsByProduct(after)
  for (const [id, units] of unitsByProduct(before)) changes.set(id, units.neg().plus(changes.get(id) ?? 0))
  return [...changes]
    .filter(([, delta]) => !delta.isZero())
    .sort(([a], [b]) => a - b)
    .map(([productId, delta]) => ({ productId, delta }))
}
