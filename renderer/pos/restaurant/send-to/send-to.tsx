import { Send } from "lucide-react"
import { useEffect } from "react"
import type { OrderContext } from "../../../../common/sales/restaurant.ts"
import { alertFailure } from "../../../shell/forms/alert-failure.ts"
import { Button } from "../../../shell/kit/button.tsx"
import { useWindowKeys } from "../../../shell/kit/keyboard/use-window-keys.ts"
import { toast } from "../../../shell/kit/layers/alerts.tsx"
import { whenFree } from "../../../shell/kit/layers/when-free.ts"
import type { SendToProps } from "../../point-of-sale.tsx"
import { usePOSContext } from "../../pos-context.tsx"
import { usePOSStore } from "../../pos-store.ts"
import { hasGoods } from "../../saving/sale-in-hand.ts"
import { whenSaved } from "../../when-saved.ts"
import { refreshFloor, useFloor, useTablesRealtime } from "../floor/floor-queries.ts"
import { useRemakeHint } from "../use-remake-hint.ts"
import { joinOrder } from "./join-order.ts"
import { SendToModal } from "./send-to-modal.tsx"

/** A sale is over: it has no place any more. */
const canSend = (till: ReturnType<typeof usePOSStore.getState>) =>
  hasGoods(till) && !till.isProcessing && (!till.isEditMode || till.editingTicket?.ticketType === "ORDER")

/** Saves the cart as the order of a table, or the order that is being edited at another one. */
export function SendTo({ isOpen, setIsOpen, onSaveSale }: SendToProps) {
  useTablesRealtime()
  useRemakeHint()
  // Read when the till opens: the dialog then shows the floor at once, and still has it without a connection.
  useFloor()
  const isEnabled = usePOSStore(canSend)
  const { finishProduct } = usePOSContext()
  const choosePlace = () => finishProduct(() => setIsOpen(hasGoods(usePOSStore.getState())), true)
  useWindowKeys({
    F6: () =>
      whenSaved(() =>
        whenFree(() => {
          const till = usePOSStore.getState()
          if (canSend(till)) return choosePlace()
          const title = till.isEditMode ? "Lo que editas se guarda con F4." : "El carrito está vacío."
          toast.fire({ icon: "info", title })
        }),
      ),
  })
  // A ticket to edit that arrives late replaces the order for which a table is being chosen.
  const editedId = usePOSStore(({ editingTicket }) => editingTicket?.id)
  useEffect(() => setIsOpen(false), [editedId, setIsOpen])

  const send = (orderContext: OrderContext) => {
    setIsOpen(false)
    onSaveSale({ orderContext, printOnly: true, onSaved: refreshFloor })
  }
  const join = async (place: OrderContext, isByHand: boolean) => {
    setIsOpen(false)
    try {
      if (await joinOrder(place, isByHand)) onSaveSale({})
    } catch (failure) {
      await alertFailure(failure, "No se pudo leer el pedido de la mesa.")
    }
  }
  return (
    <>
      <SendToButton disabled={!isEnabled} onClick={choosePlace} />
      <SendToModal
        open={isOpen}
        isMove={editedId !== undefined}
        onClose={() => setIsOpen(false)}
        onConfirm={send}
        onJoin={join}
      />
    </>
  )
}

const SendToButton = ({ onClick, disabled = false }: { onClick(): void; disabled?: boolean }) => (
  <Button variant="outline" className="send-to" disabled={disabled} onClick={onClick}>
    <Send aria-hidden />
    Enviar a<kbd className="kbd">F6</kbd>
  </Button>
)
