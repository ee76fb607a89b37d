/*
 * Renders three choices of the loan form: who borrows, under which plan, and where the money comes
 * from. Each list has its own query and goes through one shared select, which is tied to the form
 * by field name. The fields need a surrounding form provider that holds LoanFormValues. The
 * current plan and account come in as props and serve only for the hints.
 */
import { ArrowUpRight } from "lucide-react"
import type { ComponentProps } from "react"
import { useController, useFormContext, useFormState } from "react-hook-form"
import { Link } from "react-router"
import type { MoneySourceType } from "../../../../common/enumerations.ts"
import { formatCurrency } from "../../../../common/formats/numbers.ts"
import type { LoanPlanRecord } from "../../../../common/lending/loan-plans.ts"
import { type CashSourceItem, useCashSources } from "../../../finance/sources/cash-sources.ts"
import { useCustomers } from "../../../shell/customers/customer-queries.ts"
import { IdCombobox } from "../../../shell/forms/id-field.tsx"
import { Loaded } from "../../../shell/forms/loaded.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { Field } from "../../../shell/kit/fields/field.tsx"
import { SegmentedControl } from "../../../shell/kit/fields/segmented-control.tsx"
import { LOAN_PLANS_PATH, useLoanPlans } from "../plans/plan-service.ts"
import { formatRate, PLAN_TYPE_META, planTermsLabel } from "../plans/plan-words.ts"
import type { LoanFormValues } from "./loan-values.ts"

type IdName = "customer_id" | "loan_plan_id" | "source_id"

/**
 * Passing the name limits the subscription to that field, so an error elsewhere in the form
 * doesn't render this one again. The result is undefined while the field has no error.
 */
const useMessage = (name: IdName) => useFormState<LoanFormValues>({ name }).errors[name]?.message

/** A list that has not arrived is not an empty one: the select says that it is loading, or why it failed. */
function IdSelect({
  what,
  query,
  emptyText,
  ...list
}: ComponentProps<typeof IdCombobox> & {
  name: IdName
  what: string
  query: { data: unknown; error: unknown; refetch: () => unknown }
}) {
  return (
    <Loaded query={query} what={what}>
      <IdCombobox emptyText={query.data ? emptyText : "Cargando..."} {...list} />
    </Loaded>
  )
}

/**
 * The description uses || and not ??, so a customer whose document is an empty string is still
 * told apart by phone.
 */
export function BorrowerField() {
  const customers = useCustomers(false)
  return (
    <Field label="Cliente" error={useMessage("customer_id")}>
      <IdSelect
        name="customer_id"
        what="la lista de clientes"
        query={customers}
        entries={customers.data?.map(({ id, name, doc_number, phone }) => ({
          id,
          name,
          description: doc_number || phone,
        }))}
        placeholder="Elige a quién le prestas"
        searchPlaceholder="Buscar cliente..."
        emptyText="Sin clientes"
      />
    </Field>
  )
}

/**
 * The link for making a plan appears only once a list has arrived with no entries. While
 * plans.data is undefined the comparison is false, and IdSelect shows the loading or failure text
 * instead. onLeave is called on the click, before the link navigates, so the caller can still act
 * on the open form.
 */
export function PlanField({ plan, onLeave }: { plan: LoanPlanRecord | undefined; onLeave: () => void }) {
  const plans = useLoanPlans(false)
  return (
    <Field
      label="Plan de préstamo"
      hint={plan && `${PLAN_TYPE_META[plan.plan_type].label} · ${planTermsLabel(plan)}`}
      error={useMessage("loan_plan_id")}
    >
      {plans.data?.length === 0 ? (
        <p className="no-plans">
          Aún no tienes planes.
          <Button variant="link" asChild>
            <Link to={LOAN_PLANS_PATH} onClick={onLeave}>
              Crea uno primero
              <ArrowUpRight aria-hidden />
            </Link>
          </Button>
        </p>
      ) : (
        <IdSelect
          name="loan_plan_id"
          what="la lista de planes"
          query={plans}
          entries={plans.data?.map(({ id, name, interest_rate, rate_period }) => ({
            id,
            name,
            description: formatRate(interest_rate, rate_period),
          }))}
          placeholder="Elige el plan"
          searchPlaceholder="Buscar plan..."
          emptyText="Sin planes"
        />
      )}
    </Field>
  )
}

const SOURCE_OPTIONS = [
  { value: "cash_register", label: "Caja" },
  { value: "bank", label: "Banco" },
  { value: "wallet", label: "Billetera" },
] as const

/**
 * There is no entry for cash_register because the register has no account to choose. SourceField
 * reads this only after ruling that type out; a new kind of source needs its own entry here.
 */
const ACCOUNT_TEXTS = {
  bank: { placeholder: "Elige el banco", emptyText: "Sin bancos" },
  wallet: { placeholder: "Elige la billetera", emptyText: "Sin billeteras" },
}

export function SourceField({ account }: { account: CashSourceItem | undefined }) {
  const { setValue, clearErrors } = useFormContext<LoanFormValues>()
  const { value: type, onChange } = useController<LoanFormValues, "source_type">({
    name: "source_type",
  }).field
  const sources = useCashSources()
  const choose = (chosen: MoneySourceType) => {
    // Choosing the current type again must not wipe the account already picked for it.
    if (chosen === type) return
    // The select lists only accounts of the current type, so a bank's id kept after switching to a
    // wallet would point to something it doesn't offer. The id is emptied before the type changes,
    // and its message goes too, since it was about the former choice.
    setValue("source_id", null)
    clearErrors("source_id")
    onChange(chosen)
  }
  // The register gets a fixed text. For a bank or wallet the balance shows once an account is
  // known; right after a change of type there is no id, so no account should be expected here.
  const hint =
    type === "cash_register"
      ? "Tu caja. Si no alcanza, te avisamos con el saldo disponible."
      : account && `Disponible: ${formatCurrency(account.balance)}`

  return (
    <Field label="Sale de" hint={hint} error={useMessage("source_id")}>
      <SegmentedControl
        ariaLabel="De dónde sale el dinero"
        options={SOURCE_OPTIONS}
        value={type}
        onChange={choose}
      />
      {type !== "cash_register" && (
        <IdSelect
          name="source_id"
          what="la lista de cuentas"
          query={sources}
          entries={sources.flatItems
            .filter((source) => source.type === type)
            .map(({ id, name, balance }) => ({ id, name, description: formatCurrency(balance) }))}
          searchPlaceholder="Buscar..."
          {...ACCOUNT_TEXTS[type]}
        />
      )}
    </Field>
  )
}
