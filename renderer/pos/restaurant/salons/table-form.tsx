/*
 * Creates a table, loose or within a salon, or edits a stored one, all with one dialog. The store
 * tells the cases apart: a `subject` is the salon to create the table in, an `editId` names the
 * table to edit, and with neither a loose table is created. The schema checks the name and the
 * seats before any of the mutations runs.
 */
import { Armchair } from "lucide-react"
import { z } from "zod"
import type { TablePayload } from "../../../../common/sales/restaurant.ts"
import { AmountField, TextField } from "../../../shell/forms/form-fields.tsx"
import { fromList, RecordDialog } from "../../../shell/forms/record-dialog.tsx"
import { useSalonMutations, useTableMutations } from "../floor/floor-queries.ts"
import { getRestaurantTables } from "../floor/floor-service.ts"
import { floorName } from "./floor-name.ts"
import { useTableFormStore } from "./form-stores.ts"

const MAX_SEATS = 100
/**
 * Also the default of `toValues`, so a new form opens with 4 seats and no name.
 */
const NEW_TABLE: TablePayload = { name: "", seats: 4 }

const tableSchema = z.object({
  name: floorName("El nombre de la mesa es requerido"),
  seats: z
    .number("Indica el número de sillas")
    .int("Debe ser un número entero")
    .min(1, "La mesa debe tener al menos 1 silla")
    .max(MAX_SEATS, `Máximo ${MAX_SEATS} sillas`),
})

/**
 * Asks for all tables, because one that sits in a salon can be edited here as well as a loose one.
 */
const readTable = fromList(() => getRestaurantTables("all"))

/**
 * Picks out the two editable fields, so that a stored table's id and salon don't get into the
 * form.
 */
const toValues = ({ name, seats }: TablePayload = NEW_TABLE) => ({ name, seats })

export function TableForm() {
  const store = useTableFormStore()
  // Set when the form was opened from a salon's card. The save looks at it before `editId` and
  // then always creates, so the store must not hold both at once.
  const salon = store.subject
  const { createTable } = useSalonMutations()
  const { save } = useTableMutations()
  const created = salon ? "Nueva mesa en el salón" : "Nueva mesa"
  return (
    <RecordDialog
      store={store}
      icon={Armchair}
      title={store.editId ? "Editar mesa" : created}
      read={readTable}
      unread={{ title: "Editar mesa", text: "No se pudo cargar la mesa." }}
      schema={tableSchema}
      toValues={toValues}
      save={(payload) =>
        salon
          ? createTable.mutateAsync({ salonId: salon.id, payload })
          : save.mutateAsync({ id: store.editId, payload })
      }
      failed="No se pudo guardar la mesa."
      submitLabel={store.editId ? "Guardar" : "Crear"}
    >
      <TextField name="name" label="Nombre" required autoFocus placeholder="Ej: Mesa 1" />
      <AmountField name="seats" label="Número de sillas" decimalScale={0} placeholder="Ej: 4" />
    </RecordDialog>
  )
}
