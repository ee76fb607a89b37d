import type { CashRegisterMovementType, MovementDirection } from "../enumerations.ts"

/** A user's cash register as the windows see it; without one everything is 0. */
export interface CashRegisterBalance {
  id: number
  balance: number
  /** The float that stays in the drawer after a close. */
  baseAmount: number
  updatedAt: Date
}

/**
 * Where change comes from that a drawer is to keep, or goes if it keeps less: it lies there, unknown to the books (or was
 * never there); it is part of the register's balance; or it is a wallet's.
 */
export const BASE_ORIGINS = ["drawer", "balance", "wallet"] as const

export interface OwnBaseBody {
  base_amount: number
  origin: (typeof BASE_ORIGINS)[number]
  wallet_id?: number | null
  /** The base that was on screen: what is more or less than before depends on it. */
  seen_base?: number | null
}

export interface CashRegisterLogEntry {
  id: number
  movementType: CashRegisterMovementType
  direction: MovementDirection
  amount: number
  /** False for what only tells a story: cash handed over, change given back. */
  affectsBalance: boolean
  invoiceId: number | null
  paymentId: number | null
  creditNoteId: number | null
  isCreditRelated: boolean
  description: string | null
  createdAt: Date
}

export interface RegisterAdjustmentResult {
  previousBalance: number
  newBalance: number
  /** Target minus current. */
  difference: number
  noChange: boolean
}

// Moments reach a window as ISO text.

export interface CashRegisterBalanceReply {
  success: boolean
  message?: string
  balance: number
  baseAmount: number
  updatedAt: string | null
}

export type CashRegisterLogRow = Omit<CashRegisterLogEntry, "createdAt"> & { createdAt: string }
