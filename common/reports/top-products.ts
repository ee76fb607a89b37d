/** An item's sales of all time, net of the notes that corrected them. */
export interface TopProductRow {
  itemId: number
  name: string
  /** In whole units. */
  quantitySold: number
  totalSales: number
  totalCost: number
  totalProfit: number
  avgMargin: number
}
