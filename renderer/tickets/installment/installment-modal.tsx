import { useEffect } from "react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { bridge } from "../../shell/bridge.ts"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { InstallmentForm } from "./installment-form.tsx"
import { type Installment, payInstallment } from "./installment-payment.ts"
import { useInstallmentStore } from "./installment-store.ts"

/** The customer may owe other tickets too. */
const whatIsLeft = (balance: number) =>
  balance > 0
    ? `Abono registrado. Saldo pendiente de este ticket: ${formatCurrency(balance)}`
    : "Crédito pagado completamente."

/** Takes an instalment on a credit, or what a sale without one still owes. */
export function InstallmentModal() {
  const { isOpen, close, onSuccess: onChanged, ...target } = useInstallmentStore()
  // The next viewer must not find it open.
  useEffect(() => close, [close])

  const pay = async (installment: Installment) => {
    try {
      const { message, credit_balance: balance } = await payInstallment(target, installment)
      const title = target.hasCredit ? "Abono Registrado" : "Pago Registrado"
      const outcome = typeof balance === "number" ? whatIsLeft(balance) : message || "Pago registrado."
      await bridge().dialog.alert(outcome, "info", title)
    } catch (failure) {
      console.error("Error al procesar pago:", failure)
      if (!(await alertFailure(failure, "Error al procesar el pago."))) return onChanged?.()
    }
    onChanged?.()
    close()
  }

  // Whatever was paid meanwhile makes this another payment.
  return (
    isOpen && (
      <InstallmentForm
        key={target.creditBalance}
        target={target}
        about={`Ticket ${target.ticketNumber}`}
        onPay={pay}
        onClose={close}
      />
    )
  )
}
