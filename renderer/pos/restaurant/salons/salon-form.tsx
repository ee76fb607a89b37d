import { LayoutGrid } from "lucide-react"
import { z } from "zod"
import { DialogForm, FormDialog } from "../../../shell/forms/form-dialog.tsx"
import { TextField, useSchemaForm } from "../../../shell/forms/form-fields.tsx"
import { useSalonMutations } from "../floor/floor-queries.ts"
import { floorName } from "./floor-name.ts"
import { useSalonFormStore } from "./form-stores.ts"

const salonSchema = z.object({ name: floorName("El nombre del salón es requerido") })

export function SalonForm() {
  const store = useSalonFormStore()
  return (
    <FormDialog store={store} icon={LayoutGrid} title={store.subject ? "Editar salón" : "Nuevo salón"}>
      <SalonFields />
    </FormDialog>
  )
}

function SalonFields() {
  const store = useSalonFormStore()
  const { id = null, name = "" } = store.subject ?? {}
  const { save } = useSalonMutations()
  return (
    <DialogForm
      store={store}
      form={useSchemaForm(salonSchema, { name })}
      onSubmit={(payload) =>
        store.save(() => save.mutateAsync({ id, payload }), "No se pudo guardar el salón.")
      }
      submitLabel={store.subject ? "Guardar" : "Crear"}
    >
      <TextField name="name" label="Nombre" required autoFocus placeholder="Ej: Sur A" />
    </DialogForm>
  )
}
