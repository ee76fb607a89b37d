import { Check, Plus } from "lucide-react"
import { type FormEvent, useRef, useState } from "react"
import { isUsablePackagingValue } from "../../../../common/catalogue/units.ts"
import { formatCurrency, formatNumber } from "../../../../common/formats/numbers.ts"
import { computeTotals, describePackaging } from "../../../../common/purchasing/lines.ts"
import { usePackagingFormStore } from "../../../catalogue/form-stores.ts"
import { usePackagings } from "../../../catalogue/groupings/packaging-service.ts"
import { ProductPicture, pictureFrame } from "../../../shell/catalogue/product-picture.tsx"
import { AmountInput } from "../../../shell/forms/form-fields.tsx"
import { Alert } from "../../../shell/kit/alert.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { Combobox } from "../../../shell/kit/fields/combobox.tsx"
import { Field } from "../../../shell/kit/fields/field.tsx"
import { QuantityStepper } from "../../../shell/kit/fields/quantity-stepper.tsx"
import { StatStrip } from "../../../shell/kit/figures/summary.tsx"
import { focusField, keepFocus } from "../../../shell/kit/keyboard/focus.ts"
import { DialogDescription, DialogFooter, DialogTitle } from "../../../shell/kit/layers/dialog.tsx"
import { focusOnOpen, TillDialog } from "../../../shell/kit/layers/till-dialog.tsx"
import { createEmptyCartLine, usePurchaseStore } from "../purchase-store.ts"
import { describeStock, useCatalogueProduct } from "../search/purchase-products.ts"
import { useLastPurchaseCosts } from "./last-purchase-costs.ts"
import {
  buildSelectablePackagings,
  type ChosenPackaging,
  type LastPurchaseCost,
  NO_PACKAGING,
  packagingOptions,
  type SelectablePackaging,
  suggestPriceOnPackagingChange,
  suggestPurchaseCost,
} from "./packaging-options.ts"

const DEFAULT_IVA_OPTIONS = [0, 5, 19]
const MAX_IVA = 100

const NO_COST =
  "El precio debe ser mayor a cero. Lo que vino gratis: súmalo a la cantidad y reparte lo pagado entre todas"

const BY_UNIT: ChosenPackaging = { packaging_id: null, packaging_name: null, packaging_value: null }

/** How one product is bought: its packaging, how many of them, at what cost and with which IVA. */
export function ProductConfigurator() {
  const subjectId = usePurchaseStore(
    ({ productToConfig, lineToEdit }) => lineToEdit?.id ?? productToConfig?.id,
  )
  // Read as the window opens, so that they are there when the first product is picked.
  usePackagings()
  useLastPurchaseCosts()
  // Another product or line starts from its own values.
  return subjectId === undefined ? null : <ConfiguratorDialog key={subjectId} />
}

/** What is configured: a product that becomes a line, or a line that is changed. */
function useSubject() {
  const line = usePurchaseStore((store) => store.lineToEdit)
  const added = usePurchaseStore((store) => store.productToConfig)
  const ofLine = useCatalogueProduct(line?.product_id)
  const lastPurchase = useLastPurchaseCosts()?.get(added?.id ?? 0)
  const registered: ChosenPackaging = added?.packaging_id
    ? {
        packaging_id: added.packaging_id,
        packaging_name: added.packaging?.name ?? null,
        packaging_value: added.packaging?.value ?? null,
      }
    : BY_UNIT
  // A line's product may have left the catalogue, or not have been read.
  const product = line ? ofLine : added
  const cost = product?.cost
  return {
    line,
    added,
    name: (line ?? added)!.name,
    image_url: product?.image_url,
    cost,
    registeredCost: { packaging_price: cost ?? 0, packaging_value: product?.packaging?.value ?? null },
    registered,
    suggestedCost: suggestPurchaseCost({
      lastPurchase,
      packagingValue: registered.packaging_value,
      productCost: cost ?? 0,
    }),
  }
}

