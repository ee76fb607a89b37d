import { useEffect, useState } from "react"
import { bridge } from "../../shell/bridge.ts"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { useRefreshPOSData } from "../../shell/operations/refresh.ts"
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

  return isOpen && <InstallmentForm target={target} onPay={pay} onClose={close} />
}
