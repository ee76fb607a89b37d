import { create } from "zustand"
import type { CustomerTicket } from "../../common/access/customers.ts"
import { addMoney, sum } from "../../common/amounts.ts"
import { formatCurrency } from "../../common/formats/numbers.ts"
import { DUPLICATE_OPERATION } from "../../common/refusal-codes.ts"
import { bridge } from "../shell/bridge.ts"
import { customerSalesHistoryQuery, openCreditsOf } from "../shell/customers/customer-queries.ts"
import { tellDebtPaid } from "../shell/customers/debt-payments.ts"
import { alertFailure } from "../shell/forms/alert-failure.ts"
import { ApiError, codeOf, EARLIER_TRY_DONE, failureText } from "../shell/http/api-error.ts"
import { queryClient } from "../shell/http/query-client.ts"
import { toast } from "../shell/kit/layers/alerts.tsx"
import { useRefreshPOSData } from "../shell/operations/refresh.ts"
import { InstallmentForm } from "../tickets/installment/installment-form.tsx"
import { type Installment, payInstallment } from "../tickets/installment/installment-payment.ts"
import { spreadOver } from "./debt-spread.ts"

interface Debtor {
  id: number
  name: string
}

interface Debt {
  customer: Debtor
  /** The open credits as they were read for this payment, the oldest first. */
  credits: CustomerTicket[]
  /** What is still to be taken of a payment that broke off. */
  rest?: number
}

const useDebtStore = create<{ debt: Debt | null }>(() => ({ debt: null }))
const close = () => useDebtStore.setState({ debt: null })

const FAILED = "No se pudieron cargar los créditos."

const totalOf = (credits: CustomerTicket[]) => sum(credits.map((credit) => credit.creditBalance)).toNumber()

const readCredits = async ({ id }: Debtor) => {
  const history = await queryClient.fetchQuery({ ...customerSalesHistoryQuery(id), staleTime: 0 })
  return openCreditsOf(history).credits.toReversed()
}

/** Takes one sum for all that a customer owes. */
export async function openDebtPayment(customer: Debtor) {
  try {
    const credits = await readCredits(customer)
    if (credits.length > 0) useDebtStore.setState({ debt: { customer, credits } })
    else toast.fire({ icon: "info", title: "Este cliente no tiene créditos pendientes" })
  } catch (failure) {
    await alertFailure(failure, FAILED)
  }
}

export function DebtPaymentDialog() {
  const { debt } = useDebtStore()
  const refreshPOSData = useRefreshPOSData()
  if (!debt) return null
  const { customer, credits, rest } = debt
  const owed = totalOf(credits)

  const pay = async (installment: Installment) => {
    const { taken, failure, isUnclear } = await payOneByOne(credits, installment)
    refreshPOSData()
    if (taken > 0) tellDebtPaid(customer.id)
    if (!failure) {
      const left = addMoney(owed, -taken)
      const standing = left > 0 ? `Sigue debiendo ${formatCurrency(left)}.` : "No debe nada más."
      const text = `${customer.name} pagó ${formatCurrency(taken)}. ${standing}`
      await bridge().dialog.alert(text, "info", "Abono Registrado")
      return close()
    }
    const missing = addMoney(installment.amount, -taken)
    const standing = isUnclear
      ? `Se registraron ${formatCurrency(taken)}. Del resto no hay respuesta: revisa cuánto debe antes de repetirlo.`
      : `Se registraron ${formatCurrency(taken)} y faltan ${formatCurrency(missing)}.`
    const reason = failureText(failure, "Error al procesar el pago.")
    await bridge().dialog.alert(`${reason}\n\n${standing}`, "error", "Error")
    // What was taken must not be taken again: the rest goes to the debts as they stand now.
    const now = isUnclear ? [] : await readCredits(customer).catch(() => [])
    if (now.length > 0) useDebtStore.setState({ debt: { customer, credits: now, rest: missing } })
    else close()
  }

  return (
    <InstallmentForm
      key={credits.map(({ creditBalance }) => creditBalance).join()}
      target={{ creditBalance: owed, hasCredit: true, customerId: customer.id }}
      about={customer.name}
      proposed={rest}
      onPay={pay}
      onClose={close}
    >
      {(amount) =>
        credits.length > 1 && (
          <ul className="recap grid gap-1 text-sm" aria-label="Cómo se reparte">
            {spreadOver(credits, amount).map(({ credit, part }) => (
              <li key={credit.id} className="flex justify-between gap-3">
                <span>
                  {credit.invoiceNumber}
                  {part < credit.creditBalance && (
                    <span className="quiet">
                      {" "}
                      · quedan {formatCurrency(addMoney(credit.creditBalance, -part))}
                    </span>
                  )}
                </span>
                <b className="money font-semibold">{formatCurrency(part)}</b>
              </li>
            ))}
          </ul>
        )
      }
    </InstallmentForm>
  )
}

/** Each is a payment of its own. The first that fails is the last. */
async function payOneByOne(credits: CustomerTicket[], { amount, ...way }: Installment) {
  let taken = 0
  for (const { credit, part } of spreadOver(credits, amount)) {
    const paid = addMoney(credit.total, -credit.creditBalance)
    try {
      await payInstallment({ invoiceId: credit.id, hasCredit: true, paid }, { ...way, amount: part })
    } catch (failure) {
      const isDone = await wasTaken(failure)
      if (!isDone) return { taken, failure, isUnclear: isDone === undefined }
    }
    taken = addMoney(taken, part)
  }
  return { taken }
}

/** Only its answer may have been lost; undefined while nobody can tell. */
async function wasTaken(failure: unknown): Promise<boolean | undefined> {
  if (codeOf(failure) === DUPLICATE_OPERATION) return true
  // Another sum was taken meanwhile: how much, only the debts tell.
  if (codeOf(failure) === EARLIER_TRY_DONE) return undefined
  if (!(failure instanceof ApiError && failure.isDoneByNow)) return false
  return failure.isDoneByNow().catch(() => undefined)
}
