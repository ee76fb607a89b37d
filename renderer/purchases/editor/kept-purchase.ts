import { useEffect } from "react"
import { keepWork, keptByOthers } from "../../shell/child-window/kept-work.ts"
import { useProfile } from "../../shell/profile/profile.ts"
import { usePurchaseStore } from "./purchase-store.ts"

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

const takeUp = keepWork("purchase", hold, {
  // What is being saved would be there twice.
  whenClosed: () => !usePurchaseStore.getState().isProcessing,
  // Stored by now, it would come back as one that never was.
  onChange: (listen) =>
    usePurchaseStore.subscribe((now, before) => listen(now.isProcessing !== before.isProcessing)),
})

/**
 * Gives an editor that was opened for nothing else the purchase that its person was entering when the window closed or
 * the machine went out.
 */
export function useKeptPurchase(isFree: boolean, onTaken: (isUnheard: boolean) => void) {
  const isKnown = useProfile(({ userProfile }) => userProfile !== null)
  useEffect(() => {
    if (!isKnown || !isFree) return
    void keptByOthers().then((inWork) => {
      const kept = !usePurchaseStore.getState().supplier && takeUp(inWork)
      if (!kept) return
      const { invoiceTime, ...purchase } = kept
      usePurchaseStore.setState({ ...purchase, invoiceDate: new Date(invoiceTime) })
      onTaken(kept.isUnheard)
    })
  }, [isKnown, isFree, onTaken])
}
