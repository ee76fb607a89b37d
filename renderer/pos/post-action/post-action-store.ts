import { create } from "zustand"

export interface PostAction {
  id: "charge" | "print" | "delivery"
  label: string
  icon: "receipt" | "printer" | "bike"
  /** Runs before the dialog closes. */
  action(): void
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
  hideNote: boolean
  onClose: (() => void) | undefined
}

interface PostActionStore extends Opening {
  isOpen: boolean
  open(opening: Pick<Opening, "message" | "actions"> & Partial<Opening>): void
  close(): void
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
  hideNote: false,
  onClose: undefined,
}

export const usePostActionStore = create<PostActionStore>((set, get) => ({
  ...DEFAULTS,
  isOpen: false,
  message: "",
  actions: [],
  open: (opening) => set({ ...DEFAULTS, ...opening, isOpen: true }),
  close: () => {
    if (!get().isOpen) return
    set({ isOpen: false })
    get().onClose?.()
  },
  correctMessage: (invoiceId, message) => {
    if (get().invoiceId === invoiceId) set({ message })
  },
  takeBack: (invoiceId) => {
    if (get().invoiceId === invoiceId) get().close()
  },
}))
