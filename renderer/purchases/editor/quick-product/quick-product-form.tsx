import { useController } from "react-hook-form"
import { z } from "zod"
import type { NormalizedProduct } from "../../../../common/catalogue/products.ts"
import { PACKAGING_HINT, PackagingPicker } from "../../../catalogue/forms/packaging-picker.tsx"
import { usePackagings } from "../../../catalogue/groupings/packaging-service.ts"
import { createQuickProduct } from "../../../catalogue/product-service.ts"
import { invalidateInventoryQueries } from "../../../shell/catalogue/inventory-queries.ts"
import { DialogForm, FormDialog } from "../../../shell/forms/form-dialog.tsx"
import { AmountField, TextField, useSchemaForm } from "../../../shell/forms/form-fields.tsx"
import { createFormStore } from "../../../shell/forms/form-store.ts"
import { Field } from "../../../shell/kit/fields/field.tsx"

export const useQuickProductFormStore = createFormStore<NormalizedProduct>()

const quickProductSchema = z.object({
  name: z.string().trim().min(1, "El nombre es requerido."),
  packaging_id: z.number().nullable(),
  cost: z.number().min(0, "El costo no es válido."),
})

/** For goods that arrive before anybody has entered them in the catalogue. */
export const QuickProductForm = () => (
  <FormDialog
    store={useQuickProductFormStore()}
    title="Nuevo producto rápido"
    description="Saldrá en la caja cuando, en Productos, le pongas su precio y enciendas «Disponible para venta»."
    className="w-[440px]"
  >
    <QuickProductFields />
  </FormDialog>
)

function QuickProductFields() {
  const store = useQuickProductFormStore()
  const form = useSchemaForm(quickProductSchema, { name: "", packaging_id: null, cost: 0 })
  const create = (product: z.infer<typeof quickProductSchema>) =>
    store.save(async () => {
      const created = await createQuickProduct(product)
      invalidateInventoryQueries()
      store.onCreated?.(created)
    }, "No se pudo crear el producto")
  return (
    <DialogForm store={store} form={form} onSubmit={create} submitLabel="Crear producto">
      <TextField
        name="name"
        label="Nombre del producto"
        required
        autoFocus
        placeholder="Ej: Canela en astilla x 10k"
      />
      <PackagingField />
      <AmountField name="cost" label="Costo unitario" prefix="$ " decimalScale={3} />
    </DialogForm>
  )
}

function PackagingField() {
  const { field } = useController({ name: "packaging_id" })
  return (
    <Field label="Empaque / Presentación" hint={PACKAGING_HINT}>
      <PackagingPicker
        choices={usePackagings().data}
        value={field.value}
        onChange={({ id }) => field.onChange(id)}
        onClear={() => field.onChange(null)}
        placeholder="Sin empaque"
      />
    </Field>
  )
}
