/*
 * Holds the rules of the loan form and turns its values into what the service takes. A form starts
 * from the empty values, is checked by a schema made for the accounts and the day at hand, and
 * only then becomes a payload. Ids and the amount may be null while the form is open, so the
 * schema, not the type, is what refuses a missing one.
 */
import { z } from "zod"
import type { DayText } from "../../../../common/business-day.ts"
import { MONEY_SOURCE_TYPES } from "../../../../common/enumerations.ts"
import { type LoanCreatePayload, MAX_LOAN_PRINCIPAL } from "../../../../common/lending/loans.ts"
import { type CashSourceItem, findItem } from "../../../finance/sources/cash-sources.ts"
import { boundedText, MAX_NOTE_LENGTH } from "../bounded-text.ts"
import { isRealDate } from "./loan-dates.ts"

/**
 * `Boolean` refuses 0 as well as null. The inferred type still allows null, since the form needs
 * it for a choice not yet made.
 */
const requiredId = (message: string) => z.number().nullable().refine(Boolean, message)

/** Money of the cash register is not looked for in `accounts`: it is the service that says whether it is there. */
export const loanSchema = (accounts: CashSourceItem[], today: DayText) =>
  z
    .object({
      customer_id: requiredId("Elige a quién le prestas."),
      loan_plan_id: requiredId("Elige el plan del préstamo."),
      principal: z.number().nullable(),
      start_date: z
        .string()
        .refine(isRealDate, "Elige una fecha válida.")
        .refine((day) => day <= today, "No puede ser posterior a hoy."),
      source_type: z.enum(MONEY_SOURCE_TYPES),
      /** A bank or a wallet; the cash register is the acting user's own. */
      source_id: z.number().nullable(),
      notes: boundedText(MAX_NOTE_LENGTH),
    })
    .superRefine((loan, context) => {
      const refuse = (field: string, message: string) =>
        context.addIssue({ code: "custom", path: [field], message })
      const { principal, source_type, source_id } = loan
      // Without a known account the balance is infinite, so only the fixed limits apply to the
      // amount. With a balance of 500.1, an amount of 500.1 passes and 500.11 is refused.
      const balance = accountOf(loan, accounts)?.balance ?? Number.POSITIVE_INFINITY
      if (principal === null || principal <= 0) refuse("principal", "Indica cuánto vas a prestar.")
      else if (principal > MAX_LOAN_PRINCIPAL) refuse("principal", "El monto es demasiado alto.")
      else if (principal > balance) refuse("principal", "No alcanza el saldo de la cuenta elegida.")
      if (source_type !== "cash_register" && !source_id)
        refuse("source_id", source_type === "bank" ? "Elige el banco." : "Elige la billetera.")
    })

export type LoanFormValues = z.infer<ReturnType<typeof loanSchema>>

/** The bank or the wallet that the money comes from. */
export const accountOf = (
  { source_type, source_id }: Pick<LoanFormValues, "source_type" | "source_id">,
  accounts: CashSourceItem[],
) => (source_id === null ? undefined : findItem(accounts, { type: source_type, id: source_id }))

export const emptyLoanForm = (today: DayText, customerId: number | null = null): LoanFormValues => ({
  customer_id: customerId,
  loan_plan_id: null,
  principal: null,
  start_date: today,
  source_type: "cash_register",
  source_id: null,
  notes: "",
})

/**
 * A `source_id` left over from a bank or wallet is dropped when the source is the cash register.
 * The zeros only satisfy the type: the schema has refused null by then. An empty note is sent as
 * null.
 */
export const buildLoanPayload = ({ source_id, ...values }: LoanFormValues): LoanCreatePayload => ({
  customer_id: values.customer_id ?? 0,
  loan_plan_id: values.loan_plan_id ?? 0,
  principal: values.principal ?? 0,
  start_date: values.start_date,
  source_type: values.source_type,
  ...(values.source_type !== "cash_register" && source_id !== null && { source_id }),
  notes: values.notes || null,
})
