import { Decimal, roundToDecimals } from "../amounts.ts"
import { getPaymentDueStatus, type PaymentDueStatus } from "./payment-due.ts"

// What the business owes its suppliers, by how near the end of the payment term is.

const AGING_ORDER = ["overdue", "due_soon", "upcoming", "no_due"] as const
export type AgingBucket = (typeof AGING_ORDER)[number]

interface Owed {
  /** Of purchases. */
  count: number
  balance: number
}

/** All purchases with something left to pay, also those beyond the report's limit. */
export type AgingTotals = Owed & Partial<Record<AgingBucket, Owed>>

export interface PayableItem {
  purchase_id: number
  purchase_number: string
  supplier_name: string
  invoice_number: string | null
  invoice_date: string
  payment_due_at: string | null
  total: number
  paid: number
  balance: number
}

/** The answer of the cloud service to `GET /dashboard/payables`. */
export interface PayablesReport {
  /** By due day, up to the limit that was asked for. */
  items: PayableItem[]
  totals: AgingTotals
  /** How many days the bucket `due_soon` spans. */
  due_soon_days?: number
}

const DEFAULT_DUE_SOON_DAYS = 7

/** The least weight of a bucket in the bar: a small debt stays visible beside a large one. */
export const MIN_SEGMENT_SHARE = 0.015

export const agingLabel = (bucket: AgingBucket, dueSoonDays = DEFAULT_DUE_SOON_DAYS): string =>
  ({
    overdue: "Vencido",
    due_soon: `Próximos ${dueSoonDays} días`,
    upcoming: "Más adelante",
    no_due: "Sin plazo",
  })[bucket]

/** From 0 to 1, whatever the figures are. */
export const safeShare = (part: number, whole: number): number =>
  part > 0 && whole > 0 ? Math.min(roundToDecimals(new Decimal(part).div(whole), 6), 1) : 0

export const buildAgingSegments = (totals: AgingTotals, dueSoonDays?: number) =>
  AGING_ORDER.map((key) => {
    const { count, balance } = totals[key] ?? { count: 0, balance: 0 }
    return {
      key,
      label: agingLabel(key, dueSoonDays),
      count,
      balance,
      share: safeShare(balance, totals.balance),
    }
  })

export const paidShare = ({ paid, total }: Pick<PayableItem, "paid" | "total">): number =>
  safeShare(paid, total)

export const hasHiddenPayables = (report: Pick<PayablesReport, "items" | "totals"> | undefined): boolean =>
  report !== undefined && report.totals.count > report.items.length

/** The status of the purchase, as near as the report counts "soon". */
export function rowDueStatus(
  { payment_due_at, balance }: Pick<PayableItem, "payment_due_at" | "balance">,
  dueSoonDays = DEFAULT_DUE_SOON_DAYS,
  now?: Date,
): PaymentDueStatus {
  const status = getPaymentDueStatus(payment_due_at, balance, now)
  const isSoon = status.tone === "ok" && status.days !== null && status.days < dueSoonDays
  return isSoon ? { ...status, tone: "soon" } : status
}
