import { create } from "zustand"
import { addMoney, sum } from "../../common/amounts.ts"
import type { ConsolidatedInvoice } from "../../common/sales/consolidated-invoice.ts"
import type { OrderCreateRequest, OrderItem } from "../../common/sales/orders.ts"
import type { PosCustomer } from "../../common/treasury/till-data.ts"
import { type CartItem, chargedAt, generateCartItemId, newCartLine, withFigures } from "./cart/cart-item.ts"
import type { POSProduct } from "./catalogue/pos-product.ts"
import type { CartLineEdit } from "./configurator/cart-line-edit.ts"

export type EditingTicket = Pick<
  ConsolidatedInvoice,
  "id" | "ticketType" | "ticketNumber" | "saleNumber" | "customerName" | "customerId" | "revision"
>

/** The order of the sales agent from which the cart was loaded. */
export interface LoadedAgentOrder {
  id: number
  reference: string
  customer_label: string
  phone: string | null
}

/** What makes up the sale in hand. */
export interface Sale {
  /** In the order in which the lines were added. */
  cart: CartItem[]
  total: number
  customer: PosCustomer | null
  editingTicket: EditingTicket | null
  isEditMode: boolean
  agentOrder: LoadedAgentOrder | null
  /** The new order as which this cart was sent. It may be stored, though no answer has come. */
  sentAs?: { order: OrderCreateRequest; cart: CartItem[] } | undefined
}

interface POSStore extends Sale {
  searchQuery: string
  productToConfig: POSProduct | null
  cartItemToEdit: CartLineEdit | null
  /** A unit price with which the configurator opens as a manual price. */
  configPrefill: { price: number } | null
  infoProduct: POSProduct | null
  /** A save waits for its reply. */
  isProcessing: boolean

  addToCart(line: CartItem): void
  /** Adds one unit at the product's first price. */
  addToCartDirect(product: POSProduct): void
  removeFromCart(id: string): void
  updateQuantity(id: string, quantity: number): void
  /** The total follows from price and quantity, unless it is among the changes. */
  updateCartItem(id: string, changes: Partial<CartItem>): void
  updateItemNote(id: string, note: string | null): void
  /** Puts lines back as they were; one that has left the cart stays away. */
  restoreLines(before: readonly CartItem[]): void
  clearCart(): void
  /** Takes out what a save has stored; what was scanned while it waited stays for the next sale. */
  clearSaved(saved: Pick<Sale, "cart" | "customer" | "agentOrder" | "editingTicket">): void
  /** Puts the goods of an order that was refused late into the empty cart. */
  refill(lines: readonly OrderItem[], customer: PosCustomer | null): void
  setCustomer(customer: PosCustomer | null): void
  clearCustomer(): void
  loadTicketForEdit(ticket: EditingTicket, lines: CartItem[], customer: PosCustomer | null): void
  clearEditMode(): void
  loadAgentOrder(order: LoadedAgentOrder, lines: CartItem[]): void
  setSearchQuery(text: string): void
  setProductToConfig(product: POSProduct | null): void
  openConfiguratorWithPrice(product: POSProduct, price: number, line: CartLineEdit | null): void
  setInfoProduct(product: POSProduct | null): void
  setCartItemToEdit(line: CartLineEdit | null): void
  setIsProcessing(isProcessing: boolean): void
}

const NO_SALE: Sale = {
  cart: [],
  total: 0,
  customer: null,
  editingTicket: null,
  isEditMode: false,
  agentOrder: null,
  sentAs: undefined,
}

const withTotal = (cart: CartItem[]) => ({ cart, total: sum(cart.map((line) => line.total)).toNumber() })

