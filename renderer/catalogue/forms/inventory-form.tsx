/*
 * Shows the form of a base product, for creating and editing, in a dialog or in its own window.
 * The frame hands over the opened record, useProductForm turns it into form values and back into a
 * payload, and the smaller fields below read and write that form through its context. Stock is
 * held in minimum units and turned into packages just for display and typing. The packaging and
 * category dialogs stand beside the frame, so their forms are not nested in this one.
 */
import { Boxes, Package } from "lucide-react"
import { useState } from "react"
import { useController, useFormContext, useWatch } from "react-hook-form"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { toMinimalStock, toPackageStock } from "../../../common/catalogue/units.ts"
import { formatNumber } from "../../../common/formats/numbers.ts"
import { FormButtons } from "../../shell/forms/form-dialog.tsx"
import { AmountField, AmountInput, SwitchField } from "../../shell/forms/form-fields.tsx"
import { FormSection } from "../../shell/forms/form-section.tsx"
import { IdField } from "../../shell/forms/id-field.tsx"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import type { ViewMode } from "../../shell/kit/sections/view-mode-toggle.tsx"
import { useShowAllBaseProductsInPurchases, useWebCatalogue } from "../../shell/profile/company-features.ts"
import { useCategoryFormStore, useInventoryFormStore, useVariantFormStore } from "../form-stores.ts"
import { CategoryForm } from "../groupings/category-form.tsx"
import { useCategories } from "../groupings/category-service.ts"
import { PackagingForm } from "../groupings/packaging-form.tsx"
import { ImageDropzone } from "../images/image-dropzone.tsx"
import type { PriceInputMode } from "./form-prices.ts"
import { IdentityFields, ImageField, WebCatalogueSwitches } from "./general-fields.tsx"
import { PACKAGING_HINT, PackagingPicker, usePackagingChoices } from "./packaging-picker.tsx"
import { PriceLevelsSection } from "./price-levels-section.tsx"
import { type OpenProduct, ProductFormBody, ProductFormFrame } from "./product-form-frame.tsx"
import { toBasePayload, toBaseValues } from "./product-payloads.ts"
import { type BaseValues, productSchema } from "./product-schemas.ts"
import { useTaxRates } from "./tax-rates.ts"
import { useProductForm, useStockNow } from "./use-product-form.ts"
import { baseProductHandOver } from "./window-hand-over.ts"

/** Whoever went from the bottle to the six-pack here sold six at the price of one, and half a pound became half a gram. */
const REPACKING_HINT = "Revisa costo, precios, presentaciones y combos: quedan como estaban."

/** Making it available to buy takes it off the till. */
const STILL_SOLD_HINT = "La venta está apagada: si también lo vendes, enciéndela."

/**
 * Travels unchanged from InventoryForm through BaseProductFields and PricesWithTax to the price
 * levels; the components between keep no copy.
 */
interface InputModeChoice {
  inputMode: PriceInputMode
  onInputModeChange: (mode: PriceInputMode) => void
}

/** The form of a base product, with the dialogs that make a packaging or a category on the spot. */
export function InventoryForm({ displayMode = "modal" }: { displayMode?: ViewMode }) {
  const store = useInventoryFormStore()
  // Who prices by margin does so for the next product too.
  const [inputMode, setInputMode] = useState<PriceInputMode>("price")
  const isEdit = store.mode === "edit"

  return (
    <>
      <ProductFormFrame
        store={store}
        displayMode={displayMode}
        handOver={baseProductHandOver}
        icon={Package}
        title={isEdit ? "Editar producto" : "Nuevo producto"}
        subtitle={
          isEdit ? "Actualiza los datos, inventario y precios" : "Registra un producto base de tu inventario"
        }
      >
        {(record) => (
          <BaseProductFields
            record={record}
            displayMode={displayMode}
            inputMode={inputMode}
            onInputModeChange={setInputMode}
          />
        )}
      </ProductFormFrame>
      <PackagingForm />
      <CategoryForm />
    </>
  )
}

