/*
 * Holds whether the split payment is open and the parts collected so far. `open` starts a new list
 * with the first part, and `reset` closes and empties in one step, so closing leaves no parts
 * behind.
 */
import { create } from "zustand"
import type { CheckoutTender } from "../checkout/checkout-request.ts"

interface MultiPaymentStore {
  is_open: boolean
  /** In the order in which they were added. */
  tenders: CheckoutTender[]
  open(firstTender: CheckoutTender): void
  addTender(tender: CheckoutTender): void
  removeTender(id: string): void
  reset(): void
}

export const useMultiPaymentStore = create<MultiPaymentStore>((set) => ({
  is_open: false,
  tenders: [],
  open: (firstTender) => set({ is_open: true, tenders: [firstTender] }),
  // Nothing is checked here; limits such as a single cash part come from `describeSplit`.
  addTender: (tender) => set(({ tenders }) => ({ tenders: [...tenders, tender] })),
  removeTender: (id) => set(({ tenders }) => ({ tenders: tenders.filter((tender) => tender.id !== id) })),
  reset: () => set({ is_open: false, tenders: [] }),
}))
