import type { BankAccountType, MovementConcept, MovementType } from "../enumerations.ts"
import type { TransferTarget } from "./cash-close.ts"

/** Money kept outside the banks and the registers. */
export interface WalletRecord {
  id: number
  name: string
  balance: number
  created_by: string
  created_at: string
}

export interface BankRecord extends WalletRecord {
  account_number: string
  account_type: BankAccountType
  /** The till offers it for payments by transfer. */
  available_in_pos: boolean
}

export interface WalletPayload {
  name: string
  /** Heard only when the account is created. */
  initial_balance?: number
}

export interface BankPayload extends WalletPayload {
  account_number: string
  account_type?: BankAccountType
  available_in_pos?: boolean
}

export interface AccountTransferBody extends TransferTarget {
  sourceType: "bank" | "wallet"
  sourceId: number
  amount: number
  /** Only for an account of the main business. */
  destinationScope?: "main"
}

/** A row of the business's ledger. A side without an account is the world outside. */
export interface FinancialMovementRecord {
  id: number
  /** Never negative. */
  amount: number
  movement_type: MovementType
  concept: MovementConcept
  description: string | null
  source_type: string | null
  source_id: number | null
  destination_type: string | null
  destination_id: number | null
  reference_code: string | null
  created_by: string
  created_by_id: number
  created_at: string
}

export interface TreasuryMovement extends FinancialMovementRecord {
  source_name: string | null
  destination_name: string | null
}

export interface AdjustmentPayload {
  movement_type: "INCOME" | "EXPENSE"
  amount: number
  description: string
}
