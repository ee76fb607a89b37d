import { addStoredMoney, centsOf } from "../../../common/amounts.ts"
import type { BulkPurchasePaymentsPayload } from "../../../common/purchasing/purchase-requests.ts"
import type { CashSourceRef } from "../../finance/sources/cash-sources.ts"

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

export function computeCardTotals({ balance, rows }: PlannedPurchase) {
  const totalPaying = addStoredMoney(rows.map(({ amount }) => amount))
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
    .flatMap(({ purchaseId, rows }) =>
      rows.filter(isComplete).map(({ amount, source }) => ({
        purchase_id: purchaseId,
        source_type: source!.type,
        source_id: source!.id,
        amount,
        notes: null,
      })),
    )
