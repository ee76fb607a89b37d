import { create } from "zustand"
import type { CheckoutTender } from "../checkout/checkout-request.ts"

interface MultiPaymentStore {
  is_open: boolean
  /** In the order in which they were added. */
  tenders: CheckoutTender[]
  /** Nothing was added or taken away yet: the rest is what the checkout said of it. */
  isAsOpened: boolean
  open(firstTender: CheckoutTender): void
  addTender(tender: CheckoutTender): void
  removeTender(id: string): void
  reset(): void
}

export const useMultiPaymentStore = create<MultiPaymentStore>((set) => ({
  is_open: false,
  tenders: [],
  isAsOpened: false,
  open: (firstTender) => set({ is_open: true, tenders: [firstTender], isAsOpened: true }),
  addTender: (tender) => set(({ tenders }) => ({ tenders: [...tenders, tender], isAsOpened: false })),
  removeTender: (id) =>
    set(({ tenders }) => ({ tenders: tenders.filter((tender) => tender.id !== id), isAsOpened: false })),
  reset: () => set({ is_open: false, tenders: [] }),
}))
