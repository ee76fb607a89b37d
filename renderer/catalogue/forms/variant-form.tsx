import { Boxes, ImageIcon } from "lucide-react"
import { useEffect, useEffectEvent, useMemo, useRef } from "react"
import { type UseFormReturn, useController, useWatch } from "react-hook-form"
import type { NormalizedProduct } from "../../../common/catalogue/products.ts"
import { computeCostOfUnits, isCostOfUnits, isUsablePackagingValue } from "../../../common/catalogue/units.ts"
import { formatNumber } from "../../../common/formats/numbers.ts"
import { resolveImageSrc } from "../../shell/catalogue/image-source.ts"
import { FormButtons } from "../../shell/forms/form-dialog.tsx"
import { SwitchField } from "../../shell/forms/form-fields.tsx"
import { FormSection } from "../../shell/forms/form-section.tsx"
import { LoadFailure } from "../../shell/forms/load-failure.tsx"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { Alert, AlertDescription, AlertTitle } from "../../shell/kit/alert.tsx"
import { Button } from "../../shell/kit/button.tsx"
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
import { getProductById, useProductById, useProducts } from "../product-service.ts"
import { freeName, useBaseProducts } from "./base-products.ts"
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
  const [base, packaging] = await Promise.all([
    getProductById(parent_id),
    pricing_mode === PRICING_MODE.QUANTITY
      ? { value: packaging_value }
      : stored?.packaging?.id === packaging_id
        ? stored.packaging
        : packagingService.read(packaging_id),
  ])
  const { category_id } = stored && isMeasuredAs(values, stored) ? stored : base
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
    toValues: (stored) => toVariantValues(stored, store.subject),
    toPayload: async (values, stored) => toVariantPayload(values, await measureAnew(values, stored)),
    costOf: (): number => cost,
    saved: "Presentación guardada",
    failed: "Error al guardar la presentación",
  })
  const hasWebCatalogue = useWebCatalogue()
  const vat = useTaxRates()

  const [baseId, pricingMode, packagingId, quantity] = form.watch([
    "parent_id",
    "pricing_mode",
    "packaging_id",
    "packaging_value",
  ])
  const catalogue = useBaseProducts(store.editId)
  // The base's own record has today's cost, and is there for an archived base too.
  const storedBase = useProductById(baseId)
  const base = storedBase.data ?? catalogue.bases.get(baseId)

  const ownPackaging = store.mode === "edit" && !product?.packaging?.is_auto ? product?.packaging : null
  const packagings = usePackagingChoices(ownPackaging)
  const packaging = packagings.find(({ id }) => id === packagingId)
  const measure = pricingMode === PRICING_MODE.QUANTITY ? quantity : packaging?.value
  const cost = keepsCost(form.getValues(), product, base)
    ? product.cost
    : base && measure
      ? computeCostOfUnits(base.cost, base.packaging?.value, measure)
      : 0
  const measureName =
    pricingMode === PRICING_MODE.QUANTITY ? quantity > 0 && `x ${formatNumber(quantity, 2)}` : packaging?.name
  useProposedName(form, product ? undefined : base, measureName || "")
  const taxRate = vat.data?.find(({ id }) => id === base?.tax_rate_id)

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
          {store.mode === "convert" && product && (
            <Alert variant="warning">
              <AlertTitle>¿Quieres vender también un paquete de este producto?</AlertTitle>
              <AlertDescription>
                Eso es una presentación nueva. Convertir es para el que ya es un paquete de otro: venderá el
                stock de ese
                {product.stock !== 0 &&
                  `, y el suyo (${formatNumber(product.stock_display, 3)}) quedará en 0`}
                .
              </AlertDescription>
              <Button
                variant="outline"
                size="sm"
                className="mt-2"
                onClick={() => useVariantFormStore.getState().openFor({ parent_id: product.id })}
              >
                <Boxes aria-hidden />
                Nueva presentación
              </Button>
            </Alert>
          )}
          <BaseField bases={catalogue.bases} chosen={base} />
          <MeasureSection packagings={packagings} base={base} measure={measure} cost={cost} />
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

/** A new presentation is called after its base and its measure, until somebody gives it another name. */
function useProposedName(
  { getValues, setValue }: UseFormReturn<VariantValues>,
  base: NormalizedProduct | undefined,
  measure: string,
) {
  const { data: products } = useProducts()
  const proposed = useRef({ baseId: 0, name: "" })
  const propose = useEffectEvent(({ id, name }: NormalizedProduct) => {
    const isTyped = proposed.current.baseId === id && getValues("name") !== proposed.current.name
    if (isTyped) return
    proposed.current = { baseId: id, name: measure ? freeName(`${name} ${measure}`, products) : name }
    setValue("name", proposed.current.name, { shouldValidate: true })
  })
  const baseId = base?.id
  useEffect(() => {
    if (base) propose(base)
  }, [baseId, measure])
}

function BaseField({
  bases,
  chosen,
}: {
  bases: Map<number, NormalizedProduct>
  chosen: NormalizedProduct | undefined
}) {
  const { field, fieldState } = useController<VariantValues, "parent_id">({ name: "parent_id" })
  const unlisted = chosen && !bases.has(chosen.id) ? chosen : undefined
  const options = useMemo(
    () =>
      [...(unlisted ? [unlisted] : []), ...bases.values()].map(({ id, name }) => ({
        value: String(id),
        label: name,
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
          if (base) field.onChange(base.id)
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
  const usesBaseImage = useWatch<VariantValues, "use_parent_image">({ name: "use_parent_image" })
  const baseImage = resolveImageSrc(base?.image_url)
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
