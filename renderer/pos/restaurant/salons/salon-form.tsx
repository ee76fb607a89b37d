/*
 * Creates a salon or renames one with the same dialog. The store's `editId` decides which: with
 * it, the dialog shows its texts for editing, and on submit the id goes with the checked payload
 * to a single save mutation.
 */
import { LayoutGrid } from "lucide-react"
import { z } from "zod"
import type { Salon } from "../../../../common/sales/restaurant.ts"
import { TextField } from "../../../shell/forms/form-fields.tsx"
import { fromList, RecordDialog } from "../../../shell/forms/record-dialog.tsx"
import { useSalonMutations } from "../floor/floor-queries.ts"
import { getSalons } from "../floor/floor-service.ts"
import { floorName } from "./floor-name.ts"
import { useSalonFormStore } from "./form-stores.ts"

/**
 * A name of blanks only fails with this message, as an empty one does.
 */
const salonSchema = z.object({ name: floorName("El nombre del salón es requerido") })

const readSalon = fromList(getSalons)

/**
 * A new salon has no stored record, so the field starts as an empty string rather than undefined.
 */
const toValues = (stored?: Salon) => ({ name: stored?.name ?? "" })

export function SalonForm() {
  const store = useSalonFormStore()
  const { save } = useSalonMutations()
  return (
    <RecordDialog
      store={store}
      icon={LayoutGrid}
      title={store.editId ? "Editar salón" : "Nuevo salón"}
      read={readSalon}
      unread={{ title: "Editar salón", text: "No se pudo cargar el salón." }}
      schema={salonSchema}
      toValues={toValues}
      save={(payload) => save.mutateAsync({ id: store.editId, payload })}
      failed="No se pudo guardar el salón."
      submitLabel={store.editId ? "Guardar" : "Crear"}
    >
      <TextField name="name" label="Nombre" required autoFocus placeholder="Ej: Sur A" />
    </RecordDialog>
  )
}
