/** In the order in which they are listed and drawn. */
export const SERIES_META = [
  { key: "sales", label: "Ventas", color: "hsl(var(--chart-1))", isDashed: false },
  { key: "profit", label: "Ganancia", color: "hsl(var(--chart-2))", isDashed: false },
  { key: "credits", label: "Créditos", color: "hsl(var(--chart-4))", isDashed: false },
  // Whoever sees no red or no green would take it for the credits.
  { key: "expenses", label: "Gastos", color: "hsl(var(--chart-3))", isDashed: true },
] as const

export type SeriesKey = (typeof SERIES_META)[number]["key"]