function BaseProductFields({
  record,
  displayMode,
  ...inputModeChoice
}: InputModeChoice & { record: OpenProduct; displayMode: ViewMode }) {
  const store = useInventoryFormStore()
  // Undefined for a new product. The packaging hint, the stock conversion, the convert button and
  // the submit label all depend on this.
  const product = record.stored
  // `keepCount` is handed on to useStockNow together with the form, so the count shown and the
  // form's own stock value are kept by the same pair.
  const { form, image, save, keepCount } = useProductForm({
    ...{ store, record, displayMode },
    schema: productSchema,
    toValues: toBaseValues,
    toPayload: toBasePayload,
    saved: "Producto guardado",
    failed: "Error al guardar el producto",
  })
  // Zero stands in for a new product and for a count that isn't there yet. It is shown only while
  // the form's own stock value is unset.
  const storedUnits = useStockNow(product, { form, keepCount })?.stock ?? 0
  // Where the company offers every base product for purchase, the switch for it is left out, but
  // the form value `is_purchasable` remains.
  const buysEverything = useShowAllBaseProductsInPurchases().enabled
  const hasWebCatalogue = useWebCatalogue()

  const packagings = usePackagingChoices(product?.packaging)
  // Watched and not just read, because the stock conversion and both hints have to follow these
  // fields as they change.
  const [packagingId, isBought, isSold] = form.watch(["packaging_id", "is_purchasable", "show_in_pos"])
  // Undefined when no packaging is chosen or the id is not among the choices; the stock field then
  // counts one unit to the package.
  const packagingValue = packagings.find(({ id }) => id === packagingId)?.value
  // A stored product gets the warning only while the chosen packaging differs from the stored one,
  // so choosing the old one again removes it. The result can be false, which the hint below turns
  // into an empty text.
  const packagingHint = product ? packagingId !== product.packaging_id && REPACKING_HINT : PACKAGING_HINT

  // `packagingValue` is still that of the previous packaging here, since it belongs to the render
  // in which the choice was made. The conversion below relies on that.
  const choosePackaging = ({ id, value }: { id: number; value: number }) => {
    form.setValue("packaging_id", id)
    // Stored goods stay what they are and are counted anew; of a new product the typed packages stay.
    if (product) return
    // Goes back to packages by the old size and forward by the new one. With 2 packages of 6 the
    // form holds 12 units; after choosing a package of 12 it holds 24, and the field still shows
    // 2.
    form.setValue(
      "stock",
      toMinimalStock(toPackageStock(form.getValues("stock") ?? 0, packagingValue), value),
    )
  }

  // Leaves this form without saving it and opens the same product in the variant form. The button
  // is disabled while saving, because a form store refuses to close then, and it is offered only
  // in the dialog and for a stored product without a parent.
  const convert = (id: number) => {
    store.close()
    useVariantFormStore.getState().open("convert", id)
  }

  return (
    <ProductFormBody
      form={form}
      error={store.error}
      onSubmit={save}
      left={
        <>
          <FormSection title="Información general">
            <IdentityFields
              autoFocus
              nameLabel="Nombre del producto"
              examples={{ name: "Coca-Cola 350ml", sku: "COC350" }}
              descriptionHint="Descripción del producto (opcional)"
            />
            {image.isEnabled && (
              <ImageField label="Imagen del producto">
                <ImageDropzone image={image} disabled={store.isSaving} />
              </ImageField>
            )}
            <div className="field-pair">
              <Field
                label="Empaque / Presentación"
                hint={`Requerido para crear presentaciones de este producto. ${packagingHint || ""}`}
              >
                <PackagingPicker
                  choices={packagings}
                  value={packagingId}
                  onChange={choosePackaging}
                  placeholder="Sin empaque"
                />
              </Field>
              <CategoryField own={product?.category} />
            </div>
          </FormSection>
          <FormSection title="Disponibilidad">
            {!buysEverything && (
              <SwitchField
                name="is_purchasable"
                title="Disponible para compra"
                hint={`Aparece en el módulo de compras a proveedores. ${isBought && !isSold ? STILL_SOLD_HINT : ""}`}
                onSwitched={(isOn) => isOn && form.setValue("show_in_pos", false)}
              />
            )}
            <SwitchField
              name="show_in_pos"
              title="Disponible para venta"
              hint="Aparece disponible en el punto de venta"
            />
          </FormSection>
          {hasWebCatalogue && (
            <FormSection title="Catálogo web">
              <WebCatalogueSwitches />
            </FormSection>
          )}
        </>
      }
      right={
        <>
          <FormSection title="Inventario y costos">
            <div className="field-pair">
              <StockField storedUnits={storedUnits} packagingValue={packagingValue} />
              <AmountField name="cost" label="Costo unitario" prefix="$ " decimalScale={3} />
            </div>
          </FormSection>
          <PricesWithTax {...inputModeChoice} />
        </>
      }
      footer={
        <>
          {displayMode === "modal" && product?.parent_id === null && (
            <Button
              variant="ghost"
              className="mr-auto"
              disabled={store.isSaving}
              onClick={() => convert(product.id)}
            >
              <Boxes aria-hidden />
              Convertir a presentación
            </Button>
          )}
          <FormButtons store={store} submitLabel={product ? "Guardar cambios" : "Crear producto"} />
        </>
      }
    />
  )
}

