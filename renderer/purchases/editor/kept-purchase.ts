import { useEffect, useState } from "react"
import { isAnyKept, keepWork, keptByOthers } from "../../shell/child-window/kept-work.ts"
import { useProfile } from "../../shell/profile/profile.ts"
import { usePurchaseStore } from "./purchase-store.ts"

const KIND = "purchase"

/** Only a new purchase: an edit is compared with what was stored when it began. */
const isNew = () => !/#\/purchase\/\d/.test(window.location.hash)

const hold = () => {
  const {
    supplier,
    lines,
    notes,
    transport,
    invoiceDate,
    isUndated,
    invoiceNumber,
    paymentDueDate,
    isUnheard,
    isProcessing,
  } = usePurchaseStore.getState()
  if (!supplier || lines.length === 0 || !isNew()) return
  const invoiceTime = invoiceDate.getTime()
  const content = { lines, notes, transport, isUndated, invoiceNumber, paymentDueDate }
  // Nobody hears of a save that was on its way when the machine went out.
  return { supplier, ...content, invoiceTime, isUnheard: isUnheard || isProcessing }
}

const takeUp = keepWork(KIND, hold, {
  // What is being saved would be there twice.
  whenClosed: () => !usePurchaseStore.getState().isProcessing,
  // Stored by now, it would come back as one that never was.
  onChange: (listen) =>
    usePurchaseStore.subscribe((now, before) => listen(now.isProcessing !== before.isProcessing)),
})

/**
 * Gives an editor of new purchases what its person was entering when the window closed or the machine went out. One that
 * was opened for a supplier takes only up what is that supplier's, and leaves the rest for later. Answers whether there
 * may be something that isn't known yet.
 */
export function useKeptPurchase(
  isNewPurchase: boolean,
  supplierId: number | undefined,
  onTaken: (isUnheard: boolean) => void,
) {
  const isKnown = useProfile(({ userProfile }) => userProfile !== null)
  const [isAwaited, setAwaited] = useState(() => isNewPurchase && isAnyKept(KIND))
  useEffect(() => {
    if (!isKnown || !isNewPurchase) return
    void keptByOthers().then((inWork) => {
      const { supplier: current, lines } = usePurchaseStore.getState()
      const isFree = lines.length === 0 && (!current || current.id === supplierId)
      const kept =
        isFree && takeUp(inWork, ({ supplier }) => supplierId === undefined || supplier.id === supplierId)
      if (kept) {
        const { invoiceTime, supplier, ...purchase } = kept
        // One that has been read already knows today's debt.
        usePurchaseStore.setState({
          ...purchase,
          supplier: current ?? supplier,
          invoiceDate: new Date(invoiceTime),
        })
        onTaken(kept.isUnheard)
      }
      setAwaited(false)
    })
  }, [isKnown, isNewPurchase, supplierId, onTaken])
  return isAwaited
}
