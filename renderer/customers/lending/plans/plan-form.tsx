/*
 * Creates or edits a loan plan in a dialog, with a simulation next to the fields. The record
 * dialog drives the steps: it is given the functions that read a plan, turn it into form values,
 * check them and save the payload built from them. The id in the store tells an edit from a new
 * plan and goes along with the save. The plan type and the rate period decide which term fields
 * show and how their hints are worded, so both are read from the form as it changes.
 */
import { Check } from "lucide-react"
import { useController } from "react-hook-form"
import {
  PLAN_TYPES,
  RATE_PERIODS,
  requiresCollectionDays,
  requiresInstallments,
} from "../../../../common/lending/loan-plans.ts"
import { NumberField, TextAreaField, TextField } from "../../../shell/forms/form-fields.tsx"
import type { FormStore } from "../../../shell/forms/form-store.ts"
import { RecordDialog } from "../../../shell/forms/record-dialog.tsx"
import { Field } from "../../../shell/kit/fields/field.tsx"
import { SegmentedControl } from "../../../shell/kit/fields/segmented-control.tsx"
import { MAX_NOTE_LENGTH } from "../bounded-text.ts"
import { getLoanPlan, saveLoanPlan } from "./plan-service.ts"
import { PlanSimulation } from "./plan-simulation.tsx"
import {
  buildPlanPayload,
  type LoanPlanFormValues,
  MAX_NAME_LENGTH,
  planSchema,
  planToForm,
} from "./plan-values.ts"
import { PLAN_TYPE_META, RATE_PERIOD_META } from "./plan-words.ts"

const PERIOD_OPTIONS = RATE_PERIODS.map((value) => ({ value, label: RATE_PERIOD_META[value].label }))

/** A month without its Sundays. */
const USUAL_COLLECTION_DAYS = 26

/**
 * One shared phrase for five fields, because they only make sense as a set: a rate means nothing
 * without its period, nor a number of installments without the type of plan.
 */
const TERMS = "las condiciones del plan"
const together = {
  ...{ plan_type: TERMS, interest_rate: TERMS, rate_period: TERMS },
  ...{ installments_count: TERMS, collection_days: TERMS },
}

/**
 * `store.editId` is empty for a new plan, which switches the title and the button, and is passed
 * to the save as it is.
 */
export const LoanPlanForm = ({ store }: { store: FormStore }) => (
  <RecordDialog
    store={store}
    className="w-[62rem]"
    title={store.editId ? "Editar plan de préstamo" : "Nuevo plan de préstamo"}
    description="Las condiciones que eliges al prestar. Cambiarlas no afecta préstamos ya hechos."
    read={getLoanPlan}
    unread={{ title: "Editar plan de préstamo", text: "No se pudo cargar el plan." }}
    schema={planSchema}
    mode="onSubmit"
    toValues={planToForm}
    together={together}
    save={(values) => saveLoanPlan(store.editId, buildPlanPayload(values))}
    failed="No se pudo guardar el plan."
    submitLabel={store.editId ? "Guardar cambios" : "Crear plan"}
  >
    <div className="lending-form">
      <div className="grid gap-3">
        <TextField
          name="name"
          label="Nombre"
          autoFocus
          maxLength={MAX_NAME_LENGTH}
          placeholder="Ej. Mensual 6 %"
        />
        <TermsFields />
        <TextAreaField
          name="description"
          rows={2}
          maxLength={MAX_NOTE_LENGTH}
          label="Descripción (opcional)"
          placeholder="Ej. Para clientes con historial de pago"
        />
      </div>
      <PlanSimulation />
    </div>
  </RecordDialog>
)

/**
 * Must be rendered inside the dialog's form: `useController` gets no control here and takes it
 * from the form context.
 */
function TermsFields() {
  const type = useController<LoanPlanFormValues, "plan_type">({ name: "plan_type" }).field
  const period = useController<LoanPlanFormValues, "rate_period">({ name: "rate_period" }).field
  // The wording follows the chosen period. The hint for installments adds "es" to `adjective`, so
  // that word must form its plural like "mensual". `maxDays` also caps the example for collection
  // days: a maximum of 30 would show 26, a maximum of 7 would show 7.
  const { adjective, noun, maxDays } = RATE_PERIOD_META[period.value]
  return (
    <>
      <fieldset className="choices plan-types">
        <legend>Tipo de préstamo</legend>
        {PLAN_TYPES.map((value) => {
          const { icon: Icon, label, description } = PLAN_TYPE_META[value]
          // The form value alone decides which radio is checked, and the shared `name` makes the
          // radios one group for the keyboard.
          const isChosen = value === type.value
          return (
            <label key={value} className="choice card">
              <input type="radio" name={type.name} checked={isChosen} onChange={() => type.onChange(value)} />
              <Icon aria-hidden />
              <strong>{label}</strong>
              {isChosen && <Check aria-hidden className="ml-auto text-primary" />}
              <small>{description}</small>
            </label>
          )
        })}
      </fieldset>
      <div className="grid grid-cols-2 items-start gap-3">
        <NumberField
          name="interest_rate"
          label="Tasa de interés"
          hint={`Por ${noun}`}
          suffix=" %"
          decimalScale={4}
          placeholder="0 %"
        />
        <Field label="Periodo de la tasa">
          <SegmentedControl
            ariaLabel="Periodo de la tasa"
            options={PERIOD_OPTIONS}
            value={period.value}
            onChange={period.onChange}
          />
        </Field>
        {requiresInstallments(type.value) && (
          <NumberField
            name="installments_count"
            label="Número de cuotas"
            hint={`Cuotas ${adjective}es para saldar el préstamo`}
            decimalScale={0}
            placeholder="12"
          />
        )}
        {requiresCollectionDays(type.value) && (
          <NumberField
            name="collection_days"
            label="Días de cobro"
            hint={`Pagos por ${noun} (máx. ${maxDays})`}
            decimalScale={0}
            placeholder={String(Math.min(USUAL_COLLECTION_DAYS, maxDays))}
          />
        )}
      </div>
    </>
  )
}