function useProductConfigurator() {
  const subject = useSubject()
  const { line, added, registered } = subject
  const [values, setValues] = useState(() => ({
    packaging_qty: line?.packaging_qty ?? (1 as number | undefined),
    iva_rate: line?.iva_rate ?? 0,
  }))
  /** None until somebody types it or chooses a packaging: the suggestion, which may still be on its way, counts. */
  const [givenCost, setGivenCost] = useState<LastPurchaseCost | undefined>(line ?? undefined)
  const [packaging, setPackaging] = useState<ChosenPackaging>(() => {
    const { packaging_id, packaging_name, packaging_value } = line ?? registered
    return { packaging_id, packaging_name, packaging_value }
  })
  const [error, setError] = useState<string>()
  const cost = givenCost ?? {
    packaging_price: subject.suggestedCost,
    packaging_value: registered.packaging_value,
  }
  const inPackaging = ({ packaging_price, packaging_value }: LastPurchaseCost) =>
    suggestPriceOnPackagingChange({
      currentPrice: packaging_price,
      prevPackagingValue: packaging_value,
      nextPackagingValue: packaging.packaging_value,
    })
  const entered = {
    ...values,
    packaging_qty: values.packaging_qty ?? 1,
    // Always from the cost as it was given: each packaging on the way to the next would round it once more.
    packaging_price: inPackaging(cost),
  }

  const updatePackaging = (next: SelectablePackaging | null) => {
    setPackaging(
      next ? { packaging_id: next.id, packaging_name: next.name, packaging_value: next.value } : BY_UNIT,
    )
    setGivenCost(cost)
  }

  const handleSubmit = () => {
    const { addLine, updateLine, closeConfigurator } = usePurchaseStore.getState()
    if (!(entered.packaging_qty > 0)) return setError("La cantidad debe ser mayor a cero")
    if (!(entered.packaging_price > 0)) return setError(NO_COST)
    if (line) updateLine(line.id, { ...entered, ...packaging })
    else if (added) {
      addLine(createEmptyCartLine({ product_id: added.id, name: added.name, ...entered, ...packaging }))
    }
    closeConfigurator()
  }

  return {
    ...subject,
    values,
    entered,
    updateValue: (changes: Partial<typeof values>) => setValues({ ...values, ...changes }),
    updateCost: (packaging_price: number) =>
      setGivenCost({ packaging_price, packaging_value: packaging.packaging_value }),
    costToday: inPackaging(subject.registeredCost),
    packaging,
    packagings: buildSelectablePackagings({ catalog: usePackagings().data, registered, selected: packaging }),
    updatePackaging,
    totals: computeTotals(entered, packaging.packaging_value),
    error,
    handleSubmit,
  }
}

