import { useEffect, useState } from "react"
import { useRefreshPOSData } from "../../pos/caches/refresh.ts"
import { bridge } from "../../shell/bridge.ts"
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from "../../shell/kit/dialog.tsx"
import { alertFailure } from "../alert-failure.ts"
import { InstallmentForm } from "./installment-form.tsx"
import { createInstallmentPayer, type Installment } from "./installment-payment.ts"
import { useInstallmentStore } from "./installment-store.ts"

/** Takes an instalment on a credit, or what a sale without one still owes. */
export function InstallmentModal() {
  const { isOpen, close, onSuccess, ...target } = useInstallmentStore()
  const [payer] = useState(createInstallmentPayer)
  const refreshPOSData = useRefreshPOSData()
  // The next viewer must not find it open.
  useEffect(() => close, [close])

  const pay = async (installment: Installment) => {
    const { dialog } = bridge()
    try {
      const { isPaid, message } = await payer(target, installment)
      if (!isPaid) return await dialog.alert(message || "Error al procesar el pago.", "error", "Error")
      refreshPOSData()
      await dialog.alert(
        message || "Pago registrado.",
        "info",
        target.hasCredit ? "Abono Registrado" : "Pago Registrado",
      )
      onSuccess?.()
      close()
    } catch (failure) {
      console.error("Error al procesar pago:", failure)
      await alertFailure(failure)
    }
  }

  return (
    <Dialog open={isOpen} onOpenChange={close}>
      <DialogContent className="w-md" onOpenAutoFocus={(event) => event.preventDefault()}>
        <DialogHeader>
          <DialogTitle>{target.hasCredit ? "Abonar a crédito" : "Cobrar saldo"}</DialogTitle>
          <DialogDescription>Ticket {target.ticketNumber}</DialogDescription>
        </DialogHeader>
        <InstallmentForm
          balance={target.creditBalance}
          hasCredit={target.hasCredit}
          onPay={pay}
          onCancel={close}
        />
      </DialogContent>
    </Dialog>
  )
}
