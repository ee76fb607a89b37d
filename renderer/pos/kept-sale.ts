import { useEffect } from "react"
import { keepWork } from "../shell/child-window/kept-work.ts"
import { useWindowParameters } from "../shell/child-window/window-parameters.ts"
import { toast } from "../shell/kit/layers/alerts.tsx"
import { useProfile } from "../shell/profile/profile.ts"
import { type Sale, usePOSStore } from "./pos-store.ts"

const takeUp = keepWork("sale", (): Sale | undefined => {
  const { cart, total, customer, editingTicket, isEditMode, agentOrder, sentAs } = usePOSStore.getState()
  return cart.length > 0
    ? { cart, total, customer, editingTicket, isEditMode, agentOrder, sentAs }
    : undefined
})

/** Gives a till the sale that its cashier had in hand when the session ended, also by signing out, unless it was opened for another one. */
export function useKeptSale() {
  const isKnown = useProfile(({ userProfile }) => userProfile !== null)
  const { id } = useWindowParameters()
  const isTaken = Boolean(id("editTicket") ?? id("agentOrder"))
  useEffect(() => {
    const sale = isKnown && !isTaken && usePOSStore.getState().cart.length === 0 && takeUp()
    if (!sale) return
    usePOSStore.setState(sale)
    // Its customer may have gone, maybe yesterday.
    toast.fire({ icon: "info", title: "En el carrito sigue la venta que dejaste abierta." })
  }, [isKnown, isTaken])
}
