/*
 * Lets the user pick a customer's category, with a small dialog for creating one that is missing.
 * Both work on one form store: the picker opens it with the typed name and a callback, and the
 * dialog's form passes the created record to that callback, which writes its id into the customer
 * form. The field must be rendered inside a form provider whose values include category_id.
 */
import { useFormContext } from "react-hook-form"
import { z } from "zod"
import type { CustomerCategory } from "../../../common/access/customers.ts"
import { DialogForm, FormDialog } from "../../shell/forms/form-dialog.tsx"
import { TextField, useSchemaForm } from "../../shell/forms/form-fields.tsx"
import { type FormStore, useFormStore } from "../../shell/forms/form-store.ts"
import { IdField } from "../../shell/forms/id-field.tsx"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { createCustomerCategory, useCustomerCategories } from "../customer-categories.ts"
import { type CustomerValues, requiredName } from "./customer-values.ts"

/** Picks the customer's category, or makes one on the spot. */
export function CategoryField() {
  // Taken outside the dialog, so that onCreate writes to the customer form and not to the dialog's
  // own form.
  const { setValue } = useFormContext<CustomerValues>()
  const categories = useCustomerCategories()
  const store = useFormStore<CustomerCategory>()
  return (
    <Loaded query={categories} text="No se pudieron cargar las categorías.">
      <IdField
        name="category_id"
        label="Categoría"
        entries={categories.data}
        placeholder="Sin categoría"
        searchPlaceholder="Buscar categoría..."
        emptyText="Sin categorías"
        createLabel="Crear nueva categoría"
        onCreate={(name) => store.openCreate(({ id }) => setValue("category_id", id), name)}
      />
      <FormDialog store={store} title="Nueva Categoría de Cliente" className="w-[420px]">
        <CustomerCategoryForm store={store} />
      </FormDialog>
    </Loaded>
  )
}

const customerCategorySchema = z.object({ name: requiredName })

function CustomerCategoryForm({ store }: { store: FormStore<CustomerCategory> }) {
  const form = useSchemaForm(customerCategorySchema, { name: store.typedName ?? "" })
  const save = (payload: { name: string }) =>
    store.save(async () => {
      // Awaited before the callback runs, so category_id only gets an id the service has returned;
      // if the request rejects, the customer form keeps its earlier choice.
      const created = await createCustomerCategory(payload)
      store.onCreated?.(created)
    }, "Error al guardar la categoría")
  return (
    <DialogForm store={store} form={form} onSubmit={save} submitLabel="Crear">
      <TextField name="name" label="Nombre" required autoFocus placeholder="Ej: Cliente Redes Sociales" />
    </DialogForm>
  )
}
