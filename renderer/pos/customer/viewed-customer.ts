import { create } from "zustand"
import { useWindowParameters } from "../../shell/child-window/window-parameters.ts"

/** Whose history or credits are shown, in the words in which windows tell each other. */
export interface ViewedCustomer {
  customerId: number
  customerName: string
}

interface CustomerViewStore {
  /** None while the view is closed. */
  customer: ViewedCustomer | null
  open(customer: { id: number; name: string }): void
  close(): void
}

/** Only says for whom a view is asked. Its controller decides between dialog, panel and window. */
const createCustomerViewStore = () =>
  create<CustomerViewStore>((set) => ({
    customer: null,
    open: ({ id, name }) => void (id && set({ customer: { customerId: id, customerName: name } })),
    close: () => set({ customer: null }),
  }))

export const useCustomerHistoryStore = createCustomerViewStore()
export const useCustomerCreditsStore = createCustomerViewStore()

export const useOpenCustomerHistory = () => useCustomerHistoryStore((store) => store.open)
export const useOpenCustomerCredits = () => useCustomerCreditsStore((store) => store.open)

export const customerDisplayName = (name: string) => name.trim() || "Cliente"

/** The customer for whom this window was opened. */
export function useCustomerOfWindow(): ViewedCustomer | null {
  const { id, text } = useWindowParameters()
  const customerId = id("customerId")
  return customerId ? { customerId, customerName: text("customerName") } : null
}
