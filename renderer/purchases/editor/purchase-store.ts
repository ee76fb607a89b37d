import { useMemo } from "react"
import { create } from "zustand"
import { addStoredMoney } from "../../../common/amounts.ts"
import type { DayText } from "../../../common/business-day.ts"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { type LineAmounts, type LineInputs, recomputeLine } from "../../../common/purchasing/lines.ts"
import type { SupplierView } from "../../../common/purchasing/suppliers.ts"

/** What a person enters of a line; the amounts follow from it. */
interface CartLineInputs extends LineInputs {
  product_id: number
  name: string
  packaging_id: number | null
  packaging_name: string | null
  packaging_value: number | null
}

export interface PurchaseCartLine extends CartLineInputs, LineAmounts {
  /** Known to this window only. */
  id: string
}

/** A purchase that is loaded names its supplier; the rest is absent until the supplier has been read. */
export type ActiveSupplier = Pick<SupplierView, "id" | "legal_name"> &
  Partial<Pick<SupplierView, "broker" | "phone" | "accumulated_debt" | "credit_balance">>

export interface PurchaseTransportState {
  carrierId: number | null
  transportCost: number
  totalKilos: number | null
}

export const EMPTY_TRANSPORT: PurchaseTransportState = { carrierId: null, transportCost: 0, totalKilos: null }

export const createEmptyCartLine = (inputs: CartLineInputs): PurchaseCartLine =>
  recomputeLine({ ...inputs, id: crypto.randomUUID() })

/** All of the purchase but its supplier. */
interface Content {
  /** In the order in which they were added. */
  lines: PurchaseCartLine[]
  notes: string
  transport: PurchaseTransportState
  invoiceDate: Date
  invoiceNumber: string | null
  /** The last day of the payment term; only the cloud service keeps one. */
  paymentDueDate: DayText | null
}

interface PurchaseStore extends Content {
  supplier: ActiveSupplier | null
  /** Nobody has given the invoice a day yet: it gets that of the first line, for a window may stay open overnight. */
  isUndated: boolean
  /** A save waits for its reply. */
  isProcessing: boolean
  /** The last save had no answer: the purchase may be stored already. */
  isUnheard: boolean
  /** The configurator is open while this or `lineToEdit` is set, never both. */
  productToConfig: NormalizedProduct | null
  lineToEdit: PurchaseCartLine | null
  /** Counts how often the configurator was closed: the search then takes the keyboard back. */
  configuratorCloseTick: number

  /** The cart stays as it is. */
  setSupplier(supplier: ActiveSupplier | null): void
  addLine(line: PurchaseCartLine): void
  updateLine(id: string, changes: Partial<CartLineInputs>): void
  removeLine(id: string): void
  /** The lines only: what else a stored purchase holds is not there to be emptied. */
  clearLines(): void
  /** Everything but the supplier. */
  clearCart(): void
  /** The same after a save: the configurator closes as well. */
  resetPurchase(): void
  setNotes(notes: string): void
  /** Without a carrier there is neither freight nor weight. */
  setCarrierId(carrierId: number | null): void
  setTransportCost(transportCost: number): void
  setTotalKilos(totalKilos: number | null): void
  clearTransport(): void
  setInvoiceDate(invoiceDate: Date): void
  setInvoiceNumber(invoiceNumber: string | null): void
  setPaymentDueDate(paymentDueDate: DayText | null): void
  setIsProcessing(isProcessing: boolean): void
  setProductToConfig(product: NormalizedProduct | null): void
  setLineToEdit(line: PurchaseCartLine | null): void
  closeConfigurator(): void
  /** Loads a stored purchase, whose lines keep the amounts they were stored with. */
  hydrateFromPurchase(purchase: Content & { supplier: ActiveSupplier }): void
}

const emptyContent = (): Content & Pick<PurchaseStore, "isUndated" | "isUnheard"> => ({
  isUndated: true,
  isUnheard: false,
  lines: [],
  notes: "",
  transport: EMPTY_TRANSPORT,
  invoiceDate: new Date(),
  invoiceNumber: null,
  paymentDueDate: null,
})

const CLOSED = { productToConfig: null, lineToEdit: null }

/** The state of one editor window. Lines that an action leaves alone stay the same objects, and are not redrawn. */
export const usePurchaseStore = create<PurchaseStore>((set, get) => {
  const changeTransport = (changes: Partial<PurchaseTransportState>) =>
    set({ transport: { ...get().transport, ...changes } })

  return {
    ...emptyContent(),
    ...CLOSED,
    supplier: null,
    isProcessing: false,
    configuratorCloseTick: 0,

    setSupplier: (supplier) => set({ supplier }),
    addLine: (line) => {
      const { lines, isUndated } = get()
      const isFirst = lines.length === 0
      set({
        lines: [...lines, recomputeLine(line)],
        ...(isFirst && isUndated && { invoiceDate: new Date() }),
      })
    },
    updateLine: (id, changes) =>
      set({
        lines: get().lines.map((line) => (line.id === id ? recomputeLine({ ...line, ...changes }) : line)),
      }),
    removeLine: (id) => set({ lines: get().lines.filter((line) => line.id !== id) }),
    clearLines: () => set({ lines: [] }),
    clearCart: () => set(emptyContent()),
    resetPurchase: () => set({ ...emptyContent(), ...CLOSED, isProcessing: false }),
    setNotes: (notes) => set({ notes }),
    setCarrierId: (carrierId) =>
      carrierId === null ? set({ transport: EMPTY_TRANSPORT }) : changeTransport({ carrierId }),
    setTransportCost: (transportCost) => changeTransport({ transportCost }),
    setTotalKilos: (totalKilos) => changeTransport({ totalKilos }),
    clearTransport: () => set({ transport: EMPTY_TRANSPORT }),
    setInvoiceDate: (invoiceDate) => set({ invoiceDate, isUndated: false }),
    setInvoiceNumber: (invoiceNumber) => set({ invoiceNumber }),
    setPaymentDueDate: (paymentDueDate) => set({ paymentDueDate }),
    setIsProcessing: (isProcessing) => set({ isProcessing }),
    setProductToConfig: (productToConfig) => set({ productToConfig, lineToEdit: null }),
    setLineToEdit: (lineToEdit) => set({ lineToEdit, productToConfig: null }),
    closeConfigurator: () => set({ ...CLOSED, configuratorCloseTick: get().configuratorCloseTick + 1 }),
    hydrateFromPurchase: (purchase) => set({ ...purchase, ...CLOSED, isProcessing: false, isUndated: false }),
  }
})

/** What the cart shows. It adds rounded lines, so the stored total, of exact ones, can be a cent off. */
export function usePurchaseTotals() {
  const lines = usePurchaseStore((state) => state.lines)
  return useMemo(() => {
    const subtotal = addStoredMoney(lines.map((line) => line.subtotal))
    const ivaTotal = addStoredMoney(lines.map((line) => line.iva_amount))
    return { subtotal, ivaTotal, total: addStoredMoney([subtotal, ivaTotal]), lineCount: lines.length }
  }, [lines])
}
