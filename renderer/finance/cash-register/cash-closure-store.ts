import { create } from "zustand"

/** An employee's register, as it stood when the dialog was opened. */
export interface CashClosureTarget {
  employeeId: number
  name: string
  balance: number
  baseAmount: number
}

interface CashClosureStore {
  isOpen: boolean
  /** Null for the signed-in user's own register. */
  target: CashClosureTarget | null
  openModal(): void
  openForEmployee(target: CashClosureTarget): void
  closeModal(): void
}

export const useCashClosureStore = create<CashClosureStore>((set) => ({
  isOpen: false,
  target: null,
  openModal: () => set({ isOpen: true, target: null }),
  openForEmployee: (target) => set({ isOpen: true, target }),
  closeModal: () => set({ isOpen: false, target: null }),
}))
