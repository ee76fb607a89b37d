import { addMoney, addStoredMoney, centsOf } from "../../../common/amounts.ts"
import type { BulkPurchasePaymentsPayload } from "../../../common/purchasing/purchase-requests.ts"
import type { CashSourceRef } from "../../finance/sources/cash-sources.ts"
import { settledAmount } from "../purchase-balances.ts"

/** One payment as it is being planned. */
export interface PaymentRowDraft {
  rowId: string
  amount: number
  source: CashSourceRef | null
}

/** What one purchase still owes, and how that is to be paid. It always has a row. */
export interface PlannedPurchase {
  purchaseId: number
  balance: number
  rows: readonly PaymentRowDraft[]
}

export const newRow = (amount = 0): PaymentRowDraft => ({
  rowId: crypto.randomUUID(),
  amount,
  source: null,
})

const isComplete = ({ amount, source }: PaymentRowDraft) => amount > 0 && source !== null

/** The largest one takes the cents that the paper leaves out. */
function settledRows({ balance, rows }: PlannedPurchase): readonly PaymentRowDraft[] {
  const typed = addStoredMoney(rows.map(({ amount }) => amount))
  const cents = addMoney(settledAmount(typed, balance), -typed)
  const largest = rows.reduce((one, other) => (other.amount > one.amount ? other : one))
  return rows.map((row) => (row === largest ? { ...row, amount: addMoney(row.amount, cents) } : row))
}

export function computeCardTotals(planned: PlannedPurchase) {
  const { balance } = planned
  const totalPaying = addStoredMoney(settledRows(planned).map(({ amount }) => amount))
  const remainingBalance = (centsOf(balance) - centsOf(totalPaying)) / 100
  return { totalPaying, remainingBalance, exceeds: remainingBalance < 0 }
}

/** Nothing is sent before every row has an amount and a source, and no purchase gets more than it owes. */
export function computeSummary(planned: readonly PlannedPurchase[]) {
  const totals = planned.map(computeCardTotals)
  const rows = planned.flatMap((purchase) => purchase.rows)
  const hasExcess = totals.some(({ exceeds }) => exceeds)
  return {
    totalToPay: addStoredMoney(totals.map(({ totalPaying }) => totalPaying)),
    rowCount: rows.filter(isComplete).length,
    hasExcess,
    canSubmit: !hasExcess && rows.length > 0 && rows.every(isComplete),
  }
}

/** The oldest purchase first: the server numbers the payments, and its complaints, in this order. */
export const buildPayments = (planned: readonly PlannedPurchase[]): BulkPurchasePaymentsPayload["payments"] =>
  planned
    .toSorted((a, b) => a.purchaseId - b.purchaseId)
    .flatMap((purchase) =>
      settledRows(purchase)
        .filter(isComplete)
        .map(({ amount, source }) => ({
          purchase_id: purchase.purchaseId,
          source_type: source!.type,
          source_id: source!.id,
          amount,
          notes: null,
        })),
    )