/** Shows and takes packages; the form holds minimum units. */
function StockField({ storedUnits, packagingValue = 1 }: { storedUnits: number; packagingValue?: number }) {
  // Bound by hand and not through a plain amount field, because the number shown differs from the
  // number stored.
  const { field, fieldState } = useController<BaseValues, "stock">({ name: "stock" })
  // An unset value means that nobody has typed a count, so the stored one is shown without being
  // written to the form. A typed zero is kept, since `??` passes over only null and undefined. For
  // example, 30 units in packages of 12 appear as 2.5, and typing 3 stores 36.
  const units = field.value ?? storedUnits
  return (
    <Field
      label="Stock disponible"
      required
      error={fieldState.error?.message}
      hint={packagingValue > 1 && `≈ ${formatNumber(units)} en unidad mínima`}
    >
      <AmountInput
        name="stock"
        decimalScale={3}
        value={toPackageStock(units, packagingValue)}
        onType={(packages) => field.onChange(toMinimalStock(packages, packagingValue))}
      />
    </Field>
  )
}

/**
 * `own` is the category the stored product already has. It is put in front of the list when the
 * list lacks it, so that the current choice still has an entry to show.
 */
function CategoryField({ own }: { own: NormalizedProduct["category"] | undefined }) {
  // Needed for a category made on the spot: the callback given to its dialog writes the new id
  // into this product's form.
  const { setValue } = useFormContext<BaseValues>()
  const { data: listed, isRead, error, refetch } = useCategories()
  // A failure replaces the field only if the list was never read; after a failed refresh the
  // entries at hand stay usable.
  if (error && !isRead)
    return <LoadFailure text="No se pudieron cargar las categorías." error={error} onRetry={refetch} />
  return (
    <IdField
      name="category_id"
      label="Categoría"
      hint="Clasifica el producto para reportes y filtros."
      // A product keeps its category after that was archived.
      entries={own && !listed.some(({ id }) => id === own.id) ? [own, ...listed] : listed}
      placeholder="Sin categoría"
      searchPlaceholder="Buscar categoría..."
      emptyText="Sin categorías"
      createLabel="Crear nueva categoría"
      onCreate={() => useCategoryFormStore.getState().openCreate(({ id }) => setValue("category_id", id))}
    />
  )
}

/**
 * Subscribes to cost and VAT rate here, so the price levels follow both without the parent having
 * to watch them.
 */
function PricesWithTax(inputModeChoice: InputModeChoice) {
  const [cost, taxRateId] = useWatch<BaseValues, ["cost", "tax_rate_id"]>({ name: ["cost", "tax_rate_id"] })
  const vat = useTaxRates()
  // With no rate chosen, or one that isn't in the list, the exempt rate applies. It is passed on
  // as `shownId` and not written to the form, so `tax_rate_id` stays as it was until somebody
  // picks a rate.
  const selected =
    vat.data?.find(({ id }) => id === taxRateId) ?? vat.data?.find(({ code }) => code === "EXEMPT")
  // Until the rates are read the tax counts as 0, and the price levels can be used meanwhile: only
  // the VAT field inside waits for the query. Number() is there because the section calculates
  // with the rate.
  return (
    <PriceLevelsSection cost={cost} taxRate={Number(selected?.rate ?? 0)} {...inputModeChoice}>
      <Loaded query={vat} text="No se pudieron cargar las tarifas de IVA." waiting={null}>
        {(rates) => (
          <IdField
            name="tax_rate_id"
            label="IVA"
            hint="El precio se ingresa con IVA incluido; abajo se discrimina el IVA de cada precio."
            entries={rates}
            shownId={selected?.id}
            placeholder="Exento"
            searchPlaceholder="Buscar IVA..."
            emptyText="Sin tarifas"
          />
        )}
      </Loaded>
    </PriceLevelsSection>
  )
}
