import { create } from "zustand"

export interface InstallmentTarget {
  invoiceId: number
  ticketNumber: string
  /** The credit's balance, or what a sale without one still owes. */
  creditBalance: number
  hasCredit: boolean
  /** Who may have paid in advance. */
  customerId: number | null
  /** All that has been paid on the ticket. */
  paid: number
}

interface InstallmentStore extends InstallmentTarget {
  isOpen: boolean
  onSuccess: (() => void) | null
  open: (target: InstallmentTarget) => void
  setOnSuccess: (onSuccess: () => void) => void
  close: () => void
}

export const useInstallmentStore = create<InstallmentStore>((set) => ({
  isOpen: false,
  invoiceId: 0,
  ticketNumber: "",
  creditBalance: 0,
  hasCredit: false,
  customerId: null,
  paid: 0,
  onSuccess: null,
  open: (target) => set({ ...target, isOpen: true }),
  setOnSuccess: (onSuccess) => set({ onSuccess }),
  close: () => set({ isOpen: false }),
}))
