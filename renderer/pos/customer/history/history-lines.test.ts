/*
 * Pins down how history lines become tickets, totals and short Spanish labels, above all at the
 * edges of rounding, dates and margins.
 */
import { expect, test } from "vitest"
import type { PurchaseHistoryLine } from "../../../../common/access/customers.ts"
import {
  describeMargin,
  formatProfit,
  formatSaleDay,
  groupLinesByInvoice,
  productLineFinder,
} from "./history-lines.ts"

/**
 * It has no `invoiceId`, so lines that set none share the number V-1 and fall into one ticket.
 */
const line = (productName: string, values: Partial<PurchaseHistoryLine>): PurchaseHistoryLine => ({
  productName,
  quantity: 1,
  price: 1000,
  profit: 400,
  ticketNumber: "V-1",
  createdAt: "2025-03-10T15:00:00Z",
  ticketType: "SALE",
  ...values,
})

test("lines form tickets in the order of their arrival, and a search totals only what matches", () => {
  const lines = [
    line("Café molido", { invoiceId: 9, quantity: 0.5, price: 2.01 }),
    line("Arroz", { invoiceId: 3 }),
    line("Panela", { invoiceId: 9 }),
    line("CAFE en grano", {}),
    line("Sal", {}),
  ]
  const totals = (search: string) =>
    groupLinesByInvoice(productLineFinder(lines)(search)).map(({ key, total }) => `${key} ${total}`)
  // 0.5 × 2.01 is 1.005, and with the 1000 of Panela the exact 1001.005 rounds up to 1001.01. As a
  // binary fraction 1.005 is held a little low and would round down.
  expect(totals(" ")).toEqual(["id:9 1001.01", "id:3 1000", "n:V-1 2000"])
  expect(totals(" café ")).toEqual(["id:9 1.01", "n:V-1 1000"])
})

test.each([
  ["2025-03-10T00:00-05:00", "Hoy"],
  ["2025-03-09T23:30-05:00", "Ayer"],
  ["2025-03-08T23:30-05:00", "Sáb 8 mar"],
  ["2024-12-31T23:30-05:00", "31 dic 2024"],
  ["nunca", "—"],
  [undefined, "—"],
])("late on 10 March in Bogota, %s reads %s", (moment, label) => {
  // At 22:00 in Bogota it is already 11 March in UTC, so comparing UTC days would call the first
  // sale yesterday's.
  expect(formatSaleDay(moment, new Date("2025-03-10T22:00-05:00"))).toBe(label)
})

test.each([
  [29.96, { text: "30.0%", tone: "good" }],
  [15, { text: "15.0%", tone: "fair" }],
  [12.45, { text: "12.5%", tone: "low" }],
  [null, { text: "0.0%", tone: "low" }],
  [undefined, undefined],
  [Number.NaN, undefined],
])("a margin of %s", (margin, shown) => {
  // 29.96 is judged as the 30.0 it shows. Null counts as zero, undefined as no margin.
  expect(describeMargin(margin)).toEqual(shown)
})

test("a loss has no plus", () => {
  expect([500, -500].map(formatProfit)).toEqual(["+$\u00a0500", "-$\u00a0500"])
})
