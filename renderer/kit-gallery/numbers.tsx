/*
 * Pairs number inputs with a live readout of the value they report. CONTROLS maps a label to a
 * render function, Numbers walks the map in written order, and NumberSpecimen holds one value per
 * entry, so typing in one field leaves the others alone.
 */
import { type ReactNode, useState } from "react"
import { PaymentAmountInput } from "../finance/payment/payment-fields.tsx"
import { AmountInput } from "../shell/forms/form-fields.tsx"
import { Field } from "../shell/kit/fields/field.tsx"
import { NumericField } from "../shell/kit/fields/numeric-field.tsx"
import { QuantityStepper } from "../shell/kit/fields/quantity-stepper.tsx"
import { TypedNumber } from "../shell/kit/fields/typed-number.tsx"
import { Specimen } from "./specimen.tsx"

type Control = (value: number | undefined, onChange: (value: number | null | undefined) => void) => ReactNode

const CONTROLS: Record<string, Control> = {
  // Unlike its neighbours, this input reports an object, so floatValue is unpacked first.
  Gasto: (value, onChange) => (
    <NumericField decimalScale={2} value={value} onValueChange={({ floatValue }) => onChange(floatValue)} />
  ),
  // The default turns undefined into 0 for the input alone; the readout still says "Vacío" until a
  // number is reported.
  Costo: (value = 0, onChange) => (
    <AmountInput prefix="$ " decimalScale={2} value={value} onType={onChange} />
  ),
  Interés: (value, onChange) => (
    <TypedNumber suffix=" %" decimalScale={4} allowNegative value={value} onType={onChange} />
  ),
  Cuotas: (value, onChange) => <TypedNumber decimalScale={0} value={value} onType={onChange} />,
  Cajas: (value, onChange) => <QuantityStepper large value={value} onChange={onChange} />,
  Kilos: (value, onChange) => <QuantityStepper large isWeighed value={value} onChange={onChange} />,
  Pago: (value = 0, onChange) => <PaymentAmountInput owed={9999.6} value={value} onChange={onChange} />,
}

/** Every kind of number field, with the number that it reports. */
export const Numbers = () => (
  <Specimen title="Números">
    <div className="grid grid-cols-2 items-start gap-3">
      {Object.entries(CONTROLS).map(([label, control]) => (
        <NumberSpecimen key={label} label={label} control={control} />
      ))}
    </div>
  </Specimen>
)

function NumberSpecimen({ label, control }: { label: string; control: Control }) {
  // Undefined is the single empty state: a reported null is folded into it, while 0 is kept and
  // shown as 0.
  const [value, setValue] = useState<number>()
  return (
    <Field label={label} hint={<output>{value ?? "Vacío"}</output>}>
      {control(value, (next) => setValue(next ?? undefined))}
    </Field>
  )
}
