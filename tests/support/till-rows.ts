import type { TicketListRow } from "../../common/sales/ticket-list.ts"
import type { PosCatalogItem } from "../../common/treasury/till-data.ts"

// Rows as a server sends them to a till.

export const catalogueRow = (
  id: number,
  name: string,
  prices: number[],
  values: Partial<PosCatalogItem> = {},
): PosCatalogItem => ({
  id,
  name,
  product_type: "SIMPLE",
  parent_id: null,
  packaging_id: null,
  stock: 36,
  cost: 600,
  bar_code: `770000000000${id}`,
  sku_code: `SKU-${id}`,
  description: null,
  packaging: null,
  prices: prices.map((sale_price, index) => ({ id: index, sale_price, profit: 0, margin: 0 })),
  parent: null,
  ...values,
})

export const ticketRow = (id: number, values: Partial<TicketListRow> = {}): TicketListRow => ({
  id,
  ticketType: "ORDER",
  ticketNumber: `PED-${id}`,
  saleNumber: null,
  total: 21_500,
  cost: 17_000,
  profit: 4500,
  margin: 20.93,
  isCredit: false,
  creditStatus: null,
  customerName: "CONSUMIDOR FINAL",
  synced: true,
  createdAt: "2026-05-14T18:12:00.000Z",
  ...values,
})
