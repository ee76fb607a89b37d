/*
 * Creates or edits a carrier in one dialog, where the store's `editId` decides the title and the
 * button's text. The dialog receives its steps as props: how to read the carrier, turn it into
 * field values, check them and save them. The names of the inputs tie these together, so a new
 * field has to be added to the schema, to `toValues` and to the form under the same name.
 */
import { z } from "zod"
import type { Carrier } from "../../../common/purchasing/carriers.ts"
import { optionalEmail, optionalText, requiredText } from "../../shell/forms/contact-rules.ts"
import { TextAreaField, TextField } from "../../shell/forms/form-fields.tsx"
import { createFormStore } from "../../shell/forms/form-store.ts"
import { RecordDialog } from "../../shell/forms/record-dialog.tsx"
import { getCarrierById, saveCarrier } from "./carrier-service.ts"

export const useCarrierFormStore = createFormStore<Carrier>()

/**
 * The name alone must be filled in, and its message is the one shown when it is not.
 */
const carrierSchema = z.object({
  name: requiredText("El nombre es requerido"),
  identification: optionalText,
  phone: optionalText,
  email: optionalEmail,
  notes: optionalText,
})

/**
 * Called without a carrier, it gives the blank form. Null becomes an empty text, so the fields
 * start from a string in both cases.
 */
const toValues = (stored?: Carrier) => ({
  name: stored?.name ?? "",
  identification: stored?.identification ?? "",
  phone: stored?.phone ?? "",
  email: stored?.email ?? "",
  notes: stored?.notes ?? "",
})

export function CarrierForm() {
  const store = useCarrierFormStore()
  return (
    <RecordDialog
      store={store}
      title={store.editId ? "Editar Transportista" : "Nuevo Transportista"}
      read={getCarrierById}
      unread={{ title: "Error", text: "El transportista no existe o no se pudo cargar." }}
      schema={carrierSchema}
      toValues={toValues}
      save={saveCarrier}
      failed="Error al guardar el transportista"
      submitLabel={store.editId ? "Guardar" : "Crear"}
    >
      <TextField name="name" label="Nombre" required autoFocus placeholder="Nombre del transportista" />
      <div className="grid grid-cols-2 items-start gap-x-3">
        <TextField name="identification" label="Identificación" placeholder="Cédula / NIT" />
        <TextField name="phone" label="Teléfono" inputMode="tel" placeholder="Número de teléfono" />
      </div>
      <TextField
        name="email"
        label="Correo electrónico"
        inputMode="email"
        placeholder="transportista@ejemplo.com"
      />
      <TextAreaField
        name="notes"
        label="Notas"
        rows={3}
        placeholder="Observaciones internas (rutas, horarios, etc.)"
      />
    </RecordDialog>
  )
}
