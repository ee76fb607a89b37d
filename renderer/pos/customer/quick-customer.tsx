import { useState } from "react"
import type { PosCustomer } from "../../../common/treasury/till-data.ts"
import { createCustomer, toPosCustomer } from "../../shell/customers/customer-service.ts"
import { DialogForm, FormDialog } from "../../shell/forms/form-dialog.tsx"
import { type FormStore, useFormStore } from "../../shell/forms/form-store.ts"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Input, Textarea } from "../../shell/kit/fields/input.tsx"
import { refresh } from "../../shell/operations/refresh.ts"

/** Creates a customer, for whoever asked for one. */
export function useQuickCustomer(onSuccess: (customer: PosCustomer) => void) {
  const store = useFormStore()
  // Its key pressed once more must not wipe what is typed.
  return {
    ...store,
    onSuccess,
    openForm: (typedName?: string) => void (store.isOpen || store.openCreate(undefined, typedName)),
  }
}

export const QuickCustomerForm = ({ form }: { form: ReturnType<typeof useQuickCustomer> }) => (
  <FormDialog store={form} title="Crear cliente rápido" className="w-[440px]">
    <CustomerFields store={form} onSuccess={form.onSuccess} />
  </FormDialog>
)

function CustomerFields({
  store,
  onSuccess,
}: Pick<ReturnType<typeof useQuickCustomer>, "onSuccess"> & { store: FormStore }) {
  const [typed, setTyped] = useState({ name: store.typedName ?? "", phone: "", address: "" })
  const bind = (name: keyof typeof typed) => ({
    value: typed[name],
    onChange: (event: { target: { value: string } }) => {
      setTyped({ ...typed, [name]: event.target.value })
      store.setError(null)
    },
  })

  const create = () => {
    const name = typed.name.trim()
    if (!name) return store.setError("El nombre del cliente es obligatorio")
    return store.save(async () => {
      const created = await createCustomer({
        person_type: "INDIVIDUAL",
        name,
        phone: typed.phone.trim() || undefined,
        address: typed.address.trim() || undefined,
      })
      refresh("customers")
      onSuccess(toPosCustomer(created))
    }, "Error al crear el cliente")
  }

  return (
    <DialogForm store={store} onSubmit={create} submitLabel="Crear cliente">
      <Field label="Nombre" required>
        <Input placeholder="Nombre del cliente" {...bind("name")} />
      </Field>
      <Field label="Teléfono">
        <Input inputMode="tel" placeholder="Número de teléfono" {...bind("phone")} />
      </Field>
      <Field label="Dirección">
        <Textarea rows={2} placeholder="Dirección del cliente" {...bind("address")} />
      </Field>
    </DialogForm>
  )
}
