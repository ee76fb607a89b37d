/*
 * Fills the shared grouping dialog for a category, whose only field is its name. With an id in the
 * store the dialog edits that row, otherwise it creates one, and the checked values go to the
 * category mutation.
 */
import { z } from "zod"
import type { CategoryRow } from "../../../common/catalogue/products.ts"
import { TextField } from "../../shell/forms/form-fields.tsx"
import { useCategoryFormStore } from "../form-stores.ts"
import { categoryService, useCategoryMutation } from "./category-service.ts"
import { GroupingForm, groupingName } from "./grouping-form.tsx"

const categorySchema = z.object({ name: groupingName })

/**
 * Without a stored row the name starts empty, which groupingName refuses until something is typed.
 */
const toValues = (stored?: CategoryRow) => ({ name: stored?.name ?? "" })

export function CategoryForm() {
  const store = useCategoryFormStore()
  return (
    <GroupingForm
      store={store}
      title={store.editId ? "Editar Categoría" : "Nueva Categoría"}
      read={categoryService.read}
      unread={{ title: "Editar Categoría", text: "No se pudo cargar la categoría." }}
      schema={categorySchema}
      toValues={toValues}
      mutate={useCategoryMutation().mutateAsync}
      failed="Error al guardar la categoría"
    >
      <TextField name="name" label="Nombre" required autoFocus placeholder="Ej: Bebidas" />
    </GroupingForm>
  )
}
