import { Controller, useController, useFormState, useWatch } from "react-hook-form"
import { isCalendarUnit } from "../../../common/treasury/period-math.ts"
import { DateField, TextAreaField, TextField } from "../../shell/forms/form-fields.tsx"
import type { FormStore } from "../../shell/forms/form-store.ts"
import { RecordDialog } from "../../shell/forms/record-dialog.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { NumericField } from "../../shell/kit/fields/numeric-field.tsx"
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from "../../shell/kit/fields/select.tsx"
import { getFixedExpenseById, saveFixedExpense } from "./fixed-expense-service.ts"
import { bodyOf, type FixedExpenseValues, fixedExpenseSchema, valuesOf } from "./fixed-expense-values.ts"
import { PERIOD_UNIT_OPTIONS } from "./period-units.ts"

const OF_NEW =
  "Si ya corre, el día en que empezó el periodo actual; un periodo antes, si lo pagas por adelantado y falta registrarlo."
const OF_STORED = "Los cortes que ya hay se conservan."
const OF_EARLIER = " Con una fecha anterior pueden aparecer más, y no se podrán quitar."

export const FixedExpenseForm = ({ store }: { store: FormStore }) => (
  <RecordDialog
    store={store}
    title={store.editId ? "Editar gasto fijo" : "Nuevo gasto fijo"}
    description="Registra un gasto recurrente del negocio y define cada cuánto se causa."
    read={getFixedExpenseById}
    unread={{
      title: "No se pudo cargar el gasto fijo",
      text: "El gasto fijo puede haber sido archivado o haber un problema de conexión con el servidor. Intenta de nuevo.",
    }}
    schema={fixedExpenseSchema}
    toValues={valuesOf}
    together={{ amount: "el monto", period_quantity: "la periodicidad", period_unit: "la periodicidad" }}
    save={(values, stored) => saveFixedExpense(bodyOf(values, stored), store.editId)}
    failed="No se pudo guardar el gasto fijo"
    submitLabel={store.editId ? "Guardar cambios" : "Crear"}
  >
    <TextField
      name="name"
      label="Nombre"
      required
      autoFocus
      placeholder="Ej. Arriendo local, internet, salario"
    />
    <Controller
      name="amount"
      render={({ field }) => (
        <Field
          label="Monto"
          required
          hint="¿Cambia cada mes? Corrígelo antes del corte: después ya no se puede."
        >
          <NumericField
            placeholder="$ 1 800 000"
            decimalScale={2}
            value={field.value || undefined}
            onValueChange={({ floatValue = 0 }) => field.onChange(floatValue)}
          />
        </Field>
      )}
    />
    <PeriodField />
    <StartField isStored={store.editId !== null} />
    <TextAreaField
      name="description"
      label="Descripción"
      rows={2}
      placeholder="Detalle opcional (proveedor, número de contrato, etc.)"
    />
  </RecordDialog>
)

function StartField({ isStored }: { isStored: boolean }) {
  const { defaultValues } = useFormState<FixedExpenseValues>()
  const day = useWatch<FixedExpenseValues, "start_date">({ name: "start_date" })
  const isEarlier = day !== "" && day < defaultValues!.start_date!
  return (
    <DateField
      name="start_date"
      label="Fecha de inicio"
      hint={`Desde cuándo se empieza a contar la acumulación. ${isStored ? OF_STORED + (isEarlier ? OF_EARLIER : "") : OF_NEW}`}
      required
    />
  )
}

const THIRTY_DAYS = " Un mes son 30 días; para uno de calendario elige «Mensual»."

function PeriodField() {
  const { field: unit } = useController<FixedExpenseValues, "period_unit">({ name: "period_unit" })
  const { field: quantity, fieldState } = useController({ name: "period_quantity" })
  const isCalendar = isCalendarUnit(unit.value)
  return (
    <Field
      label="Periodicidad"
      required
      error={!isCalendar && fieldState.error?.message}
      hint={
        isCalendar
          ? "El monto se causa en cada corte del calendario (Quincenal: día 15 y último día; Mensual: último día del mes)."
          : `Cuánto tiempo dura un periodo del gasto (ej. cada 1 mes, cada 15 días, cada 8 horas).${unit.value === "month" ? THIRTY_DAYS : ""}`
      }
    >
      <div className="flex gap-2">
        {!isCalendar && (
          <NumericField
            id="period_quantity"
            aria-label="Cantidad"
            className="w-24 flex-none"
            prefix=""
            placeholder="1"
            maxLength={6}
            decimalScale={0}
            value={quantity.value}
            onValueChange={({ floatValue = null }) => quantity.onChange(floatValue)}
          />
        )}
        <Select value={unit.value} onValueChange={unit.onChange}>
          <SelectTrigger>
            <SelectValue placeholder="Unidad" />
          </SelectTrigger>
          <SelectContent>
            {PERIOD_UNIT_OPTIONS.map(({ value, label, plural }) => (
              <SelectItem key={value} value={value}>
                {label ?? plural}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
      </div>
    </Field>
  )
}
