import { ShoppingCart } from "lucide-react"
import { type KeyboardEvent, useCallback, useEffect, useMemo, useRef, useState } from "react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { useWindowKeys } from "../../shell/kit/keyboard/use-window-keys.ts"
import { useProducts } from "../catalogue/use-products.ts"
import { buildCartItemToEdit } from "../configurator/cart-line-edit.ts"
import { CustomerCard } from "../customer/customer-card.tsx"
import { usePOSContext } from "../pos-context.tsx"
import { usePOSStore } from "../pos-store.ts"
import type { CartItem } from "./cart-item.ts"
import { CartItemRow } from "./cart-item-row.tsx"
import { computeCartTotals } from "./cart-totals.ts"
import { TotalDisplay } from "./total-display.tsx"

/** The line added last is the one to check. */
const orderCartForDisplay = (cart: readonly CartItem[]) => cart.toReversed()

function useCart() {
  const cart = usePOSStore((store) => store.cart)
  const { products } = useProducts().catalogue
  const handleItemClick = useCallback(
    (line: CartItem) => {
      const product = products.find(({ id }) => id === line.item_id)
      if (!product) return
      usePOSStore.getState().setCartItemToEdit(buildCartItemToEdit(line, product))
      usePOSStore.getState().setProductToConfig(product)
    },
    [products],
  )
  return {
    handleItemClick,
    ...useMemo(() => ({ lines: orderCartForDisplay(cart), totals: computeCartTotals(cart) }), [cart]),
  }
}

export function Cart() {
  const { lines, totals, handleItemClick } = useCart()
  const customer = usePOSStore((store) => store.customer)
  return (
    <>
      {customer && <CustomerCard customer={customer} onClear={usePOSStore.getState().clearCustomer} />}
      {lines.length > 0 ? (
        <CartLines lines={lines} onItemClick={handleItemClick} />
      ) : (
        <div className="empty my-auto">
          <span className="glyph">
            <ShoppingCart aria-hidden />
          </span>
          <strong>El carrito está vacío</strong>
          <span>Agrega productos para comenzar</span>
          <span>↑↓ para navegar · F8 enfoca el carrito</span>
        </div>
      )}
      <TotalDisplay total={totals.total} gains={lines.length > 0 ? totals : undefined}>
        <div>
          <span>Subtotal</span>
          <span className="money">{formatCurrency(totals.total)}</span>
        </div>
      </TotalDisplay>
    </>
  )
}

function CartLines({ lines, onItemClick }: { lines: CartItem[]; onItemClick(line: CartItem): void }) {
  const { focusSearchInput } = usePOSContext()
  const list = useRef<HTMLUListElement>(null)
  // By id, so that the same line stays focused when others are added above it.
  const [focusedId, setFocusedId] = useState<string>()
  const [noteId, setNoteId] = useState<string | null>(null)

  const seen = useRef(lines.length)
  useEffect(() => {
    if (lines.length > seen.current) list.current?.scrollTo({ top: 0, behavior: "smooth" })
    seen.current = lines.length
  }, [lines.length])

  useWindowKeys({
    F8: () => {
      list.current?.focus()
      setFocusedId(lines[0]?.id)
    },
  })

  const handleKeyDown = (event: KeyboardEvent) => {
    // The fields and buttons of a line have keys of their own.
    if (event.target !== event.currentTarget) return
    const index = lines.findIndex(({ id }) => id === focusedId)
    const line = lines[index]
    const { key } = event
    if (key === "ArrowDown") setFocusedId((lines[index + 1] ?? line)?.id)
    else if (key === "ArrowUp") setFocusedId(lines[Math.max(index - 1, 0)]?.id)
    else if (key === "Enter" && line) onItemClick(line)
    else if (key === "Escape") {
      setFocusedId(undefined)
      focusSearchInput()
    } else if ((key === "Delete" || key === "Backspace") && line) {
      usePOSStore.getState().removeFromCart(line.id)
      setFocusedId((lines[index + 1] ?? lines[index - 1])?.id)
      if (lines.length === 1) focusSearchInput()
    } else return
    event.preventDefault()
  }

  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the list is worked with the arrow keys
    <ul ref={list} className="cart-lines" aria-label="Carrito" tabIndex={0} onKeyDown={handleKeyDown}>
      {lines.map((line) => (
        <CartItemRow
          key={line.id}
          item={line}
          isFocused={line.id === focusedId}
          isEditingNote={line.id === noteId}
          onItemClick={onItemClick}
          onEditNote={setNoteId}
        />
      ))}
    </ul>
  )
}
