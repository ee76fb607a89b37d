import { useEffect } from "react"
import { keepWork } from "../../shell/child-window/kept-work.ts"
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
  } = usePurchaseStore.getState()
  if (!supplier || lines.length === 0 || !isNew()) return
  const invoiceTime = invoiceDate.getTime()
  const content = { lines, notes, transport, isUndated, invoiceNumber, paymentDueDate }
  return { supplier, ...content, invoiceTime, isUnheard }
}

const takeUp = keepWork("purchase", hold, {
  // What is being saved would be there twice.
  whenClosed: () => !usePurchaseStore.getState().isProcessing,
})

/** Gives an editor that was opened for nothing else the purchase that its person was entering when the window closed. */
export function useKeptPurchase(isFree: boolean, onTaken: (isUnheard: boolean) => void) {
  const isKnown = useProfile(({ userProfile }) => userProfile !== null)
  useEffect(() => {
    const kept = isKnown && isFree && !usePurchaseStore.getState().supplier && takeUp()
    if (!kept) return
    const { invoiceTime, ...purchase } = kept
    usePurchaseStore.setState({ ...purchase, invoiceDate: new Date(invoiceTime) })
    onTaken(kept.isUnheard)
  }, [isKnown, isFree, onTaken])
}
