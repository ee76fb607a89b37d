/*
 * Lends money to a customer through a dialog that holds the fields and a live summary of the loan.
 * The component for the page reads the lists ahead and passes on a store, which carries the fixed
 * borrower, if there is one, and runs the save. The watched form values pick the plan, the
 * borrower and the account out of those lists, and these feed both the fields and the summary. On
 * submit the plan is read once more and compared with the one on screen, and the loan is posted
 * only if the two match.
 */
import { useMemo } from "react"
import { useWatch } from "react-hook-form"
import { businessToday } from "../../../../common/business-day.ts"
import { useCashSources } from "../../../finance/sources/cash-sources.ts"
import { useCustomers } from "../../../shell/customers/customer-queries.ts"
import { DialogForm, FormDialog } from "../../../shell/forms/form-dialog.tsx"
import { DateField, NumberField, TextAreaField, useSchemaForm } from "../../../shell/forms/form-fields.tsx"
import type { FormStore } from "../../../shell/forms/form-store.ts"
import { isSame } from "../../../shell/forms/record-form.tsx"
import { MAX_NOTE_LENGTH } from "../bounded-text.ts"
import { useLoanPlans } from "../plans/plan-service.ts"
import { BorrowerField, PlanField, SourceField } from "./loan-choices.tsx"
import { createLoan, useLoans } from "./loan-service.ts"
import { LoanSummary } from "./loan-summary.tsx"
import { accountOf, buildLoanPayload, emptyLoanForm, type LoanFormValues, loanSchema } from "./loan-values.ts"
import { debtLabel } from "./portfolio-figures.ts"

export interface Borrower {
  id: number
  name: string
}

/** Opened with `openFor`, the borrower is fixed. */
type LoanFormStore = FormStore<unknown, Borrower>

const useLoanLists = () => ({
  customers: useCustomers(false).data,
  // The page has read them. Reading them here too would take back its notice that they could not be read.
  loans: useLoans(false).data,
  plans: useLoanPlans(false),
  accounts: useCashSources().flatItems,
})

export function LoanForm({ store }: { store: LoanFormStore }) {
  // Read with the page, so that the dialog opens on lists that are there.
  useLoanLists()
  return (
    <FormDialog
      store={store}
      className="w-[54rem]"
      title={store.subject ? `Prestar a ${store.subject.name}` : "Nuevo préstamo"}
      description="El dinero sale de la cuenta que elijas y el préstamo queda en la cartera."
    >
      <LoanFields store={store} />
    </FormDialog>
  )
}

function LoanFields({ store }: { store: LoanFormStore }) {
  const { customers, loans, plans, accounts } = useLoanLists()
  const today = businessToday()
  // The balances and the last allowed day are built into the rules, so the schema is made anew
  // when either changes and kept between other renders, such as those that typing causes.
  const schema = useMemo(() => loanSchema(accounts, today), [accounts, today])
  const form = useSchemaForm(schema, emptyLoanForm(today, store.subject?.id), "onSubmit")
  const values = useWatch({ control: form.control }) as LoanFormValues
  // Undefined until a plan is chosen, and also if the chosen one is no longer in the list. The
  // summary then shows its prompt instead of figures.
  const plan = plans.data?.find(({ id }) => id === values.loan_plan_id)
  const borrower = store.subject ?? customers?.find(({ id }) => id === values.customer_id)
  const lend = async (loan: LoanFormValues) => {
    // Lender and borrower have agreed on the terms that the form shows.
    const { data, error } = await plans.refetch()
    // A failed refetch resolves with its error instead of rejecting, and `data` may still hold the
    // plans of an earlier read. Without this line the comparison below could pass on old terms.
    if (error) throw error
    const now = data?.find(({ id }) => id === loan.loan_plan_id)
    // `plan` belongs to the render that the submit came from, so the fresh read does not change it
    // under this comparison. A plan that is no longer listed is refused like one that differs.
    if (!now || !isSame(now, plan)) {
      throw new Error("Otra persona cambió el plan mientras llenabas el préstamo: revísalo antes de prestar.")
    }
    await createLoan(buildLoanPayload(loan))
  }
  const save = (loan: LoanFormValues) => store.save(() => lend(loan), "No se pudo registrar el préstamo.")

  return (
    <DialogForm store={store} form={form} onSubmit={save} submitLabel="Registrar préstamo">
      <div className="lending-form">
        <div className="grid gap-3">
          {!store.subject && <BorrowerField />}
          <PlanField plan={plan} onLeave={store.close} />
          <div className="grid grid-cols-2 items-start gap-3">
            <NumberField
              name="principal"
              label="Monto a prestar"
              prefix="$ "
              decimalScale={2}
              placeholder="$ 0"
            />
            <DateField name="start_date" label="Fecha de inicio" max={today} />
          </div>
          <SourceField account={accountOf(values, accounts)} />
          <TextAreaField
            name="notes"
            rows={2}
            maxLength={MAX_NOTE_LENGTH}
            label="Nota (opcional)"
            placeholder="Ej. Paga los viernes"
          />
        </div>
        <LoanSummary
          borrowerName={borrower?.name}
          debt={debtLabel(loans ?? [], borrower?.id)}
          plan={plan}
          principal={values.principal ?? 0}
          startDate={values.start_date}
        />
      </div>
    </DialogForm>
  )
}
