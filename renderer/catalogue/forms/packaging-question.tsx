import { useState } from "react"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { computeCostOfUnits, safePackagingValue, toPackageStock } from "../../../common/catalogue/units.ts"
import { formatCurrency, formatNumber, formatPesos } from "../../../common/formats/numbers.ts"
import { formatPackagingLabel } from "../../shell/catalogue/packaging-label.ts"
import { DialogForm, FormDialog } from "../../shell/forms/form-dialog.tsx"
import { AmountInput } from "../../shell/forms/form-fields.tsx"
import type { FormStore } from "../../shell/forms/form-store.ts"
import { RadioCards } from "../../shell/kit/fields/choices.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { withPrice } from "./form-prices.ts"
import type { BaseValues, FormPrice } from "./product-schemas.ts"

type Packaging = { name: string; value: number } | null | undefined

export interface RepackedProduct {
  product: NormalizedProduct
  /** What the form holds. */
  values: BaseValues
  packaging: Packaging
}

type Way = "also" | "only" | "mistake"

const nameOf = (packaging: Packaging) => packaging && formatPackagingLabel(packaging)

/** "77 sueltas", "12,833 de Paquete x 6" */
function countIn(units: number, packaging: Packaging) {
  const name = safePackagingValue(packaging?.value) !== 1 && nameOf(packaging)
  const count = formatNumber(toPackageStock(units, packaging?.value), 3)
  return name ? `${count} de ${name}` : `${count} sueltas`
}

/** Whether stock or a price would go over to a packaging of another size. */
export const isInDoubt = ({ product, values, packaging }: RepackedProduct) =>
  safePackagingValue(packaging?.value) !== safePackagingValue(product.packaging?.value) &&
  (product.stock !== 0 || values.prices.some((level) => isStoredPrice(product, level)))

const isStoredPrice = ({ prices }: NormalizedProduct, { id, sale_price }: FormPrice) =>
  sale_price > 0 && prices.some((stored) => stored.id === id && stored.sale_price === sale_price)

/** What was typed for the new packaging. */
export const newPriceOf = ({ product, values }: RepackedProduct) =>
  values.prices.find((level) => !isStoredPrice(product, level))?.sale_price

/** What is still that of the stored packaging, for the new one. What was typed stays. */
function repack({ product, values, packaging }: RepackedProduct): Pick<BaseValues, "cost" | "prices"> {
  const convert = (amount: number) =>
    computeCostOfUnits(amount, product.packaging?.value, safePackagingValue(packaging?.value))
  const cost = values.cost === product.cost ? convert(product.cost) : values.cost
  const prices = values.prices.map((level) => {
    const price = isStoredPrice(product, level) ? convert(level.sale_price) : level.sale_price
    return withPrice(level, price, cost)
  })
  return { cost, prices }
}

/**
 * Whoever wants to sell a six-pack too gives the bottle itself that packaging: its stock would be counted in packs, at
 * the cost and the price of one bottle.
 */
export const PackagingQuestion = ({
  store,
  ...answers
}: {
  store: FormStore<unknown, RepackedProduct>
  onAlso: (repacked: RepackedProduct) => void
  onSave: (values: BaseValues) => void
}) => (
  <FormDialog
    store={store}
    className="w-[30rem]"
    title="¿Cómo lo vendes?"
    description={store.subject && describeNow(store.subject)}
  >
    {store.subject && <Answers store={store} repacked={store.subject} {...answers} />}
  </FormDialog>
)

const describeNow = ({ product: { name, stock, packaging, prices } }: RepackedProduct) =>
  `${name}. Ahora: ${countIn(stock, packaging)} a ${formatCurrency(prices[0]?.sale_price ?? 0)}.`

function Answers({
  store,
  repacked,
  onAlso,
  onSave,
}: {
  store: FormStore<unknown, RepackedProduct>
  repacked: RepackedProduct
  onAlso: (repacked: RepackedProduct) => void
  onSave: (values: BaseValues) => void
}) {
  const { product, values, packaging } = repacked
  const name = nameOf(packaging)
  const [way, setWay] = useState<Way>(name ? "also" : "only")
  const [{ cost, prices }, setFigures] = useState(() => repack(repacked))

  const worth = (units: number, cost: number, value?: number) =>
    formatPesos(toPackageStock(units, value) * cost)
  const before = worth(product.stock, product.cost, product.packaging?.value)
  const outcome = (cost: number, [main]: BaseValues["prices"]) => {
    const units = values.stock ?? product.stock
    const after = worth(units, cost, packaging?.value)
    const change = after === before ? "" : ` Tu inventario pasa de ${before} a ${after}.`
    return `Quedan ${countIn(units, packaging)}, a ${formatCurrency(main!.sale_price)}.${change}`
  }
  const [anew, asItWas] = [outcome(cost, prices), outcome(values.cost, values.prices)]
  const also = { value: "also", label: `También por ${name}`, hint: "Este producto sigue igual." } as const
  const only = { value: "only", label: name ? `Solo por ${name}` : "Solo suelto", hint: anew } as const
  const mistake = { value: "mistake", label: "El empaque estaba mal", hint: asItWas } as const
  const options = [...(name ? [also] : []), only, ...(asItWas === anew ? [] : [mistake])]

  const answer = () => {
    store.close()
    if (way === "also") onAlso(repacked)
    else onSave(way === "only" ? { ...values, cost, prices } : values)
  }

  return (
    <DialogForm
      store={store}
      onSubmit={answer}
      submitLabel={way === "also" ? "Nueva presentación" : "Guardar"}
    >
      <div className="grid gap-2" role="radiogroup" aria-label="Cómo lo vendes">
        <RadioCards name="way" options={options} value={way} onChange={setWay} />
      </div>
      {way === "only" &&
        prices.map((level, index) => (
          <Field
            key={level.id ?? index}
            label={index === 0 ? `Precio ${name ? `por ${name}` : "suelto"}` : `Precio ${index + 1}`}
          >
            <AmountInput
              prefix="$ "
              decimalScale={3}
              value={level.sale_price}
              onType={(price) =>
                setFigures({ cost, prices: prices.with(index, withPrice(level, price, cost)) })
              }
            />
          </Field>
        ))}
    </DialogForm>
  )
}
