import { percentOf, roundToDecimals } from "../../../common/amounts.ts"
import type { TopProductRow } from "../../../common/reports/top-products.ts"

/**
 * In the order of the legend, which repeats their places in the chart. "Much" and "little" are so beside the other points
 * only: one product without a cost makes a margin of 40 % a low one, and a new product has sold little.
 */
export const QUADRANTS = {
  specialty: {
    color: "hsl(var(--primary))",
    label: "Especialidades",
    tagline: "Baja rotación · margen alto",
    description:
      "Dejan más margen que otros de este cuadro, pero se han vendido menos. Si no son nuevos, dales un mejor lugar.",
  },
  grail: {
    color: "hsl(var(--success))",
    label: "Estrellas",
    tagline: "Alta rotación · margen alto",
    description:
      "Desde siempre se han vendido más que otros de este cuadro, y con más margen. Antes de pedir más, mira si aún salen.",
  },
  dog: {
    color: "hsl(var(--destructive))",
    label: "Por revisar",
    tagline: "Baja rotación · margen bajo",
    description:
      "Se han vendido menos que otros de este cuadro, y con menos margen. Antes de dejar de comprarlos, mira su margen y si son nuevos.",
  },
  traffic: {
    color: "hsl(var(--warning))",
    label: "Atraen clientes",
    tagline: "Alta rotación · margen bajo",
    description:
      "Se han vendido más que otros de este cuadro, pero con menos margen. Negocia su costo: cada peso cuenta muchas veces.",
  },
}

type Quadrant = keyof typeof QUADRANTS

export interface MatrixPoint {
  itemId: number
  name: string
  /** Units sold. */
  x: number
  /** Margin in percent. */
  y: number
  /** The same for who reads it, not rounded yet. */
  margin: number
  quadrant: Quadrant
}

export interface MatrixLayout {
  points: MatrixPoint[]
  splitX: number
  splitY: number
  xDomainMin: number
  xDomainMax: number
  yDomainMin: number
  yDomainMax: number
}

const TOP_PER_AXIS = 10

function bothEnds(rows: TopProductRow[], figure: "quantitySold" | "avgMargin") {
  const ranked = rows.toSorted((a, b) => b[figure] - a[figure])
  return [...ranked.slice(0, TOP_PER_AXIS), ...ranked.slice(-TOP_PER_AXIS)]
}

/** The products at both ends of each axis, and the lines that part them. Null while nothing was sold. */
export function buildMatrixLayout(rows: TopProductRow[]): MatrixLayout | null {
  // A logarithmic axis has no place for less than one unit.
  const sold = rows.filter((row) => row.quantitySold >= 1)
  const shown = [...new Set([...bothEnds(sold, "quantitySold"), ...bothEnds(sold, "avgMargin")])]
  if (shown.length === 0) return null

  const units = shown.map((row) => row.quantitySold)
  const xDomainMin = Math.max(1, Math.floor(0.7 * Math.min(...units)))
  const xDomainMax = Math.max(Math.ceil(1.25 * Math.max(...units)), xDomainMin + 1)
  const splitX = Math.sqrt(xDomainMin * xDomainMax)

  const margins = shown.map((row) => row.avgMargin)
  const lowest = Math.min(...margins)
  const yDomainMin = Math.floor(Math.min(0, lowest) - 0.15 * Math.abs(lowest))
  const yDomainMax = Math.max(1, Math.ceil(1.15 * Math.max(...margins)))
  // However deep another product's loss pulls the centre, a loss is never a high margin.
  const splitY = Math.max(0, (yDomainMin + yDomainMax) / 2)

  const classify = ({ quantitySold, avgMargin }: TopProductRow): Quadrant => {
    if (avgMargin > splitY) return quantitySold > splitX ? "grail" : "specialty"
    return quantitySold > splitX ? "traffic" : "dog"
  }
  const points = shown.map((row) => ({
    itemId: row.itemId,
    name: row.name,
    x: row.quantitySold,
    y: roundToDecimals(row.avgMargin, 2),
    margin: percentOf(row.totalProfit, row.totalSales),
    quadrant: classify(row),
  }))
  return { points, splitX, splitY, xDomainMin, xDomainMax, yDomainMin, yDomainMax }
}
