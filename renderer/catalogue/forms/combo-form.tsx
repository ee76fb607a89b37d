/*
 * Shows the form in which a combo is put together from other products, for creating and editing.
 * The frame hands over the opened record, useProductForm turns it into form values and saves them,
 * and the recipe lines are resolved against the base products at each render. The cost is worked
 * out from those lines, not typed, and feeds the recipe, the price levels and the payload alike.
 */
import { ShoppingBasket } from "lucide-react"
import { useWatch } from "react-hook-form"
import { computeComboCost } from "../../../common/catalogue/recipes.ts"
import { FormButtons } from "../../shell/forms/form-dialog.tsx"
import { FormSection } from "../../shell/forms/form-section.tsx"
import { useComboFormStore } from "../form-stores.ts"
import { ImageDropzone } from "../images/image-dropzone.tsx"
import { useBaseProducts } from "./base-products.ts"
import { IdentityFields, ImageField, TillSwitch } from "./general-fields.tsx"
import { PriceLevelsSection } from "./price-levels-section.tsx"
import { type OpenProduct, ProductFormBody, ProductFormFrame } from "./product-form-frame.tsx"
import { toComboPayload, toComboValues } from "./product-payloads.ts"
import { comboSchema } from "./product-schemas.ts"
import { RecipeSection, resolveLine } from "./recipe-section.tsx"
import { useProductForm } from "./use-product-form.ts"

export function ComboForm() {
  const store = useComboFormStore()
  const isEdit = store.mode === "edit"
  return (
    <ProductFormFrame
      store={store}
      icon={ShoppingBasket}
      title={isEdit ? "Editar combo" : "Nuevo combo"}
      subtitle={
        isEdit ? "Ajusta la receta, los datos y los precios" : "Arma un producto a partir de otros productos"
      }
    >
      {(record) => <ComboFields record={record} />}
    </ProductFormFrame>
  )
}

function ComboFields({ record }: { record: OpenProduct }) {
  const store = useComboFormStore()
  const { form, image, save } = useProductForm({
    store,
    record,
    schema: comboSchema,
    toValues: toComboValues,
    // `cost` is declared further down, so this function and the next may run only after the render
    // has passed that line, as on saving. Calling them inside useProductForm while it renders
    // would throw a ReferenceError.
    toPayload: (values, stored) => toComboPayload(values, stored, cost),
    costOf: (): number => cost,
    saved: "Combo guardado",
    failed: "Error al guardar el combo",
  })
  // Leaves out combos, archived products, presentations and the combo being edited, so a recipe
  // can't contain itself.
  const catalogue = useBaseProducts(store.editId)
  const lines = useWatch({ control: form.control, name: "components" }).map((line) =>
    resolveLine(line, catalogue.bases),
  )
  // Lines that resolve to null stay in `lines` for the recipe section but add nothing here. A
  // failed read blocks saving only while no bases are at hand; with bases from an earlier read the
  // cost can still be worked out.
  const cost = computeComboCost(lines.filter((line) => line !== null))
  // Without the catalogue every line would cost nothing.
  const lacksCatalogue = catalogue.isLoading || (Boolean(catalogue.error) && catalogue.bases.size === 0)

  return (
    <ProductFormBody
      form={form}
      error={store.error}
      onSubmit={save}
      left={<RecipeSection catalogue={catalogue} lines={lines} cost={cost} />}
      right={
        <>
          <FormSection title="Información general">
            <IdentityFields examples={{ name: "Mix uva pasa y maní con sal", sku: "MIX01" }} />
            {image.isEnabled && (
              <ImageField label="Imagen del combo">
                <ImageDropzone image={image} disabled={store.isSaving} />
              </ImageField>
            )}
            <TillSwitch />
          </FormSection>
          <PriceLevelsSection cost={cost} />
        </>
      }
      footer={
        <FormButtons
          store={store}
          submitLabel={record.stored ? "Guardar cambios" : "Crear combo"}
          canSubmit={!lacksCatalogue}
        />
      }
    />
  )
}
