import { LayoutGrid } from "lucide-react"
import { z } from "zod"
import type { Salon } from "../../../../common/sales/restaurant.ts"
import { DialogForm } from "../../../shell/forms/form-dialog.tsx"
import { TextField, useSchemaForm } from "../../../shell/forms/form-fields.tsx"
import { fromList, RecordDialog } from "../../../shell/forms/record-dialog.tsx"
import { useSalonMutations } from "../floor/floor-queries.ts"
import { getSalons } from "../floor/floor-service.ts"
import { floorName } from "./floor-name.ts"
import { useSalonFormStore } from "./form-stores.ts"

const salonSchema = z.object({ name: floorName("El nombre del salón es requerido") })

const readSalon = fromList(getSalons)

export function SalonForm() {
  const store = useSalonFormStore()
  return (
    <RecordDialog
      store={store}
      icon={LayoutGrid}
      title={store.editId ? "Editar salón" : "Nuevo salón"}
      read={readSalon}
      unread={{ title: "Editar salón", text: "No se pudo cargar el salón." }}
    >
      {(stored) => <SalonFields stored={stored} />}
    </RecordDialog>
  )
}

function SalonFields({ stored }: { stored: Salon | undefined }) {
  const store = useSalonFormStore()
  const { save } = useSalonMutations()
  return (
    <DialogForm
      store={store}
      form={useSchemaForm(salonSchema, { name: stored?.name ?? "" })}
      onSubmit={(payload) =>
        store.save(() => save.mutateAsync({ id: store.editId, payload }), "No se pudo guardar el salón.")
      }
      submitLabel={stored ? "Guardar" : "Crear"}
    >
      <TextField name="name" label="Nombre" required autoFocus placeholder="Ej: Sur A" />
    </DialogForm>
  )
}
