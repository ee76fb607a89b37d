/*
 * Checks the arithmetic of the treasury without a browser: totals by direction, joined transfers,
 * period limits, corrections and shares. Movements are written as short text lines that a helper
 * turns into records, so that a test reads like a ledger. The expected values include sums such as
 * 0.1 and 0.2 that plain floating point would get wrong.
 */
import { expect, test } from "vitest"
import type { TreasuryMovement } from "../../common/treasury/bank-accounts.ts"
import { computeAdjustment } from "./accounts/adjustment.ts"
import {
  accountDirection,
  conceptTotals,
  joinTransfers,
  ownMovements,
  totalsOf,
  treasuryDirection,
} from "./movements/movement-views.ts"
import { customRangeLabel, momentsOf } from "./movements/movements-range.ts"
import { summarize } from "./summary/treasury-accounts.ts"

/** "EXPENSE/TRANSFER 100 wallet:1>bank:1", newest first. */
const ledger = (...lines: string[]) =>
  lines.map((line, index) => {
    // Either side of ">" may be missing, as in ">bank:1"; its type is then undefined and its id
    // NaN. Ids have a single digit.
    const [, movement_type, concept, amount, source_type, source, destination_type, destination] =
      /(\w+)\/(\w+) (\S+) (?:(\w+):(\d))?>(?:(\w+):(\d))?/.exec(line)!
    const sides = {
      source_type,
      source_id: Number(source),
      destination_type,
      destination_id: Number(destination),
    }
    // Ids fall from the top, so of three lines the first gets 3: newest first.
    return {
      id: lines.length - index,
      movement_type,
      concept,
      amount: Number(amount),
      ...sides,
    } as TreasuryMovement
  })

/**
 * A transfer is stored as two rows with the same amount and sides, one for each half.
 */
const transfer = (rest: string) => [`INCOME/TRANSFER ${rest}`, `EXPENSE/TRANSFER ${rest}`]

test("an account counts its own half of each transfer, and a register's cash as income", () => {
  const stored = ledger(
    ...transfer("100 wallet:1>bank:1"),
    ...transfer("30 bank:1>bank:2"),
    "TRANSFER/TRANSFER 0.1 cash_register:1>bank:1",
    "INCOME/SALE_PAYMENT 0.2 >bank:1",
    "EXPENSE/REFUND 5 bank:1>",
  )
  const own = ownMovements(stored, "bank", 1)
  // For bank 1, 100 + 0.1 + 0.2 come in and 30 + 5 go out.
  expect(totalsOf(own, accountDirection)).toEqual({ income: 100.3, expense: 35 })
  // The transfers net 100 - 30 + 0.1 = 70.1. PAYROLL has no rows, so it is left out and not shown
  // as zero.
  expect(conceptTotals(own, ["REFUND", "PAYROLL", "TRANSFER"])).toEqual([
    { concept: "REFUND", count: 1, total: -5 },
    { concept: "TRANSFER", count: 3, total: 70.1 },
  ])
})

test("for the business a transfer is one row that neither enters nor leaves, unless it went to another", () => {
  const rows = joinTransfers(
    ledger(
      ...transfer("100 wallet:1>bank:1"),
      "EXPENSE/TRANSFER 40 wallet:1>",
      ...transfer("100 wallet:1>bank:1"),
      "TRANSFER/TRANSFER 7 cash_register:1>bank:1",
      "INCOME/TRANSFER 9 >bank:1",
    ),
  )
  // Seven stored rows become five. The two equal transfers of 100 must stay apart, and the 40
  // without a destination counts as money out.
  expect(rows.map(treasuryDirection)).toEqual(["transfer", "out", "transfer", "transfer", "in"])
  expect(totalsOf(rows, treasuryDirection)).toEqual({ income: 9, expense: 40 })
})

test("a period runs over whole days of Bogota", () => {
  const days = { from: "2024-02-29", to: "2024-03-15" }
  // Bogota is five hours behind UTC, so the last moment of 15 March falls on the 16th in UTC.
  expect(momentsOf(days)).toEqual({ from: "2024-02-29T05:00:00.000Z", to: "2024-03-16T04:59:59.999Z" })
  expect(customRangeLabel(days)).toBe("29 feb – 15 mar 2024")
  expect(customRangeLabel({ ...days, from: "2023-12-31" })).toBe("31 dic 2023 – 15 mar 2024")
})

test.each([
  [1000, 1250.5, "INCOME", 250.5, true],
  [1000, 0, "EXPENSE", 1000, true],
  [0.3, 0.1, "EXPENSE", 0.2, true],
  [-200, 0, "INCOME", 200, true],
  [100.1, 100.1, "INCOME", 0, false],
  [1000, undefined, "INCOME", 0, false],
])("a correction from %s to %s", (current, wanted, movementType, amount, hasChange) => {
  // In plain floating point 0.3 - 0.1 is not exactly 0.2. No difference, or no wanted balance,
  // gives INCOME with 0.
  expect(computeAdjustment(current, wanted)).toEqual({ movementType, amount, hasChange })
})

test("excluding a kind changes the total but no share, and without money there are no shares", () => {
  const snapshot = (cash: number) => ({
    cashRegisters: [{ id: 1, userName: "Ana", balance: cash }],
    banks: [{ id: 1, name: "Nequi", accountNumber: "", balance: 300 }],
    wallets: [],
    totals: { cashRegisters: cash, banks: 300, wallets: 0, grand: cash + 300 },
  })
  const figures = summarize(snapshot(100), ["wallet", "bank"])
  // The kinds are excluded wallet first, yet the labels follow the order of the groups.
  expect(figures).toMatchObject({
    includedTotal: 100,
    accountCount: 2,
    excludedLabels: ["Bancos", "Billeteras"],
  })
  // 100 and 300 of 400, although both the banks and the wallets are excluded.
  expect(figures.groups.map(({ share }) => share)).toEqual([25, 75, 0])
  // Here -300 and 300 cancel to a grand total of 0.
  expect(summarize(snapshot(-300), []).groups.map(({ share }) => share)).toEqual([0, 0, 0])
})
