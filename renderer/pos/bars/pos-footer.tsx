/*
 * Draws the till's lower bar: the mode, the outbox badge and the buttons to clear, reprint and
 * save. What may be pressed, and what the buttons say, follows from the POS store; the work itself
 * is left to the callbacks of the parent. While a sale is being processed all three buttons are
 * disabled.
 */
import { HandCoins, Pencil, Printer, Save, Store, UtensilsCrossed } from "lucide-react"
import type { ReactNode } from "react"
import type { BusinessMode } from "../../../common/access/profile.ts"
import { Button } from "../../shell/kit/button.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { OutboxBadge } from "../../shell/status/outbox-badge.tsx"
import { usePOSStore } from "../pos-store.ts"
import { hasGoods } from "../saving/sale-in-hand.ts"
import { posModeLabel } from "./business-mode.ts"

const MODE_ICONS = { retail: Store, restaurant: UtensilsCrossed, lender: HandCoins }

function PosModeChip({ mode }: { mode: BusinessMode }) {
  const Icon = MODE_ICONS[mode]
  return (
    <span className="mode max-lg:hidden" title={`Este punto de venta opera en modo ${posModeLabel(mode)}`}>
      <Icon aria-hidden />
      POS {posModeLabel(mode)}
    </span>
  )
}

export function POSFooter({
  mode,
  onSaveSale,
  onClearCart,
  onPrintLastInvoice,
  trailingAction,
}: {
  mode: BusinessMode
  /**
   * Called without arguments, so the click event never reaches it.
   */
  onSaveSale(): void
  onClearCart(): void
  /**
   * The button passes on clicks whose count is below 2. The second of two quick taps counts 2 and
   * is dropped; a press by keyboard counts 0 and goes through.
   */
  onPrintLastInvoice(): void
  /** Shares the place of the main button, at its right. */
  trailingAction?: ReactNode
}) {
  const isProcessing = usePOSStore((store) => store.isProcessing)
  // An empty cart disables clearing, except during an edit, where the same button is the way out.
  const isEmpty = usePOSStore((store) => store.cart.length === 0)
  const maySave = usePOSStore(hasGoods) && !isProcessing
  // The type of the ticket being edited, or undefined for a new sale. "ORDER" makes the main
  // button update the order; another type makes it save changes.
  const edited = usePOSStore((store) => store.editingTicket?.ticketType)
  return (
    <footer className="till-foot">
      <div className="rest">
        <PosModeChip mode={mode} />
        <OutboxBadge />
        <Button variant="outline" disabled={isProcessing || (isEmpty && !edited)} onClick={onClearCart}>
          {edited ? "Cancelar Edición" : "Limpiar"}
          <kbd className="kbd">Esc</kbd>
        </Button>
        <Button
          variant="outline"
          disabled={isProcessing}
          // Two quick taps mean one paper.
          onClick={({ detail }) => detail < 2 && onPrintLastInvoice()}
        >
          <Printer aria-hidden />
          Imprimir Última
          <kbd className="kbd">F12</kbd>
        </Button>
      </div>
      <div className="main">
        <Button
          variant="success"
          className={joinClasses("go", edited && "editing")}
          disabled={!maySave}
          onClick={() => onSaveSale()}
        >
          {edited ? <Pencil aria-hidden /> : <Save aria-hidden />}
          {!edited ? "Registrar" : edited === "ORDER" ? "Actualizar Pedido" : "Guardar Cambios"}
          <kbd className="kbd solid">F4</kbd>
        </Button>
        {trailingAction}
      </div>
    </footer>
  )
}
