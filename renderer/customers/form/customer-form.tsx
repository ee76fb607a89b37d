/*
 * Shows the dialog that creates or edits a customer, with a fiscal section when electronic billing
 * is on. The module-level store tells which customer is being edited; valuesOf turns the stored
 * record into form values, and on submit buildCustomerPayload turns the values into what is saved.
 * The fields reach the form through react-hook-form's context, so they have to stay inside
 * RecordDialog.
 */
import { useFormContext, useWatch } from "react-hook-form"
import { useCustomers } from "../../shell/customers/customer-queries.ts"
import { getCustomerById, saveCustomer } from "../../shell/customers/customer-service.ts"
import { TextAreaField, TextField } from "../../shell/forms/form-fields.tsx"
import { FormSection } from "../../shell/forms/form-section.tsx"
import { createFormStore } from "../../shell/forms/form-store.ts"
import { RecordDialog } from "../../shell/forms/record-dialog.tsx"
import { SegmentedControl } from "../../shell/kit/fields/segmented-control.tsx"
import { refresh } from "../../shell/operations/refresh.ts"
import { useIsCloudMode } from "../../shell/profile/app-mode.ts"
import { useElectronicBilling } from "../../shell/profile/company-features.ts"
import { CategoryField } from "./category-field.tsx"
import {
  buildCustomerPayload,
  type CustomerValues,
  customerSchema,
  documentKey,
  valuesOf,
} from "./customer-values.ts"
import { FiscalFieldsSection } from "./fiscal-fields.tsx"
import { useFeCatalogs } from "./fiscal-service.ts"

export const useCustomerFormStore = createFormStore()

const PERSON_TYPES = [
  { value: "INDIVIDUAL", label: "Persona Natural" },
  { value: "COMPANY", label: "Negocio / Empresa" },
] as const

/**
 * The required flag only goes to the field as a prop. What refuses a company without a document is
 * the refine in customerSchema, so the two have to change together.
 */
const WORDING = {
  INDIVIDUAL: {
    name: { label: "Nombre", placeholder: "Nombre del cliente" },
    document: { label: "Documento de identidad", placeholder: "Número de documento" },
  },
  COMPANY: {
    name: { label: "Nombre de la empresa", placeholder: "Nombre de la empresa" },
    document: { label: "NIT", placeholder: "NIT de la empresa", required: true },
  },
}

export function CustomerForm() {
  const store = useCustomerFormStore()
  const isEdit = store.editId !== null
  const feEnabled = useElectronicBilling()
  // Undefined until the catalogues arrive. The payload then keeps the document type and check
  // digit as they are in the values, so saving doesn't have to wait for them.
  const catalogues = useFeCatalogs().data
  return (
    <RecordDialog
      store={store}
      title={isEdit ? "Editar cliente" : "Crear cliente"}
      description={isEdit ? "Actualiza la información del cliente" : "Registra un tercero de tu negocio"}
      read={getCustomerById}
      unread={{ title: "Editar cliente", text: "El cliente no existe o no se pudo cargar." }}
      className={feEnabled ? "w-[920px]" : undefined}
      schema={customerSchema}
      toValues={valuesOf}
      together={{
        person_type: "el tipo de persona",
        type_document_identification_id: "el tipo de documento",
        doc_number: "el documento",
      }}
      save={async (values, stored) => {
        await saveCustomer(buildCustomerPayload(values, feEnabled, catalogues), stored?.id)
        // Runs after the awaited save: any earlier, the list could be read again without the
        // change. A failed save skips it.
        refresh("customers")
      }}
      failed="Error al guardar el cliente"
      submitLabel={isEdit ? "Guardar cambios" : "Crear cliente"}
    >
      <CustomerFields feEnabled={feEnabled} />
    </RecordDialog>
  )
}

/** Who wasn't found in the list is easily written in again. */
function useDocumentWarning() {
  const { editId } = useCustomerFormStore()
  const typed = documentKey(useWatch<CustomerValues, "doc_number">({ name: "doc_number" }))
  const { data } = useCustomers(true)
  // With "890.903.938-8" typed, the key is "890903938", which also finds a customer stored without
  // dots or check digit. The edited customer is skipped by id, or it would be reported as its own
  // duplicate. An empty key stops the search, so customers without a document don't match each
  // other.
  const other =
    typed && data?.find(({ id, doc_number }) => id !== editId && documentKey(doc_number) === typed)
  // This is a warning and not an error: the schema has no rule against a repeated document, so the
  // form can still be submitted. Nothing is shown while the customers are loading.
  return other ? `Ya lo tiene ${other.name}${other.is_archived ? " (archivado)" : ""}.` : undefined
}

function CustomerFields({ feEnabled }: { feEnabled: boolean }) {
  // Outside cloud mode the picker is hidden, but category_id stays among the form values and goes
  // back as it was loaded.
  const isCloud = useIsCloudMode()
  const { setValue, clearErrors } = useFormContext<CustomerValues>()
  const personType = useWatch<CustomerValues, "person_type">({ name: "person_type" })
  const wording = WORDING[personType]
  const documentWarning = useDocumentWarning()
  return (
    <>
      <SegmentedControl
        ariaLabel="Tipo de persona"
        options={PERSON_TYPES}
        value={personType}
        onChange={(chosen) => {
          setValue("person_type", chosen)
          // A person may leave the document empty, so a message left from an attempt as a company
          // would no longer hold.
          if (chosen === "INDIVIDUAL") clearErrors("doc_number")
        }}
      />
      <div className="grid grid-cols-[repeat(auto-fit,minmax(min(360px,100%),1fr))] items-start gap-x-8 gap-y-4">
        <FormSection title="Información del cliente">
          <TextField name="name" required autoFocus {...wording.name} />
          <TextField
            name="email"
            label="Correo electrónico"
            inputMode="email"
            placeholder="cliente@ejemplo.com"
          />
          <div className="grid grid-cols-2 items-start gap-3">
            <TextField name="phone" label="Teléfono" inputMode="tel" placeholder="Número de teléfono" />
            <TextField name="doc_number" warning={documentWarning} {...wording.document} />
          </div>
          <TextAreaField
            name="address"
            label="Dirección"
            rows={2}
            className="resize-none"
            placeholder="Dirección del cliente"
          />
          {isCloud && <CategoryField />}
        </FormSection>
        {feEnabled && <FiscalFieldsSection />}
      </div>
    </>
  )
}
