/*
 * Creates or edits a delivery company in a dialog. The store says which: with an edit id the
 * record is read first and saved over, without one the form starts blank and a new company is
 * made. Stored data passes through toValues into the form, and checked values through toBody to
 * the service, because the form wants text and rows where the server has null and plain strings.
 */
import { Phone, Plus, Trash2 } from "lucide-react"
import { useFieldArray, useFormContext } from "react-hook-form"
import { z } from "zod"
import {
  type DeliveryCompanyView,
  MAX_ADDRESS,
  MAX_NAME,
  MAX_PHONE,
} from "../../../common/treasury/deliveries.ts"
import { TextField } from "../../shell/forms/form-fields.tsx"
import type { FormStore } from "../../shell/forms/form-store.ts"
import { RecordDialog } from "../../shell/forms/record-dialog.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { RemoveButton } from "../../shell/kit/icon-button.tsx"
import { textUpTo } from "./bounded-text.ts"
import { getDeliveryCompany, saveDeliveryCompany } from "./delivery-service.ts"

const MAX_PHONES = 4

/**
 * Phones are objects because the field array works with rows of objects. A blank phone passes here
 * and is dropped on saving, so an unused row does not block the form.
 */
const deliveryCompanySchema = z.object({
  name: textUpTo(MAX_NAME).min(1, "Escribe el nombre de la empresa."),
  address: textUpTo(MAX_ADDRESS),
  phones: z.array(z.object({ value: z.string().trim() })),
})
type CompanyValues = z.infer<typeof deliveryCompanySchema>

/**
 * A company without phones gets one blank row, so there is a field to type in: [] becomes one row
 * with an empty value, and ["300"] one row holding 300.
 */
const toValues = (stored?: DeliveryCompanyView): CompanyValues => ({
  name: stored?.name ?? "",
  address: stored?.address ?? "",
  phones: (stored?.phones.length ? stored.phones : [""]).map((value) => ({ value })),
})

/**
 * Undoes toValues: an empty address goes out as null, and the rows "300" and "" become ["300"].
 * The schema has trimmed the values by then, so a phone of spaces is dropped too.
 */
const toBody = ({ address, phones, ...company }: CompanyValues) => ({
  ...company,
  address: address || null,
  phones: phones.map(({ value }) => value).filter(Boolean),
})

export const DeliveryCompanyForm = ({ store }: { store: FormStore<DeliveryCompanyView> }) => (
  <RecordDialog
    store={store}
    title={store.editId ? "Editar empresa" : "Nueva empresa domiciliaria"}
    description="Registra los datos de la empresa que realiza los domicilios del negocio."
    read={getDeliveryCompany}
    unread={{
      title: "No se pudo cargar la empresa",
      text: "La empresa pudo haber sido archivada o hay un problema de conexión con el servidor. Intenta de nuevo.",
    }}
    schema={deliveryCompanySchema}
    toValues={toValues}
    save={(values) => saveDeliveryCompany(toBody(values), store.editId)}
    failed="No se pudo guardar la empresa"
    submitLabel={store.editId ? "Guardar cambios" : "Crear empresa"}
  >
    <TextField
      name="name"
      label="Nombre"
      required
      autoFocus
      placeholder="Ej: Domis App, Mensajería propia, Carlos (moto)"
    />
    <TextField name="address" label="Dirección" placeholder="Dirección de la empresa (opcional)" />
    <PhoneFields />
  </RecordDialog>
)

function PhoneFields() {
  // Both hooks find the form through its context, so this must be rendered inside the dialog's
  // form.
  const { register } = useFormContext<CompanyValues>()
  const { fields, append, remove } = useFieldArray<CompanyValues>({ name: "phones" })
  return (
    <fieldset className="field" aria-label="Teléfonos">
      <div className="label flex items-baseline justify-between">
        Teléfonos
        <span className="hint font-normal">Hasta {MAX_PHONES} números</span>
      </div>
      {fields.map(({ id }, index) => (
        <div key={id} className="input">
          <Phone aria-hidden />
          <input
            type="tel"
            autoComplete="off"
            maxLength={MAX_PHONE}
            aria-label={`Teléfono ${index + 1}`}
            placeholder={`Teléfono ${index + 1}`}
            {...register(`phones.${index}.value`)}
          />
          <RemoveButton
            icon={Trash2}
            label="Eliminar teléfono"
            disabled={fields.length === 1}
            onClick={({ currentTarget }) => {
              // The keyboard stays in the list: on the phone before, or else on the one after.
              currentTarget.closest("fieldset")!.querySelectorAll("input")[index > 0 ? index - 1 : 1]?.focus()
              // Comes after the focus has moved, while the inputs still stand at their old places.
              // Removing the first of two phones focuses input 1, which then becomes the first.
              // That input exists, as a sole row can't be removed.
              remove(index)
            }}
          />
        </div>
      ))}
      <Button
        variant="ghost"
        size="sm"
        className="justify-self-start"
        disabled={fields.length >= MAX_PHONES}
        onClick={() => append({ value: "" })}
      >
        <Plus aria-hidden />
        Añadir teléfono
      </Button>
    </fieldset>
  )
}
