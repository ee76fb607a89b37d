import { useEffect } from "react"
import { toast } from "../../shell/kit/layers/alerts.tsx"
import { usePOSStore } from "../pos-store.ts"
import { isNextRound } from "./rounds.ts"

/**
 * A dish that came back is taken out and ordered anew: to the kitchen that is the order that it has made. Only another
 * note tells them apart, and the waiter hears of it while one can still be written.
 */
export function useRemakeHint() {
  useEffect(() => {
    /** The products whose dishes the kitchen had, and that have left the order since. */
    const takenOut = new Set<number>()
    return usePOSStore.subscribe((till, { cart: before, editingTicket }) => {
      if (till.editingTicket !== editingTicket || !isNextRound(till, "restaurant")) return takenOut.clear()
      const ids = new Set(till.cart.map(({ id }) => id))
      for (const { id, item_id, sent } of before) if (sent && !ids.has(id)) takenOut.add(item_id)
      const again = till.cart.find(
        (line) => !line.sent && takenOut.has(line.item_id) && !before.some(({ id }) => id === line.id),
      )
      if (!again) return
      takenOut.delete(again.item_id)
      const title = `Para que la cocina prepare otra vez ${again.name}, escríbele una nota distinta, como "repetir".`
      toast.fire({ icon: "info", title })
    })
  }, [])
}
