import type { MoneySourceType } from "../enumerations.ts"

export interface PaymentSource {
  id: number
  name: string
  balance: number
  type: MoneySourceType
}

/** What the acting user can pay from or refund to: `GET /cash-sources` and `GET /expenses/payment-methods`. */
export interface PaymentSources {
  wallets: PaymentSource[]
  banks: PaymentSource[]
  /** The user's own alone; its id is 0 until it has been used. */
  cash_registers: PaymentSource[]
}
