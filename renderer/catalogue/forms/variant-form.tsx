/*
 * Edits a presentation: a product sold as a measure of a base product, from which it takes its
 * category, VAT rate and usually its cost. The frame supplies the opened record, and VariantFields
 * joins the form, the catalogue and the base's own record. The cost is worked out twice: on each
 * render from the watched fields, for display, and again while saving, from a base that is read
 * anew. Both go through keepsCost, so the screen and the payload decide by the same rule when a
 * stored cost stays. Base and measure must be known before a cost other than 0 can be shown.
 */
import { Boxes, ImageIcon } from "lucide-react"
import { useMemo } from "react"
import { useController, useWatch } from "react-hook-form"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import {
  computeCostOfUnits,
  isCostOfUnits,
  isUsablePackagingValue,
  repackageStock,
} from "../../../common/catalogue/units.ts"
import { formatNumber } from "../../../common/formats/numbers.ts"
import { resolveImageSrc } from "../../shell/catalogue/image-source.ts"
import { FormButtons } from "../../shell/forms/form-dialog.tsx"
import { SwitchField } from "../../shell/forms/form-fields.tsx"
import { FormSection } from "../../shell/forms/form-section.tsx"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { Alert } from "../../shell/kit/alert.tsx"
import { Combobox } from "../../shell/kit/fields/combobox.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { ProductImage } from "../../shell/kit/product-image.tsx"
import type { ViewMode } from "../../shell/kit/sections/view-mode-toggle.tsx"
import { useWebCatalogue } from "../../shell/profile/company-features.ts"
import { useVariantFormStore } from "../form-stores.ts"
import { PackagingForm } from "../groupings/packaging-form.tsx"
import { packagingService } from "../groupings/packaging-service.ts"
import { ImageDropzone } from "../images/image-dropzone.tsx"
import type { ProductImageState } from "../images/use-product-image.ts"
import { getProductById, useProductById } from "../product-service.ts"
import { useBaseProducts } from "./base-products.ts"
import { IdentityFields, ImageField, TillSwitch, WebCatalogueSwitches } from "./general-fields.tsx"
import { MeasureSection } from "./measure-section.tsx"
import { usePackagingChoices } from "./packaging-picker.tsx"
import { PriceLevelsSection } from "./price-levels-section.tsx"
import { type OpenProduct, ProductFormBody, ProductFormFrame } from "./product-form-frame.tsx"
import { isMeasuredAs, toVariantPayload, toVariantValues } from "./product-payloads.ts"
import { PRICING_MODE, type VariantValues, variantSchema } from "./product-schemas.ts"
import { useTaxRates } from "./tax-rates.ts"
import { useProductForm } from "./use-product-form.ts"
import { presentationHandOver } from "./window-hand-over.ts"

const TITLES = {
  create: "Nueva presentación",
  edit: "Editar presentación",
  convert: "Convertir a presentación",
}

/** The form of a presentation. As a dialog it shares the packaging dialog of the base product form. */
export function ProductVariantForm({ displayMode = "modal" }: { displayMode?: ViewMode }) {
  // VariantFields calls the same store hook instead of receiving the store as a prop.
  const store = useVariantFormStore()
  const { mode } = store

  return (
    <>
      <ProductFormFrame
        store={store}
        displayMode={displayMode}
        handOver={presentationHandOver}
        icon={Boxes}
        title={TITLES[mode]}
        subtitle={
          mode === "edit"
            ? "Actualiza la medida, los datos y los precios"
            : "Define una variante de venta del producto base"
        }
      >
        {(record) => <VariantFields record={record} displayMode={displayMode} />}
      </ProductFormFrame>
      {displayMode === "window" && <PackagingForm />}
    </>
  )
}

/** With the same base and measure, a stored presentation keeps a cost that agrees with them or that the base lacks. */
const keepsCost = (
  values: VariantValues,
  stored: NormalizedProduct | undefined,
  base: NormalizedProduct | undefined,
): stored is NormalizedProduct =>
  stored !== undefined &&
  isMeasuredAs(values, stored) &&
  (!base?.cost ||
    !isUsablePackagingValue(stored.packaging?.value) ||
    isCostOfUnits(stored.cost, base.cost, base.packaging?.value, stored.packaging.value))

