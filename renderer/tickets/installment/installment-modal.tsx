import { useEffect } from "react"
import { bridge } from "../../shell/bridge.ts"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { InstallmentForm } from "./installment-form.tsx"
import { type Installment, payInstallment } from "./installment-payment.ts"
import { useInstallmentStore } from "./installment-store.ts"

/** Takes an instalment on a credit, or what a sale without one still owes. */
export function InstallmentModal() {
  const { isOpen, close, onSuccess: onChanged, ...target } = useInstallmentStore()
  // The next viewer must not find it open.
  useEffect(() => close, [close])

  const pay = async (installment: Installment) => {
    try {
      const { message } = await payInstallment(target, installment)
      const title = target.hasCredit ? "Abono Registrado" : "Pago Registrado"
      await bridge().dialog.alert(message || "Pago registrado.", "info", title)
    } catch (failure) {
      console.error("Error al procesar pago:", failure)
      if (!(await alertFailure(failure, "Error al procesar el pago."))) return onChanged?.()
    }
    onChanged?.()
    close()
  }

  // Whatever was paid meanwhile makes this another payment.
  return isOpen && <InstallmentForm key={target.creditBalance} target={target} onPay={pay} onClose={close} />
}
