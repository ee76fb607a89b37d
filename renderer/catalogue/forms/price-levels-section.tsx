import { Trash2 } from "lucide-react"
import { type ReactNode, useEffect, useRef, useState } from "react"
import { useFormContext, useFormState, useWatch } from "react-hook-form"
import { calculatePriceFields, MAX_PRICES } from "../../../common/catalogue/price-levels.ts"
import { formatCurrency, formatNumber } from "../../../common/formats/numbers.ts"
import { AmountInput, ComputedFigure } from "../../shell/forms/form-fields.tsx"
import { FormSection } from "../../shell/forms/form-section.tsx"
import { Badge } from "../../shell/kit/badge.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { SegmentedControl } from "../../shell/kit/fields/segmented-control.tsx"
import { RemoveButton } from "../../shell/kit/icon-button.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { useFormList } from "./form-list.tsx"
import { type PriceInputMode, withCost, withMargin, withPrice } from "./form-prices.ts"
import type { FormPrice, ProductFields } from "./product-schemas.ts"
import { computeTaxBreakdown } from "./tax-rates.ts"

const INPUT_MODES = [
  { value: "price", label: "Precio" },
  { value: "margin", label: "Margen" },
] as const

const percentage = (margin: number) => `${formatNumber(margin, 2)}%`

interface Pricing {
  cost: number
  /** The VAT that the prices include, in percent. */
  taxRate?: number
  /** Without it both the price and the margin can be typed, and the price stays when the cost changes. */
  inputMode?: PriceInputMode
}

/** The sale prices of any product form, kept in step with its cost. `children` stand above the levels. */
export function PriceLevelsSection({
  onInputModeChange,
  children,
  ...pricing
}: Pricing & { onInputModeChange?: (mode: PriceInputMode) => void; children?: ReactNode }) {
  const { cost, inputMode } = pricing
  const { getValues, setValue } = useFormContext<ProductFields>()
  const fresh = { sale_price: cost, margin: 0 }
  const list = useFormList("prices", { max: MAX_PRICES, addLabel: "Agregar", fresh })
  const levels = useWatch<ProductFields, "prices">({ name: "prices" })
  const { errors, defaultValues } = useFormState<ProductFields>({ name: "prices" })

  const change = (index: number, { sale_price, margin }: FormPrice, shouldValidate = true) => {
    setValue(`prices.${index}.margin`, margin)
    setValue(`prices.${index}.sale_price`, sale_price, { shouldValidate })
  }

  const inStep = useRef<{ cost: number; defaultValues: unknown }>(undefined)
  useEffect(() => {
    const before = inStep.current
    inStep.current = { cost, defaultValues }
    if (before?.cost === cost) return
    // When the form is filled the prices stay, though its cost may differ from the stored one.
    const keeps = before?.defaultValues === defaultValues ? (inputMode ?? "price") : "price"
    for (const [index, level] of getValues("prices").entries()) {
      const next = withCost(level, cost, keeps)
      change(index, next, next.sale_price !== level.sale_price)
    }
  })

  return (
    <FormSection
      title="Precios de venta"
      actions={
        <>
          {onInputModeChange && (
            <SegmentedControl
              size="sm"
              ariaLabel="Fijar los precios por"
              options={INPUT_MODES}
              value={inputMode}
              onChange={onInputModeChange}
            />
          )}
          {list.addButton}
        </>
      }
    >
      {list.problem}
      {children}
      {list.entries.map(({ key, index, onRemove }) => (
        <PriceCard
          key={key}
          index={index}
          level={levels[index] ?? fresh}
          error={errors.prices?.[index]?.sale_price?.message}
          stored={defaultValues?.prices?.find((stored) => stored?.id && stored.id === levels[index]?.id)}
          onChange={(level) => change(index, level)}
          onRemove={onRemove}
          {...pricing}
        />
      ))}
      <p className="fine-print">Hasta {MAX_PRICES} precios. El principal será el usado por defecto.</p>
    </FormSection>
  )
}

function PriceCard({
  index,
  level,
  error,
  stored,
  onChange,
  onRemove,
  cost,
  taxRate = 0,
  inputMode,
}: Pricing & {
  index: number
  level: FormPrice
  error: string | undefined
  stored: Partial<FormPrice> | undefined
  onChange: (level: FormPrice) => void
  onRemove?: () => void
}) {
  const title = index === 0 ? "Precio principal" : `Precio ${index + 1}`
  const { profit, margin } = calculatePriceFields(level.sale_price, cost)
  const marginDecimals = inputMode ? 4 : 2
  const isLoss = profit < 0 && level.sale_price > 0
  // "Margen" may still be on from the product before: whoever corrects a cost then means no other price.
  // A price without a cost is all margin, and follows none.
  const hasFollowedCost =
    inputMode === "margin" &&
    level.margin < 100 &&
    stored?.margin === level.margin &&
    stored.sale_price !== level.sale_price
  const { taxableBase, taxAmount } = computeTaxBreakdown(level.sale_price, taxRate)

  // A level that was just added starts at the cost, ready to be typed over.
  const card = useRef<HTMLFieldSetElement>(null)
  const [isAdded] = useState(index > 0 && level.id === undefined)
  useEffect(() => {
    const field = isAdded ? card.current?.querySelector("input") : null
    field?.focus()
    field?.select()
  }, [isAdded])

  return (
    <fieldset ref={card} className="form-card price-card" aria-label={title}>
      <header>
        <h4>{title}</h4>
        {index === 0 && <Badge tone="primary">Principal</Badge>}
        {isLoss && <Badge tone="bad">Por debajo del costo</Badge>}
        {onRemove && <RemoveButton icon={Trash2} label={`Quitar ${title}`} onClick={onRemove} />}
      </header>
      <Field label="Precio" error={error} hint={hasFollowedCost && "Cambió con el costo."}>
        {inputMode === "margin" ? (
          <ComputedFigure>{formatCurrency(level.sale_price)}</ComputedFigure>
        ) : (
          <AmountInput
            name={`prices.${index}.sale_price`}
            prefix="$ "
            decimalScale={3}
            value={level.sale_price}
            onType={(price) => onChange(withPrice(level, price, cost))}
          />
        )}
      </Field>
      <Field label="Ganancia">
        <ComputedFigure isWarning={profit < 0}>{formatCurrency(profit)}</ComputedFigure>
      </Field>
      <Field label="Margen">
        {inputMode === "price" ? (
          <ComputedFigure isWarning={margin < 0}>{percentage(margin)}</ComputedFigure>
        ) : (
          <AmountInput
            name={`prices.${index}.margin`}
            suffix="%"
            className={joinClasses(margin < 0 && "is-bad")}
            decimalScale={marginDecimals}
            isAllowed={({ floatValue = 0 }) => floatValue < 100}
            value={level.margin}
            onType={(typed) => onChange(withMargin(level, typed, cost))}
          />
        )}
      </Field>
      {taxRate > 0 && (
        <p className="fine-print figures">
          <span>
            Base: <b>{formatCurrency(taxableBase)}</b>
          </span>
          <span>
            IVA ({formatNumber(taxRate, 2)}%): <b>{formatCurrency(taxAmount)}</b>
          </span>
        </p>
      )}
    </fieldset>
  )
}
