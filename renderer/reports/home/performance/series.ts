/** In the order in which they are listed and drawn. */
export const SERIES_META = [
  { key: "sales", label: "Ventas", color: "hsl(var(--chart-1))" },
  { key: "profit", label: "Ganancia", color: "hsl(var(--chart-2))" },
  { key: "credits", label: "Créditos", color: "hsl(var(--chart-4))" },
  { key: "expenses", label: "Gastos", color: "hsl(var(--chart-3))" },
] as const

export type SeriesKey = (typeof SERIES_META)[number]["key"]
