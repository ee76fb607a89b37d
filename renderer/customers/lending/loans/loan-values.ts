import type { DayText } from "../../../../common/business-day.ts"
import type { MoneySourceType } from "../../../../common/enumerations.ts"
import { type LoanCreatePayload, MAX_LOAN_PRINCIPAL } from "../../../../common/lending/loans.ts"
import { MAX_NOTE_LENGTH, type Messages, tooLong } from "../use-ruled-form.ts"
import { isRealDate } from "./loan-dates.ts"

export interface LoanFormValues {
  customer_id: number | null
  loan_plan_id: number | null
  principal: number | null
  start_date: DayText
  source_type: MoneySourceType
  /** A bank or a wallet; the cash register is the acting user's own. */
  source_id: number | null
  notes: string
}

export const emptyLoanForm = (today: DayText, customerId: number | null = null): LoanFormValues => ({
  customer_id: customerId,
  loan_plan_id: null,
  principal: null,
  start_date: today,
  source_type: "cash_register",
  source_id: null,
  notes: "",
})

/** Without a `sourceBalance`, as for the cash register, it is the service that says whether the money is there. */
export function validateLoanForm(
  values: LoanFormValues,
  today: DayText,
  sourceBalance = Number.POSITIVE_INFINITY,
): Messages<LoanFormValues> {
  const { principal, start_date: start, source_type: source } = values
  const messages: Messages<LoanFormValues> = { notes: tooLong(values.notes, MAX_NOTE_LENGTH) }
  if (!values.customer_id) messages.customer_id = "Elige a quién le prestas."
  if (!values.loan_plan_id) messages.loan_plan_id = "Elige el plan del préstamo."

  if (principal === null || !Number.isFinite(principal) || principal <= 0) {
    messages.principal = "Indica cuánto vas a prestar."
  } else if (principal > MAX_LOAN_PRINCIPAL) messages.principal = "El monto es demasiado alto."
  else if (principal > sourceBalance) messages.principal = "No alcanza el saldo de la cuenta elegida."

  if (!isRealDate(start)) messages.start_date = "Elige una fecha válida."
  else if (start > today) messages.start_date = "No puede ser posterior a hoy."

  if (source !== "cash_register" && !values.source_id) {
    messages.source_id = source === "bank" ? "Elige el banco." : "Elige la billetera."
  }
  return messages
}

export const buildLoanPayload = ({ source_id, ...values }: LoanFormValues): LoanCreatePayload => ({
  customer_id: values.customer_id ?? 0,
  loan_plan_id: values.loan_plan_id ?? 0,
  principal: values.principal ?? 0,
  start_date: values.start_date,
  source_type: values.source_type,
  ...(values.source_type !== "cash_register" && source_id !== null && { source_id }),
  notes: values.notes.trim() || null,
})
