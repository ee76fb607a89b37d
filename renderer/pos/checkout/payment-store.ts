import { create } from "zustand"
import { FINAL_CONSUMER } from "../../../common/sales/ticket-view.ts"
import type { PaymentMethodCode } from "../../finance/payment/payment-methods.ts"
import type { SaleLine } from "../caches/stock-deltas.ts"

/** The ticket being collected. */
export interface CollectedTicket {
  selected_ticket_id: number | null
  ticket_total: number
  ticket_number: string | null
  /** None: the ticket has no customer. */
  customer_name: string | null
  customer_id: number | null
  customer_advance_balance: number
  /** For the stock pre-check; an opener that does not know them gives none. */
  sale_lines: SaleLine[]
  /** The ticket is a loan of goods that is being turned into a sale. */
  is_loan_conversion: boolean
}

/** What an opener knows of the ticket. */
type TicketToCollect = Partial<CollectedTicket> &
  Pick<CollectedTicket, "ticket_total" | "ticket_number"> & { selected_ticket_id: number }

interface PaymentStore extends CollectedTicket {
  is_payment_modal_open: boolean
  /** The tickets whose checkout the cashier has closed, maybe while the payment was on its way. */
  left_ticket_ids: readonly number[]
  payment_method: PaymentMethodCode
  payment_amount: number
  /** Changes whenever a payment of this window has been answered; whoever shows tickets reads them again. */
  last_payment_timestamp: number

  openPaymentModal(ticket: TicketToCollect): void
  closePaymentModal(): void
  resetPaymentState(): void
  notifyPaymentCompleted(): void
  setPaymentMethod(code: PaymentMethodCode): void
  setPaymentAmount(amount: number): void
}

const NO_TICKET: CollectedTicket = {
  selected_ticket_id: null,
  ticket_total: 0,
  ticket_number: null,
  customer_name: null,
  customer_id: null,
  customer_advance_balance: 0,
  sale_lines: [],
  is_loan_conversion: false,
}

/** Opens the checkout of any screen that mounts `PaymentModal`. */
export const usePaymentStore = create<PaymentStore>((set) => ({
  ...NO_TICKET,
  is_payment_modal_open: false,
  left_ticket_ids: [],
  payment_method: "CASH",
  payment_amount: 0,
  last_payment_timestamp: 0,

  openPaymentModal: (ticket) =>
    set(({ left_ticket_ids }) => ({
      ...NO_TICKET,
      ...ticket,
      ticket_number: ticket.ticket_number || null,
      // Lists and viewers print this name where there is no customer.
      customer_name: ticket.customer_name === FINAL_CONSUMER ? null : ticket.customer_name || null,
      is_payment_modal_open: true,
      left_ticket_ids: left_ticket_ids.filter((id) => id !== ticket.selected_ticket_id),
      payment_method: "CASH",
      payment_amount: ticket.ticket_total,
    })),
  closePaymentModal: () =>
    set(({ selected_ticket_id, left_ticket_ids }) => ({
      is_payment_modal_open: false,
      // None is selected where the payment itself closes it.
      left_ticket_ids:
        selected_ticket_id === null ? left_ticket_ids : [...left_ticket_ids, selected_ticket_id],
    })),
  resetPaymentState: () => set(NO_TICKET),
  notifyPaymentCompleted: () => set({ last_payment_timestamp: Date.now() }),
  setPaymentMethod: (payment_method) => set({ payment_method }),
  setPaymentAmount: (payment_amount) => set({ payment_amount }),
}))
