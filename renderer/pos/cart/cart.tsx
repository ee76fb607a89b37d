/*
 * Turns the cart in the POS store into the list, the empty state and the totals that the cashier
 * sees. `useCart` derives the order of the lines, the sums and the pictures; `Cart` lays them out,
 * and `CartLines` joins the list's focus to the rows. Choosing a line stores it together with its
 * product for editing. While the cart is empty, an order left uncharged is read again at
 * intervals, until it proves closed and is forgotten.
 */
import { useQuery } from "@tanstack/react-query"
import { ShoppingCart } from "lucide-react"
import { useCallback, useMemo, useState } from "react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { CartList } from "../../shell/cart/cart-list.tsx"
import { Alert } from "../../shell/kit/alert.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { TICKETS_KEY } from "../../shell/operations/refresh.ts"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { readTicketNews } from "../caches/ticket-news.ts"
import { useProducts } from "../catalogue/use-products.ts"
import { buildCartItemToEdit } from "../configurator/cart-line-edit.ts"
import { CustomerCard } from "../customer/customer-card.tsx"
import { usePOSContext } from "../pos-context.tsx"
import { usePOSStore } from "../pos-store.ts"
import { usePostActionStore } from "../post-action/post-action-store.ts"
import { buildCartImageIndex, cartItemImageFrom } from "../restaurant/cart-images.ts"
import { ChargeApart, useIsApartOffered } from "../restaurant/charge-apart.tsx"
import type { CartItem } from "./cart-item.ts"
import { CartItemRow } from "./cart-item-row.tsx"
import { computeCartTotals } from "./cart-totals.ts"
import { TotalDisplay } from "./total-display.tsx"

function useCart() {
  const isRestaurant = usePOSContext().mode === "restaurant"
  const cart = usePOSStore((store) => store.cart)
  const { products } = useProducts().catalogue
  const handleItemClick = useCallback(
    (line: CartItem) => {
      const product = products.find(({ id }) => id === line.item_id)
      // A line whose product is not in the loaded catalogue cannot be opened; its quantity, note
      // and removal do not depend on this lookup.
      if (!product) return
      // The line is stored before its product, so the product is never set for this edit without
      // the line it belongs to.
      usePOSStore.getState().setCartItemToEdit(buildCartItemToEdit(line, product))
      usePOSStore.getState().setProductToConfig(product)
    },
    [products],
  )
  // `toReversed` copies, so the store's cart keeps the order in which it was filled. The totals
  // are taken from that cart, as the order on show does not matter to them.
  return {
    handleItemClick,
    // In a shop the line added last is the one to check; a restaurant's order reads as it was dictated.
    lines: useMemo(() => (isRestaurant ? cart : cart.toReversed()), [isRestaurant, cart]),
    totals: useMemo(() => computeCartTotals(cart), [cart]),
    /** Only a restaurant's cart shows its products. */
    images: useMemo(
      () => (isRestaurant ? buildCartImageIndex(products) : undefined),
      [isRestaurant, products],
    ),
  }
}

export function Cart() {
  const { lines, totals, images, handleItemClick } = useCart()
  const customer = usePOSStore((store) => store.customer)
  // The selector gives a boolean, so the cart is drawn again only when the answer flips. It picks
  // the hint for a sale whose lines have all been taken out.
  const isSaleEdited = usePOSStore((store) => store.editingTicket?.ticketType === "SALE")
  const uncharged = usePostActionStore((store) => store.uncharged)
  const isApartOffered = useIsApartOffered()
  const { focusSearchInput } = usePOSContext()
  const clearCustomer = () => {
    usePOSStore.getState().clearCustomer()
    focusSearchInput()
  }
  // An empty cart passes no `gains`, so the panel shows its total without a profit and a margin of
  // zero.
  return (
    <>
      {customer && <CustomerCard customer={customer} onClear={clearCustomer} />}
      {lines.length > 0 ? (
        <CartLines lines={lines} images={images} onItemClick={handleItemClick} />
      ) : (
        <ReportEmptyState
          icon={ShoppingCart}
          className="my-auto"
          title="El carrito está vacío"
          hint={
            isSaleEdited ? (
              "¿Devuelven todo? Cancela la edición y anula la venta en Tickets."
            ) : (
              <>
                Agrega productos para comenzar
                <br />
                ↑↓ para navegar · F8 enfoca el carrito
              </>
            )
          }
          action={
            (uncharged || isApartOffered) && (
              <div className="grid gap-2">
                {uncharged && <UnchargedOrder {...uncharged} />}
                {isApartOffered && <ChargeApart />}
              </div>
            )
          }
        />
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

const LOOK_AGAIN_MS = 5000

/**
 * Who turned away for a moment, or took the confirmation for a sale's, finds the goods gone. The order may be charged or
 * void by now.
 */
function UnchargedOrder({ invoiceId, ticketNumber }: { invoiceId: number; ticketNumber: string | null }) {
  // The key extends `TICKETS_KEY`, so invalidating by that prefix reaches this read too. With a
  // `gcTime` of 0 the answer is dropped on unmount, and coming back to the cart asks again.
  const { data: isOpen, isError } = useQuery({
    queryKey: [...TICKETS_KEY, invoiceId],
    // No total is passed, so a changed amount does not matter here. A ticket that is not found
    // gives undefined and counts as open; a deleted one or a sale gives false.
    queryFn: async () => {
      const isOpen = (await readTicketNews(invoiceId))?.isOpen ?? true
      // Not asked for again: while the server is away it would pass for open.
      if (!isOpen) usePostActionStore.getState().forget(invoiceId)
      return isOpen
    },
    refetchInterval: LOOK_AGAIN_MS,
    gcTime: 0,
  })
  const { canChargeOrders } = usePermissions()
  // Nothing shows while the first read is under way: `isOpen` is undefined and `isError` false. If
  // that read fails, the notice shows all the same. After a later failure the last answer still
  // decides, because the query keeps its data.
  return (
    (isOpen ?? isError) && (
      <Alert>
        {canChargeOrders
          ? `El pedido ${ticketNumber} está sin cobrar. Para cobrarlo, búscalo en Tickets (F2).`
          : `El pedido ${ticketNumber} está en Tickets (F2).`}
      </Alert>
    )
  )
}

function CartLines({
  lines,
  images,
  onItemClick,
}: {
  lines: CartItem[]
  /**
   * Undefined outside a restaurant; it then passes through as `imageUrl` and leaves the rows
   * without a picture.
   */
  images: ReturnType<typeof buildCartImageIndex> | undefined
  onItemClick(line: CartItem): void
}) {
  // `newest` has to agree with the order made in `useCart`: last for a restaurant, first for a
  // shop, where the lines are reversed.
  const { mode, focusSearchInput } = usePOSContext()
  const handledId = usePOSStore((store) => store.handledId)
  // One id for the whole list, so at most one note is open. On moving to another line's note, the
  // blur of the old editor sets null before the click sets the new id.
  const [noteId, setNoteId] = useState<string | null>(null)
  return (
    <CartList
      lines={lines}
      newest={mode === "restaurant" ? "last" : "first"}
      entry="first"
      handledId={handledId}
      onEdit={onItemClick}
      onRemove={({ id }) => usePOSStore.getState().removeFromCart(id)}
      onLeave={focusSearchInput}
    >
      {(line, isFocused) => (
        <CartItemRow
          key={line.id}
          item={line}
          imageUrl={images && cartItemImageFrom(images, line)}
          isFocused={isFocused}
          isEditingNote={line.id === noteId}
          onItemClick={onItemClick}
          onEditNote={setNoteId}
        />
      )}
    </CartList>
  )
}