/** The cost and the category that follow from the base and the measure, read again. */
async function measureAnew(values: VariantValues, stored: NormalizedProduct | undefined) {
  const { parent_id, pricing_mode, packaging_id, packaging_value } = values
  // The base and the packaging are read side by side. Only a packaging that differs from the
  // stored one needs a request: with 4 stored, choosing 4 reuses the stored record and choosing 9
  // reads it. A typed quantity stands in as an object with the same value field, so the code below
  // treats the three cases alike.
  const [base, packaging] = await Promise.all([
    getProductById(parent_id),
    pricing_mode === PRICING_MODE.QUANTITY
      ? { value: packaging_value }
      : stored?.packaging?.id === packaging_id
        ? stored.packaging
        : packagingService.read(packaging_id),
  ])
  const { category_id } = base
  // The category follows the base even when the cost stays. The result then has no cost at all, in
  // place of repeating the stored one.
  if (keepsCost(values, stored, base)) return { category_id }
  const cost = computeCostOfUnits(base.cost, base.packaging?.value, packaging.value)
  return { cost, category_id }
}

function VariantFields({ record, displayMode }: { record: OpenProduct; displayMode: ViewMode }) {
  const store = useVariantFormStore()
  const {
    form,
    image,
    save,
    stored: product,
  } = useProductForm({
    ...{ store, record, displayMode },
    schema: variantSchema,
    toValues: toVariantValues,
    // Runs during the save with the stored record that the save supplies, which may be newer than
    // the one the form was opened with. The figures on screen aren't used here.
    toPayload: async (values, stored) => toVariantPayload(values, await measureAnew(values, stored)),
    saved: "Presentación guardada",
    failed: "Error al guardar la presentación",
  })
  const hasWebCatalogue = useWebCatalogue()
  const vat = useTaxRates()

  // These watched fields are what render the form again. The getValues call further down
  // subscribes to nothing, so a measure missing from this list would leave an outdated cost on
  // screen.
  const [baseId, pricingMode, packagingId, quantity] = form.watch([
    "parent_id",
    "pricing_mode",
    "packaging_id",
    "packaging_value",
  ])
  const catalogue = useBaseProducts(store.editId)
  // The base's own record has today's cost, and is there for an archived base too.
  const storedBase = useProductById(baseId)
  // The catalogue's entry fills in while the base's own record loads or if it can't be read.
  const base = storedBase.data ?? catalogue.bases.get(baseId)

  // When editing, the presentation's own packaging is offered among the choices, unless it is
  // marked is_auto. A product being converted offers none of its own.
  const ownPackaging = store.mode === "edit" && !product?.packaging?.is_auto ? product?.packaging : null
  const packagings = usePackagingChoices(ownPackaging)
  // Undefined while no packaging is chosen or the chosen one isn't among the choices. That and a
  // quantity of 0 both count as no measure below.
  const measure =
    pricingMode === PRICING_MODE.QUANTITY ? quantity : packagings.find(({ id }) => id === packagingId)?.value
  // Three cases in order: a stored cost that still holds, one computed from base and measure, and
  // 0 while either is missing. keepsCost is a type guard, which is why product needs no check of
  // its own in the first.
  const cost = keepsCost(form.getValues(), product, base)
    ? product.cost
    : base && measure
      ? computeCostOfUnits(base.cost, base.packaging?.value, measure)
      : 0
  // Taken from the base, never from the presentation. Without rates or a match it stays undefined,
  // and the prices below are shown with a rate of 0.
  const taxRate = vat.data?.find(({ id }) => id === base?.tax_rate_id)

  // A failed read of the base is reported only if the catalogue can't replace it. Choosing a base
  // fills in the name only when there is no stored product, so editing and converting keep theirs.
  // The advice to add stock to the base needs a positive stock, a base and a measure; a negative
  // stock gets just the first part of the warning. Submitting is allowed with no base chosen, so
  // that the schema can ask for one, but not while a chosen base is still unknown.
  return (
    <ProductFormBody
      form={form}
      error={store.error ?? (!base && storedBase.isError ? "No se pudo cargar el producto base." : null)}
      onSubmit={save}
      left={
        <>
          {catalogue.error && (
            <LoadFailure what="el catálogo" error={catalogue.error} onRetry={catalogue.refetch} />
          )}
          <BaseField
            bases={catalogue.bases}
            chosen={base}
            onChosen={({ name }) => !product && form.setValue("name", name, { shouldValidate: true })}
          />
          <MeasureSection packagings={packagings} base={base} measure={measure} cost={cost} />
          {store.mode === "convert" && product && product.stock !== 0 && (
            <Alert variant="warning">
              Una presentación vende el stock de su base: el que hoy tiene este producto (
              {formatNumber(product.stock_display, 3)}) quedará en 0.
              {product.stock > 0 &&
                base &&
                !!measure &&
                ` Si aún lo tienes, suma después ${formatNumber(repackageStock(product.stock_display, measure, base.packaging?.value), 3)} al stock de la base.`}
            </Alert>
          )}
        </>
      }
      right={
        <>
          <FormSection title="Información general">
            <IdentityFields examples={{ name: "Arroz x500g", sku: "ARR500" }} />
            {image.isEnabled && <VariantImage image={image} base={base} disabled={store.isSaving} />}
            <TillSwitch />
            {hasWebCatalogue && <WebCatalogueSwitches />}
          </FormSection>
          <PriceLevelsSection cost={cost} taxRate={Number(taxRate?.rate ?? 0)}>
            <Loaded query={vat} text="No se pudieron cargar las tarifas de IVA." waiting={null}>
              {() => (
                <Alert>
                  IVA: <b>{taxRate?.name ?? "Exento"}</b> — heredado del producto base
                  {base && ` "${base.name}"`}.
                </Alert>
              )}
            </Loaded>
          </PriceLevelsSection>
        </>
      }
      footer={
        <FormButtons
          store={store}
          submitLabel={store.mode === "edit" ? "Guardar cambios" : "Crear presentación"}
          canSubmit={!baseId || Boolean(base)}
        />
      }
    />
  )
}

