import { create } from "zustand"
import type { PaymentSource } from "../../../common/treasury/payment-sources.ts"

export type CorrectionSourceOption = PaymentSource

interface Correction {
  /** The refund; above 0 it needs an account to come from. */
  creditAmount: number
  /** The extra charge; above 0 it needs an account to go to. */
  debitAmount: number
  /** What the customer owes for the sale, before and after: neither amount is part of that. */
  stillOwed: number
  /** Otherwise the form waits for Tab: the keys that are still coming are meant for something else. */
  isExpected: boolean
  onConfirm(refundFrom: CorrectionSourceOption | null, chargeTo: CorrectionSourceOption | null): void
  onCancel?: (() => void) | undefined
}

interface CorrectionSourceStore extends Correction {
  isOpen: boolean
  open(correction: Correction): void
  close(): void
}

export const useCorrectionSourceStore = create<CorrectionSourceStore>((set) => ({
  isOpen: false,
  creditAmount: 0,
  debitAmount: 0,
  stillOwed: 0,
  isExpected: true,
  onConfirm: () => {},
  open: (correction) => set({ onCancel: undefined, ...correction, isOpen: true }),
  close: () => set({ isOpen: false }),
}))
