/*
 * Creates a catalogue product from a few fields without leaving the purchase. The form store
 * carries the dialog's state and what is already known of the product, and the fields start from
 * that. Valid values go to createQuickProduct, and the product it answers with is put into the
 * purchase store to be configured. The price and packaging fields find the form through its
 * context, so they have to be rendered inside DialogForm.
 */
import { useController, useWatch } from "react-hook-form"
import { z } from "zod"
import { BarCodeField } from "../../../catalogue/forms/general-fields.tsx"
import { PACKAGING_HINT, PackagingPicker } from "../../../catalogue/forms/packaging-picker.tsx"
import { barCodeText } from "../../../catalogue/forms/product-schemas.ts"
import { usePackagings } from "../../../catalogue/groupings/packaging-service.ts"
import { createQuickProduct } from "../../../catalogue/product-service.ts"
import { invalidateInventoryQueries } from "../../../shell/catalogue/inventory-queries.ts"
import { DialogForm, FormDialog } from "../../../shell/forms/form-dialog.tsx"
import { AmountField, NumberField, TextField, useSchemaForm } from "../../../shell/forms/form-fields.tsx"
import { createFormStore } from "../../../shell/forms/form-store.ts"
import { Field } from "../../../shell/kit/fields/field.tsx"
import { toast } from "../../../shell/kit/layers/alerts.tsx"
import { usePurchaseStore } from "../purchase-store.ts"

/** What is known of the goods before the form opens: the code that was scanned, or the name that was typed. */
export interface ProductInHand {
  name?: string
  bar_code?: string
}

/**
 * The opener and the dialog meet in this store: the window calls openCreate on it, and the fields
 * read what is in hand from its subject.
 */
export const useQuickProductFormStore = createFormStore<unknown, ProductInHand>()

/**
 * The name is trimmed before its length is checked, so blanks alone are refused. Packaging and
 * price may be null, whereas the cost must be a number of at least 0, which is also where it
 * starts.
 */
const quickProductSchema = z.object({
  name: z.string().trim().min(1, "El nombre es requerido."),
  bar_code: barCodeText,
  packaging_id: z.number().nullable(),
  cost: z.number().min(0, "El costo no es válido."),
  sale_price: z.number().min(0, "El precio no puede ser negativo").nullable(),
})

/** For goods that arrive before anybody has entered them in the catalogue. The new product is configured next. */
export const QuickProductForm = () => (
  <FormDialog store={useQuickProductFormStore()} title="Nuevo producto rápido" className="w-[440px]">
    <QuickProductFields />
  </FormDialog>
)

function QuickProductFields() {
  const store = useQuickProductFormStore()
  // The later spread wins: a subject of { name: "Canela" } fills in the name and leaves the cost
  // at 0 and the packaging and price at null.
  const form = useSchemaForm(quickProductSchema, {
    ...{ name: "", bar_code: "", packaging_id: null, cost: 0, sale_price: null },
    ...store.subject,
  })
  // If the creation fails, the steps after it are skipped: no query is invalidated and nothing is
  // put up for configuring. The text at the end is the fallback message for that case.
  const create = (product: z.infer<typeof quickProductSchema>) =>
    store.save(async () => {
      const created = await createQuickProduct(product)
      invalidateInventoryQueries()
      // Takes the product from the answer and not from the form, because only the answer has what
      // the service added, such as show_in_pos.
      usePurchaseStore.getState().setProductToConfig(created)
      // A notice and no refusal: the product exists by now and is already waiting to be
      // configured.
      if (!created.show_in_pos)
        toast.fire({ icon: "warning", title: `${created.name} aún no está a la venta: le falta el precio.` })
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
      <BarCodeField />
      <PackagingField />
      <div className="grid grid-cols-2 items-start gap-3">
        <AmountField name="cost" label="Costo unitario" prefix="$ " decimalScale={3} />
        <PriceField />
      </div>
    </DialogForm>
  )
}

/**
 * A component of its own, so that typing a cost or price redraws this field and not the whole
 * form.
 */
function PriceField() {
  const [cost, price] = useWatch<z.infer<typeof quickProductSchema>, ["cost", "sale_price"]>({
    name: ["cost", "sale_price"],
  })
  // With a cost of 3000, a price of 2500 gives the warning, and a price of 3000 gives false, which
  // becomes no hint below. Null and 0 both count as no price. The hint does not stop the form from
  // being sent.
  const hint = price ? price < cost && "Por debajo del costo" : "Sin precio no sale a la venta"
  return (
    <NumberField
      name="sale_price"
      label="Precio de venta"
      prefix="$ "
      placeholder="$ 0"
      decimalScale={3}
      hint={hint || undefined}
    />
  )
}

/**
 * The picker hands over a whole packaging, of which the form keeps the id. Clearing stores null,
 * which the schema accepts as no packaging.
 */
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
