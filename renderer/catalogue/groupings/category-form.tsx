import { z } from "zod"
import type { CategoryRow } from "../../../common/catalogue/products.ts"
import { TextField, useSchemaForm } from "../../shell/forms/form-fields.tsx"
import { RecordDialog } from "../../shell/forms/record-dialog.tsx"
import { useCategoryFormStore } from "../form-stores.ts"
import { categoryService, useCategoryMutation } from "./category-service.ts"
import { GroupingForm, groupingName } from "./grouping-form.tsx"

const categorySchema = z.object({ name: groupingName })

export function CategoryForm() {
  const store = useCategoryFormStore()
  return (
    <RecordDialog
      store={store}
      title={store.editId ? "Editar Categoría" : "Nueva Categoría"}
      className="w-[26rem]"
      read={categoryService.read}
      unread={{ title: "Editar Categoría", text: "No se pudo cargar la categoría." }}
    >
      {(stored) => <CategoryFields stored={stored} />}
    </RecordDialog>
  )
}

function CategoryFields({ stored }: { stored: CategoryRow | undefined }) {
  const store = useCategoryFormStore()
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
