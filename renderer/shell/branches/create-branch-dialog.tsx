/*
 * Asks for a new branch's details in a dialog and sends them. The schema checks the fields, send
 * drops the optional ones left empty, and useCreateBranch posts the rest. The form store comes
 * from whoever opens the dialog and is shared by its frame, its form and the saving. Both outcomes
 * are told by a toast.
 */
import { Store } from "lucide-react"
import { z } from "zod"
import type { BranchPayload } from "../../../common/access/branches.ts"
import { toastFailure } from "../forms/alert-failure.ts"
import { optionalText, requiredText } from "../forms/contact-rules.ts"
import { DialogForm, FormDialog } from "../forms/form-dialog.tsx"
import { TextField, useSchemaForm } from "../forms/form-fields.tsx"
import type { FormStore } from "../forms/form-store.ts"
import { toast } from "../kit/layers/alerts.tsx"
import { useCreateBranch } from "./use-branches.ts"

/** Any letter before and after the at sign: the service knows addresses that the rest of the system doesn't take. */
const EMAIL = /^[^@\s]+@[^@\s]+\.[^@\s]+$/

const branchSchema = z.object({
  company_name: requiredText("El nombre es obligatorio"),
  document_number: optionalText,
  phone_number: optionalText,
  email: optionalText.refine((email) => !email || EMAIL.test(email), "El correo no es válido"),
  address: optionalText,
})

type BranchFields = z.infer<typeof branchSchema>

/**
 * Sent as it stands, this fails on the name alone; the other fields may stay empty.
 */
const EMPTY: BranchFields = {
  company_name: "",
  document_number: "",
  phone_number: "",
  email: "",
  address: "",
}

export const CreateBranchDialog = ({ store }: { store: FormStore }) => (
  <FormDialog
    store={store}
    icon={Store}
    title="Nueva sucursal"
    description="Se creará como un negocio independiente con su propia información. Podrás cambiar entre sucursales desde el selector."
  >
    <BranchForm store={store} />
  </FormDialog>
)

function BranchForm({ store }: { store: FormStore }) {
  // The promise is needed: send waits for it and catches its rejection, which mutate would not
  // hand over.
  const { mutateAsync: create } = useCreateBranch()
  const send = async ({ company_name, ...optional }: BranchFields) => {
    // With a phone of "300" and the rest empty, phone_number is the one optional key that travels.
    const given = Object.entries(optional).filter(([, value]) => value)
    const branch: BranchPayload = { company_name, ...Object.fromEntries(given) }
    try {
      await create(branch)
      toast.fire({ icon: "success", title: "Sucursal creada" })
    } catch (failure) {
      // The failure ends here as a toast, and false tells store.save that nothing was created.
      toastFailure(failure, "No se pudo crear la sucursal")
      return false
    }
  }
  return (
    <DialogForm
      store={store}
      form={useSchemaForm(branchSchema, EMPTY)}
      onSubmit={(fields) => store.save(() => send(fields), "No se pudo crear la sucursal")}
      submitLabel="Crear sucursal"
    >
      <TextField
        name="company_name"
        label="Nombre del negocio"
        required
        autoFocus
        placeholder="Ej: Sucursal Centro"
      />
      <div className="grid grid-cols-2 gap-3">
        <TextField name="document_number" label="Documento" placeholder="Ej: 900123456-7" />
        <TextField name="phone_number" label="Teléfono" type="tel" placeholder="Ej: +57 300 123 4567" />
      </div>
      <TextField name="email" label="Correo" inputMode="email" placeholder="Ej: centro@minegocio.co" />
      <TextField name="address" label="Dirección" placeholder="Ej: Calle 12 # 4-30" />
    </DialogForm>
  )
}