/** The state of one till window. Lines that an action leaves alone stay the same objects, and are not redrawn. */
export const usePOSStore = create<POSStore>((set, get) => {
  const changeLine = (id: string, change: (line: CartItem) => CartItem) =>
    set(withTotal(get().cart.map((line) => (line.id === id ? change(line) : line))))

  return {
    ...NO_SALE,
    searchQuery: "",
    productToConfig: null,
    cartItemToEdit: null,
    configPrefill: null,
    infoProduct: null,
    isProcessing: false,

    addToCart: (added) => {
      const { cart, updateCartItem } = get()
      const ofProduct = cart.filter((line) => line.item_id === added.item_id)
      const target = ofProduct.find((line) => line.price === added.price) ?? ofProduct.at(-1)
      if (!target) return set(withTotal([...cart, added]))
      const { price, price_mode, price_position } = added
      const quantity = sum([target.quantity, added.quantity]).toNumber()
      const before = price === target.price ? target : withFigures({ ...target, price })
      const total = addMoney(before.total, added.total)
      updateCartItem(target.id, { quantity, price, price_mode, price_position, total })
    },
    addToCartDirect: (product) => {
      const price = product.prices[0]?.sale_price
      if (price === undefined) return console.warn("Producto sin lista de precios:", product.name)
      const line = newCartLine(product, { quantity: 1, price, price_mode: "fixed", price_position: 0 })
      get().addToCart(line)
    },
    removeFromCart: (id) => set(withTotal(get().cart.filter((line) => line.id !== id))),
    updateQuantity: (id, quantity) => {
      if (quantity <= 0) get().removeFromCart(id)
      else changeLine(id, (line) => ({ ...withFigures({ ...line, quantity }), margin: line.margin }))
    },
    updateCartItem: (id, changes) =>
      changeLine(id, (line) => {
        const changed = withFigures({ ...line, ...changes })
        return changes.total === undefined ? changed : chargedAt(changed, changes.total)
      }),
    updateItemNote: (id, note) => changeLine(id, (line) => ({ ...line, note })),
    restoreLines: (before) =>
      set(withTotal(get().cart.map((line) => before.find(({ id }) => id === line.id) ?? line))),
    clearCart: () => set(NO_SALE),
    clearSaved: (saved) => {
      const { cart, customer, agentOrder, editingTicket } = get()
      // Another ticket has taken the cart's place since, maybe one of the same customer.
      if (editingTicket?.id !== saved.editingTicket?.id) return
      const savedLines = new Map(saved.cart.map((line) => [line.id, line]))
      const rest = cart.flatMap((line) => {
        const taken = savedLines.get(line.id)
        if (!taken) return [line]
        const quantity = sum([line.quantity, -taken.quantity]).toNumber()
        // A note that was written since is the next customer's: it may be an allergy.
        const note = line.note === taken.note ? null : line.note
        return quantity > 0 ? [withFigures({ ...line, quantity, note })] : []
      })
      set({
        ...withTotal(rest),
        customer: customer?.id === saved.customer?.id ? null : customer,
        agentOrder: agentOrder === saved.agentOrder ? null : agentOrder,
        editingTicket: null,
        isEditMode: false,
        sentAs: undefined,
      })
    },
    refill: (lines, customer) =>
      set({
        ...withTotal(
          lines.map((line) => ({ price_position: null, ...line, id: generateCartItemId() }) as CartItem),
        ),
        customer,
      }),
    setCustomer: (customer) => set({ customer }),
    clearCustomer: () => set({ customer: null }),
    loadTicketForEdit: (editingTicket, lines, customer) =>
      set({ ...withTotal(lines), editingTicket, isEditMode: true, customer }),
    clearEditMode: () => set(NO_SALE),
    loadAgentOrder: (agentOrder, lines) => set({ ...NO_SALE, ...withTotal(lines), agentOrder }),
    setSearchQuery: (searchQuery) => set({ searchQuery }),
    setProductToConfig: (productToConfig) => set({ productToConfig, configPrefill: null }),
    openConfiguratorWithPrice: (productToConfig, price, cartItemToEdit) =>
      set({ productToConfig, cartItemToEdit, configPrefill: { price } }),
    setInfoProduct: (infoProduct) => set({ infoProduct }),
    setCartItemToEdit: (cartItemToEdit) => set({ cartItemToEdit }),
    setIsProcessing: (isProcessing) => set({ isProcessing }),
  }
})