function ConfiguratorDialog() {
  const form = useProductConfigurator()
  const {
    line,
    values,
    entered,
    updateValue,
    updateCost,
    packaging,
    packagings,
    updatePackaging,
    totals,
    costToday,
    error,
  } = form
  const quantity = useRef<HTMLInputElement>(null)
  const { closeConfigurator } = usePurchaseStore.getState()

  /** How many of them comes next, and Enter adds the line from there. */
  const choosePackaging = (chosen: SelectablePackaging | null) => {
    updatePackaging(chosen)
    focusField(quantity.current)
  }

  const submit = (event: FormEvent) => {
    event.preventDefault()
    form.handleSubmit()
  }

  return (
    <TillDialog
      className="purchase-line w-[560px]"
      onClose={closeConfigurator}
      onOpenAutoFocus={focusOnOpen(quantity)}
    >
      <ConfiguratorHero {...form} />
      <form noValidate onSubmit={submit}>
        {error && <Alert variant="destructive">{error}</Alert>}
        <Field
          label="Empaque de compra"
          hint="Elígelo antes de escribir el costo: al cambiarlo, el costo se convierte."
        >
          <Combobox
            options={packagingOptions(packagings)}
            value={String(packaging.packaging_id ?? NO_PACKAGING)}
            onChange={(id) => choosePackaging(packagings.find((each) => String(each.id) === id) ?? null)}
            placeholder="Selecciona un empaque"
            searchPlaceholder="Buscar empaque..."
            emptyText="Sin empaques"
            createLabel="Crear nuevo empaque"
            onCreate={() => usePackagingFormStore.getState().openCreate(choosePackaging)}
          />
        </Field>
        <div className="grid grid-cols-2 items-start gap-3">
          <Field label="Cantidad">
            <QuantityStepper
              large
              ref={quantity}
              value={values.packaging_qty}
              onChange={(packaging_qty) => updateValue({ packaging_qty })}
            />
          </Field>
          <Field
            label="Costo"
            hint={
              // Ten boxes that are entered as ten bottles come to the total of the invoice all the same.
              costToday > 0 && entered.packaging_price >= 1.5 * costToday ? (
                <span className="is-due">
                  De 1 {describePackaging(packaging) ?? (packaging.packaging_name || "Unidad")} (hoy{" "}
                  {formatCurrency(costToday)}).
                </span>
              ) : (
                "Sin IVA y con los descuentos restados"
              )
            }
          >
            <AmountInput
              className="cost"
              prefix="$ "
              separator=" "
              decimalScale={2}
              value={entered.packaging_price}
              onType={updateCost}
            />
          </Field>
        </div>
        {isUsablePackagingValue(packaging.packaging_value) && (
          <p className="equals">
            Equivale a {formatNumber(totals.unit_qty, 4)}{" "}
            {totals.unit_qty === 1 ? "unidad base" : "unidades base"} · Precio unitario:{" "}
            {formatCurrency(totals.unit_price)}
          </p>
        )}
        <div className="field">
          <span className="label">IVA</span>
          <div className="flex gap-2">
            <fieldset
              className="seg flex-1 *:flex-1 *:justify-center"
              aria-label="IVA"
              onMouseDown={keepFocus}
            >
              {DEFAULT_IVA_OPTIONS.map((rate) => (
                <button
                  key={rate}
                  type="button"
                  tabIndex={-1}
                  aria-pressed={rate === values.iva_rate}
                  onClick={() => updateValue({ iva_rate: rate })}
                >
                  {rate}%
                </button>
              ))}
            </fieldset>
            <AmountInput
              aria-label="IVA personalizado"
              className="w-28!"
              suffix="%"
              placeholder="0%"
              decimalScale={2}
              isAllowed={({ floatValue = 0 }) => floatValue <= MAX_IVA}
              value={values.iva_rate}
              onType={(iva_rate) => updateValue({ iva_rate })}
            />
          </div>
        </div>
        {values.iva_rate > 0 && (
          <p className="quiet text-xs">
            El IVA suma a la deuda, no al costo. Si no lo descuentas, escribe el costo con IVA y deja 0 %.
          </p>
        )}
        <StatStrip
          ariaLabel="Total de la línea"
          items={[
            { label: "Subtotal", value: formatCurrency(totals.subtotal) },
            { label: "IVA", value: formatCurrency(totals.iva_amount) },
            { label: "Total", value: formatCurrency(totals.total) },
          ]}
        />
        <DialogFooter>
          <Button variant="outline" size="lg" tabIndex={-1} onClick={closeConfigurator}>
            Cancelar
            <kbd className="kbd">Esc</kbd>
          </Button>
          <Button type="submit" size="lg">
            {line ? <Check aria-hidden /> : <Plus aria-hidden />}
            {line ? "Guardar cambios" : "Agregar a la compra"}
            <kbd className="kbd solid">Enter</kbd>
          </Button>
        </DialogFooter>
      </form>
    </TillDialog>
  )
}

function ConfiguratorHero({
  line,
  added,
  name,
  image_url,
  cost,
  registered: { packaging_name, packaging_value },
}: ReturnType<typeof useSubject>) {
  const product = { name, image_url }
  return (
    <header>
      <span {...pictureFrame(product)}>
        <ProductPicture product={product} width={44} />
      </span>
      <div className="min-w-0">
        <p>{line ? "Editar producto" : "Configurar producto"}</p>
        <DialogTitle>{name}</DialogTitle>
        <DialogDescription className="sr">
          Ajusta cantidad, costo, empaque e IVA del producto antes de agregarlo a la compra.
        </DialogDescription>
        <ul>
          <InfoChip label="Costo reg." value={cost === undefined ? "—" : formatCurrency(cost)} />
          <InfoChip label="Stock" value={added ? describeStock(added) : "—"} />
          <InfoChip
            label="Empaque reg."
            value={
              isUsablePackagingValue(packaging_value)
                ? `${packaging_name ?? "—"} (${formatNumber(packaging_value, 4)})`
                : "Unidad"
            }
          />
        </ul>
      </div>
    </header>
  )
}

const InfoChip = ({ label, value }: { label: string; value: string }) => (
  <li className="pill">
    {label} <b>{value}</b>
  </li>
)
