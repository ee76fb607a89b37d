import { z } from "zod"
import { TextField, useSchemaForm } from "../../shell/forms/form-fields.tsx"
import { FormDialog } from "../form-dialog.tsx"
import { useCategoryFormStore } from "../form-stores.ts"
import { useCategories, useCategoryMutation } from "./category-service.ts"
import { GroupingForm, groupingName } from "./grouping-form.tsx"

const categorySchema = z.object({ name: groupingName })

export const CategoryForm = () => (
  <FormDialog store={useCategoryFormStore()} className="w-[26rem]">
    <CategoryFields />
  </FormDialog>
)

function CategoryFields() {
  const store = useCategoryFormStore()
  const stored = useCategories().data.find(({ id }) => id === store.editId)
  return (
    <GroupingForm
      store={store}
      form={useSchemaForm(categorySchema, { name: stored?.name ?? "" })}
      mutate={useCategoryMutation().mutateAsync}
      title={store.editId ? "Editar Categoría" : "Nueva Categoría"}
      failed="Error al guardar la categoría"
    >
      <TextField name="name" label="Nombre" required autoFocus placeholder="Ej: Bebidas" />
    </GroupingForm>
  )
}
