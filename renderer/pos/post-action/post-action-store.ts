import { create } from "zustand"

export interface PostAction {
  id: "charge" | "print" | "delivery" | "apart"
  label: string
  icon: "receipt" | "printer" | "bike"
  /** Runs before the dialog closes. That of a print tells whether paper came out. */
  action(): unknown
}

interface Opening {
  message: string
  /** Of an order that is still to be charged: the cart behind is empty by now. */
  total: number
  /** What the customer gets back. The drawer opens with this dialog. */
  change: number
  actions: PostAction[]
  autoCloseSeconds: number
  /**
   * Opened by Enter. If that was pressed twice, the second press must not choose a button: the change would disappear.
   */
  byEnter: boolean
  /** The ticket that a note is saved on; without one no note is offered. */
  invoiceId: number | null
  ticketNumber: string | null
  hideNote: boolean
  /** After an edit the order's note shows, to be changed. What is noted after a payment joins it. */
  changesNote: boolean
  onClose: (() => void) | undefined
}

interface PostActionStore extends Opening {
  isOpen: boolean
  /** The order that the last confirmation offered to charge. It may have been charged since. */
  uncharged: (Pick<Opening, "ticketNumber"> & { invoiceId: number }) | undefined
  open(opening: Pick<Opening, "message" | "actions"> & Partial<Opening>): void
  close(): void
  /** The order was charged or voided since. */
  forget(invoiceId: number): void
  /** These two are for a result that was shown before its reply: they leave another ticket's dialog alone. */
  correctMessage(invoiceId: number, message: string): void
  takeBack(invoiceId: number): void
}

const DEFAULTS = {
  total: 0,
  change: 0,
  autoCloseSeconds: 15,
  byEnter: false,
  invoiceId: null,
  ticketNumber: null,
  hideNote: false,
  changesNote: false,
  onClose: undefined,
}

export const usePostActionStore = create<PostActionStore>((set, get) => ({
  ...DEFAULTS,
  isOpen: false,
  message: "",
  actions: [],
  uncharged: undefined,
  open: (opening) => set({ ...DEFAULTS, ...opening, isOpen: true, uncharged: undefined }),
  close: () => {
    const { isOpen, invoiceId, ticketNumber, actions, onClose } = get()
    if (!isOpen) return
    // Also after "Cobrar Pedido": the checkout can be left too.
    const isOwed = invoiceId !== null && actions.some(({ id }) => id === "charge")
    set({ isOpen: false, uncharged: isOwed ? { invoiceId, ticketNumber } : undefined })
    onClose?.()
  },
  forget: (invoiceId) => {
    if (get().uncharged?.invoiceId === invoiceId) set({ uncharged: undefined })
  },
  correctMessage: (invoiceId, message) => {
    if (get().invoiceId === invoiceId) set({ message })
  },
  takeBack: (invoiceId) => {
    if (get().invoiceId === invoiceId) get().close()
  },
}))
