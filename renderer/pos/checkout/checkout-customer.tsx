import { useState } from "react"
import type { PosCustomer } from "../../../common/treasury/till-data.ts"
import { CustomerSelector } from "../customer/customer-selector.tsx"
import { QuickCustomerForm, useQuickCustomer } from "../customer/quick-customer.tsx"
import { useSetOrderCustomer } from "../saving/set-order-customer.ts"
import { usePaymentStore } from "./payment-store.ts"

/** Asks who takes the goods of the order that is being collected: only a known customer can pay later. */
export function CheckoutCustomer({
  ticketId,
  onClose,
  onChosen,
}: {
  ticketId: number
  onClose(): void
  onChosen(): void
}) {
  const [isSaving, setIsSaving] = useState(false)
  const setOrderCustomer = useSetOrderCustomer()
  const choose = async (customer: PosCustomer) => {
    if (isSaving) return
    setIsSaving(true)
    const isSet = await setOrderCustomer(ticketId, customer)
    setIsSaving(false)
    // A payment that was on its way may have closed this checkout, and the next one is another customer's.
    if (!isSet || usePaymentStore.getState().selected_ticket_id !== ticketId) return
    usePaymentStore.setState({
      customer_id: customer.id,
      customer_name: customer.name,
      customer_advance_balance: customer.advance_balance,
    })
    onClose()
    onChosen()
  }
  const quickCustomer = useQuickCustomer(choose)
  return (
    <>
      <CustomerSelector
        open
        isSaving={isSaving}
        onClose={onClose}
        onPick={choose}
        onOpenQuickCustomer={quickCustomer.openForm}
      />
      <QuickCustomerForm form={quickCustomer} />
    </>
  )
}
