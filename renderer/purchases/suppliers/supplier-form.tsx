/*
 * Draws the dialog in which a supplier is created or edited, with the form store's editId deciding
 * which of the two it is. A stored supplier passes through valuesOf into the fields, and what is
 * sent passes supplierSchema, then buildSupplierPayload, then saveSupplier. The fields lie on two
 * tabs that belong to one form, so an error can sit on the tab that is out of sight. SupplierTabs
 * therefore watches the form's state, marks the tabs that have errors and switches between them.
 */
import { useEffect, useState } from "react"
import { useFormState } from "react-hook-form"
import { TextAreaField, TextField } from "../../shell/forms/form-fields.tsx"
import { RecordDialog } from "../../shell/forms/record-dialog.tsx"
import { Tab, TabPanel, TabStrip, Tabs } from "../../shell/kit/sections/tabs.tsx"
import { PaymentAccounts } from "./payment-accounts.tsx"
import { getSupplierById, saveSupplier, useSupplierFormStore } from "./supplier-service.ts"
import { buildSupplierPayload, type SupplierValues, supplierSchema, valuesOf } from "./supplier-values.ts"

/**
 * A name held in the store as typedName is spread last and so wins over the stored legal_name; an
 * empty one adds nothing. The id given to saveSupplier comes from the supplier that was read, so
 * without one a new supplier is created.
 */
export function SupplierForm() {
  const store = useSupplierFormStore()
  return (
    <RecordDialog
      store={store}
      title={store.editId ? "Editar Proveedor" : "Nuevo Proveedor"}
      read={getSupplierById}
      unread={{ title: "Error", text: "El proveedor no existe o no se pudo cargar." }}
      className="w-[640px]"
      schema={supplierSchema}
      toValues={(stored) => ({
        ...valuesOf(stored),
        ...(store.typedName && { legal_name: store.typedName }),
      })}
      save={(values, stored) => saveSupplier(buildSupplierPayload(values), stored?.id)}
      failed="Error al guardar el proveedor"
      submitLabel={store.editId ? "Guardar" : "Crear"}
    >
      <SupplierTabs />
    </RecordDialog>
  )
}

/**
 * Has to be drawn inside RecordDialog, because useFormState is called without a control and takes
 * the form from the context around it.
 */
function SupplierTabs() {
  const [tab, setTab] = useState("general")
  const {
    submitCount,
    errors: { payment_accounts: accountErrors, ...generalErrors },
  } = useFormState<SupplierValues>()
  // Whatever is not an error of payment_accounts counts as general, so a new field in
  // GeneralFields needs no change here.
  const hasGeneralErrors = Object.keys(generalErrors).length > 0

  // What keeps the form from being sent must be in sight.
  useEffect(() => {
    // Switches when exactly one tab has errors; with errors on both, the user stays where they are
    // and the dots tell the rest. A missing account number alone gives false !== true, which opens
    // "accounts". The effect hangs on submitCount alone, so that typing never moves the user to
    // another tab.
    if (submitCount > 0 && hasGeneralErrors !== Boolean(accountErrors))
      setTab(accountErrors ? "accounts" : "general")
  }, [submitCount])

  return (
    <Tabs value={tab} onValueChange={setTab}>
      <TabStrip>
        <Tab value="general">
          Datos generales
          {hasGeneralErrors && <ErrorDot label="Hay errores en datos generales" />}
        </Tab>
        <Tab value="accounts">
          Cuentas de pago
          {accountErrors && <ErrorDot label="Hay errores en cuentas de pago" />}
        </Tab>
      </TabStrip>
      <TabPanel value="general" tabIndex={-1} className="mt-4">
        <GeneralFields />
      </TabPanel>
      <TabPanel value="accounts" tabIndex={-1} className="mt-4">
        <PaymentAccounts />
      </TabPanel>
    </Tabs>
  )
}

/**
 * The dot carries its meaning by colour alone, so the label gives it to screen readers and, as a
 * title, to the pointer.
 */
const ErrorDot = ({ label }: { label: string }) => (
  <span role="img" aria-label={label} title={label} className="size-2 rounded-full bg-destructive" />
)

const GeneralFields = () => (
  <div className="grid gap-3">
    <TextField
      name="legal_name"
      label="Razón social"
      required
      autoFocus
      placeholder="Nombre legal del proveedor"
    />
    <div className="grid grid-cols-2 items-start gap-3">
      <TextField name="broker" label="Asesor / Contacto" placeholder="Nombre del contacto" />
      <TextField name="doc_number" label="NIT / Documento" placeholder="Número de documento" />
      <TextField name="phone" label="Teléfono" inputMode="tel" placeholder="Número de teléfono" />
      <TextField
        name="email"
        label="Correo electrónico"
        inputMode="email"
        placeholder="proveedor@ejemplo.com"
      />
    </div>
    <TextAreaField
      name="address"
      label="Dirección"
      rows={3}
      className="resize-none"
      placeholder="Dirección del proveedor"
    />
  </div>
)
