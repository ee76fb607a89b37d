import { Armchair } from "lucide-react"
import { z } from "zod"
import type { TablePayload } from "../../../../common/sales/restaurant.ts"
import { DialogForm, FormDialog } from "../../../shell/forms/form-dialog.tsx"
import { AmountField, TextField, useSchemaForm } from "../../../shell/forms/form-fields.tsx"
import { useSalonMutations, useTableMutations } from "../floor/floor-queries.ts"
import { floorName } from "./floor-name.ts"
import { useTableFormStore } from "./form-stores.ts"

const MAX_SEATS = 100
const NEW_TABLE: TablePayload = { name: "", seats: 4 }

const tableSchema = z.object({
  name: floorName("El nombre de la mesa es requerido"),
  seats: z
    .number("Indica el número de sillas")
    .int("Debe ser un número entero")
    .min(1, "La mesa debe tener al menos 1 silla")
    .max(MAX_SEATS, `Máximo ${MAX_SEATS} sillas`),
})

export function TableForm() {
  const store = useTableFormStore()
  const { table, salonId } = store.subject ?? {}
  const title = table ? "Editar mesa" : salonId ? "Nueva mesa en el salón" : "Nueva mesa"
  return (
    <FormDialog store={store} icon={Armchair} title={title}>
      <TableFields />
    </FormDialog>
  )
}

function TableFields() {
  const store = useTableFormStore()
  const { table, salonId } = store.subject ?? {}
  const { name, seats } = table ?? NEW_TABLE
  const { createTable } = useSalonMutations()
  const { save } = useTableMutations()
  const send = (payload: TablePayload) =>
    salonId
      ? createTable.mutateAsync({ salonId, payload })
      : save.mutateAsync({ id: table?.id ?? null, payload })
  return (
    <DialogForm
      store={store}
      form={useSchemaForm(tableSchema, { name, seats })}
      onSubmit={(payload) => store.save(() => send(payload), "No se pudo guardar la mesa.")}
      submitLabel={table ? "Guardar" : "Crear"}
    >
      <TextField name="name" label="Nombre" required autoFocus placeholder="Ej: Mesa 1" />
      <AmountField name="seats" label="Número de sillas" decimalScale={0} placeholder="Ej: 4" />
    </DialogForm>
  )
}
