import { Target } from "lucide-react"
import { useController, useWatch } from "react-hook-form"
import { z } from "zod"
import type { CompanyRecord } from "../../../common/access/business.ts"
import { addMoney } from "../../../common/amounts.ts"
import { formatNumber, formatPesos } from "../../../common/formats/numbers.ts"
import { dailyTargetOf } from "../../../common/reports/break-even-progress.ts"
import { monthlyProjection } from "../../finance/fixed-expenses/accrual.ts"
import { useFixedExpenses } from "../../finance/fixed-expenses/fixed-expense-service.ts"
import { AmountField, ComputedFigure } from "../../shell/forms/form-fields.tsx"
import { RecordRead } from "../../shell/forms/record-form.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Field, useFieldControl } from "../../shell/kit/fields/field.tsx"
import { getCompany } from "../../shell/profile/company-features.ts"
import { SettingsCard } from "../settings-card.tsx"
import { SettingsForm } from "../settings-form.tsx"
import { updateCompany } from "./company-service.ts"

const adminInfoSchema = z.object({
  break_even_amount: z.int("Debe ser un número entero").min(0, "El monto no puede ser negativo"),
  break_even_period_days: z.int().min(1).max(30),
})

const toValues = ({ break_even_amount, break_even_period_days }: CompanyRecord) => ({
  break_even_amount,
  break_even_period_days,
})

const EXAMPLE_DAYS = 26

export const AdminInfoForm = () => (
  <SettingsCard
    icon={Target}
    title="Punto de Equilibrio"
    description="Define la meta financiera de tu negocio"
  >
    <RecordRead read={getCompany} what="la información del negocio">
      {(record) => (
        <SettingsForm
          record={record}
          schema={adminInfoSchema}
          toValues={toValues}
          save={(values, { id }) => updateCompany(id, values)}
          submitLabel="Guardar Cambios"
          className="two-columns"
        >
          <AmountField
            name="break_even_amount"
            label="Punto de equilibrio mensual"
            hint="Monto que debes generar en ganancia cada mes para cubrir gastos fijos."
            prefix="$ "
            placeholder="$ 0"
            decimalScale={0}
          />
          <DaysField />
          <FixedExpensesProposal />
          <DailyQuota />
        </SettingsForm>
      )}
    </RecordRead>
  </SettingsCard>
)

/** Who has typed rent and wages need not add them up. */
function FixedExpensesProposal() {
  const { field } = useController({ name: "break_even_amount" })
  const monthly = Math.ceil(addMoney(...(useFixedExpenses().data ?? []).map(monthlyProjection)))
  if (monthly === 0 || monthly === field.value) return null
  return (
    <p className="wide">
      Tus gastos fijos suman {formatPesos(monthly)} al mes.{" "}
      <Button variant="link" onClick={() => field.onChange(monthly)}>
        Usar este monto
      </Button>
    </p>
  )
}

function DaysField() {
  const { field } = useController({ name: "break_even_period_days" })
  const amount = useWatch({ name: "break_even_amount" })
  return (
    <Field
      label="Días del periodo"
      required
      hint={`Días en los que se distribuye la meta para sacar la cuota diaria (ej: ${EXAMPLE_DAYS} días = $${formatNumber(dailyTargetOf(amount, EXAMPLE_DAYS))}/día).`}
    >
      <DaysSlider value={field.value} onChange={field.onChange} />
    </Field>
  )
}

function DaysSlider({ value, onChange }: { value: number; onChange: (days: number) => void }) {
  return (
    <div className="days-slider">
      <input
        type="range"
        min={1}
        max={30}
        value={value}
        onChange={(event) => onChange(event.target.valueAsNumber)}
        {...useFieldControl({})}
      />
      <b aria-hidden>{value}</b>
    </div>
  )
}

function DailyQuota() {
  const [amount, days] = useWatch({ name: ["break_even_amount", "break_even_period_days"] })
  return (
    <Field label="Cuota diaria" className="wide">
      <ComputedFigure>{formatPesos(dailyTargetOf(amount, days))}</ComputedFigure>
    </Field>
  )
}
