import { Send } from "lucide-react"
import { useEffect } from "react"
import { Button } from "../../../shell/kit/button.tsx"
import { useWindowKeys } from "../../../shell/kit/keyboard/use-window-keys.ts"
import { toast } from "../../../shell/kit/layers/alerts.tsx"
import { whenFree } from "../../../shell/kit/layers/when-free.ts"
import type { SendToProps } from "../../point-of-sale.tsx"
import { usePOSStore } from "../../pos-store.ts"
import { whenSaved } from "../../when-saved.ts"
import { refreshFloor, useFloor, useTablesRealtime } from "../floor/floor-queries.ts"
import { SendToModal } from "./send-to-modal.tsx"

/** An order that is being edited stays at the table that it has. */
const canSend = ({ cart, isProcessing, isEditMode }: ReturnType<typeof usePOSStore.getState>) =>
  cart.length > 0 && !isProcessing && !isEditMode

/** Saves the cart as the order of a table. */
export function SendTo({ isOpen, setIsOpen, onSaveSale }: SendToProps) {
  useTablesRealtime()
  // Read when the till opens: the dialog then shows the floor at once, and still has it without a connection.
  useFloor()
  const isEnabled = usePOSStore(canSend)
  useWindowKeys({
    F6: () =>
      whenSaved(() =>
        whenFree(() => {
          const till = usePOSStore.getState()
          if (canSend(till)) return setIsOpen(true)
          const title = till.isEditMode ? "Lo que editas se guarda con F4." : "El carrito está vacío."
          toast.fire({ icon: "info", title })
        }),
      ),
  })
  // A ticket to edit that arrives late replaces the order for which a table is being chosen.
  useEffect(() => {
    if (isOpen && !isEnabled) setIsOpen(false)
  }, [isOpen, isEnabled, setIsOpen])
  return (
    <>
      <SendToButton disabled={!isEnabled} onClick={() => setIsOpen(true)} />
      <SendToModal
        open={isOpen}
        onClose={() => setIsOpen(false)}
        onConfirm={(orderContext) => {
          setIsOpen(false)
          onSaveSale({
            orderContext,
            printOnly: true,
            onSaved: refreshFloor,
          })
        }}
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