function BaseField({
  bases,
  chosen,
  onChosen,
}: {
  bases: Map<number, NormalizedProduct>
  chosen: NormalizedProduct | undefined
  onChosen: (base: NormalizedProduct) => void
}) {
  const { field, fieldState } = useController<VariantValues, "parent_id">({ name: "parent_id" })
  // The current base may be absent from the list, as an archived one is. It is added in front so
  // that the field can show its name instead of looking empty.
  const unlisted = chosen && !bases.has(chosen.id) ? chosen : undefined
  // A base whose packaging_id is null is listed but can't be picked, and the hint tells what to do
  // about it.
  const options = useMemo(
    () =>
      [...(unlisted ? [unlisted] : []), ...bases.values()].map(({ id, name, packaging_id }) => ({
        value: String(id),
        label: name,
        ...(packaging_id === null && { disabled: true, hint: "— sin empaque: ponle uno de valor 1" }),
      })),
    [bases, unlisted],
  )
  return (
    <Field label="Producto base" required error={fieldState.error?.message}>
      <Combobox
        autoFocus
        options={options}
        value={String(field.value)}
        onChange={(id) => {
          const base = bases.get(Number(id))
          // Picking the current base again changes nothing, so a name the user has edited isn't
          // overwritten. An unlisted base isn't in the map either and also ends here.
          if (!base || base.id === field.value) return
          field.onChange(base.id)
          onChosen(base)
        }}
        placeholder="Seleccionar producto..."
        searchPlaceholder="Buscar producto..."
        emptyText="Sin productos"
      />
    </Field>
  )
}

function VariantImage({
  image,
  base,
  disabled,
}: {
  image: ProductImageState
  base: NormalizedProduct | undefined
  disabled: boolean
}) {
  // Watched here, so that flipping the switch swaps the preview and the dropzone.
  const usesBaseImage = useWatch<VariantValues, "use_parent_image">({ name: "use_parent_image" })
  const baseImage = resolveImageSrc(base?.image_url)
  // Turning the switch on removes the presentation's own image, and turning it off resets the
  // image state. The dropzone is shown only while it is off, so a new picture can't be chosen
  // while the base's is in use.
  return (
    <ImageField label="Imagen de la presentación">
      <SwitchField
        name="use_parent_image"
        title="Usar la imagen del producto base"
        hint="No sube una copia: muestra la del base en el POS y donde se use."
        disabled={disabled}
        onSwitched={(isOn) => (isOn ? image.removeImage() : image.reset())}
      />
      {usesBaseImage ? (
        <div className="image-zone">
          <span className="picture">
            <ProductImage
              url={baseImage}
              alt={base?.name ?? "Producto base"}
              fallback={<ImageIcon aria-hidden />}
            />
          </span>
          <small>
            {baseImage
              ? "Se mostrará la imagen del producto base. No ocupa almacenamiento adicional."
              : "El producto base no tiene imagen; se mostrará el ícono por defecto."}
          </small>
        </div>
      ) : (
        <ImageDropzone image={image} disabled={disabled} />
      )}
    </ImageField>
  )
}
