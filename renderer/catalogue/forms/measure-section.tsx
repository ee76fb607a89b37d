import type { ComponentProps } from "react"
import { useController } from "react-hook-form"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { computePresentationRemainder, computePresentationStock } from "../../../common/catalogue/units.ts"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { AmountField } from "../../shell/forms/form-fields.tsx"
import { FormSection } from "../../shell/forms/form-section.tsx"
import { RadioCards } from "../../shell/kit/fields/choices.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { StatStrip } from "../../shell/kit/figures/summary.tsx"
import { PackagingPicker } from "./packaging-picker.tsx"
import { PRICING_MODE, type VariantValues } from "./product-schemas.ts"

const MEASURE_KINDS = [
  { value: PRICING_MODE.PACKAGING, label: "Empaque fijo", hint: "Factor fijo por unidad" },
  { value: PRICING_MODE.QUANTITY, label: "Peso variable", hint: "Peso o monto por unidad" },
]

/** How much of its base one unit of a presentation takes, and what follows from that. */
export function MeasureSection({
  packagings,
  base,
  measure,
  cost,
}: {
  packagings: ComponentProps<typeof PackagingPicker>["choices"]
  base: NormalizedProduct | undefined
  /** In minimum units of the base. */
  measure: number | undefined
  cost: number
}) {
  const kind = useController<VariantValues, "pricing_mode">({ name: "pricing_mode" }).field
  const packaging = useController<VariantValues, "packaging_id">({ name: "packaging_id" })
  const remainder = base && base.stock > 0 ? computePresentationRemainder(base.stock, measure) : 0

  return (
    <FormSection title="Medida de la presentación">
      <div className="field-pair" role="radiogroup" aria-label="Tipo de medida">
        <RadioCards {...kind} options={MEASURE_KINDS} />
      </div>
      {kind.value === PRICING_MODE.PACKAGING ? (
        <Field label="Empaque" required error={packaging.fieldState.error?.message}>
          <PackagingPicker
            choices={packagings}
            value={packaging.field.value}
            onChange={({ id }) => packaging.field.onChange(id)}
            placeholder="Seleccionar empaque..."
          />
        </Field>
      ) : (
        <AmountField name="packaging_value" label="Cantidad por unidad (unidad base)" decimalScale={2} />
      )}
      {base && (
        <StatStrip
          ariaLabel="Lo que resulta de la medida"
          className="outcome"
          items={[
            { label: "Costo calculado", value: formatCurrency(cost), valueClassName: "money" },
            {
              label: "Stock informativo",
              value: `${formatNumber(computePresentationStock(base.stock, measure))} u`,
              hint: remainder > 0 && `y ${formatNumber(remainder, 4)} que siguen sueltas`,
            },
          ]}
        />
      )}
    </FormSection>
  )
}
