import { z } from "zod"
import { FormDialog } from "../../shell/forms/form-dialog.tsx"
import { TextField, useSchemaForm } from "../../shell/forms/form-fields.tsx"
import { useCategoryFormStore } from "../form-stores.ts"
import { useCategories, useCategoryMutation } from "./category-service.ts"
import { GroupingForm, groupingName } from "./grouping-form.tsx"

const categorySchema = z.object({ name: groupingName })

export function CategoryForm() {
  const store = useCategoryFormStore()
  return (
    <FormDialog
      store={store}
      title={store.editId ? "Editar Categoría" : "Nueva Categoría"}
      className="w-[26rem]"
    >
      <CategoryFields />
    </FormDialog>
  )
}

function CategoryFields() {
  const store = useCategoryFormStore()
  const stored = useCategories().data.find(({ id }) => id === store.editId)
  return (
    <GroupingForm
      store={store}
      form={useSchemaForm(categorySchema, { name: stored?.name ?? "" })}
      mutate={useCategoryMutation().mutateAsync}
      failed="Error al guardar la categoría"
    >
      <TextField name="name" label="Nombre" required autoFocus placeholder="Ej: Bebidas" />
    </GroupingForm>
  )
}
