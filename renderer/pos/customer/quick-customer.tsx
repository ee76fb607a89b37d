/*
 * Creates a customer from a small form without leaving the sale. The hook joins the shared form
 * state to the caller's success callback, and the form hands both to its fields. On saving, the
 * new customer is put on the current sale first, then the customer data is refreshed and the
 * caller is told.
 */
import { useQuery } from "@tanstack/react-query"
import { useState } from "react"
import { normalizeName } from "../../../common/catalogue/names.ts"
import { createCustomer, toPosCustomer } from "../../shell/customers/customer-service.ts"
import { DialogForm, FormDialog } from "../../shell/forms/form-dialog.tsx"
import { type DialogState, useFormStore } from "../../shell/forms/form-store.ts"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Input, Textarea } from "../../shell/kit/fields/input.tsx"
import { refresh } from "../../shell/operations/refresh.ts"
import { POS_CUSTOMERS_QUERY } from "../../shell/till-data/till-queries.ts"
import { usePOSStore } from "../pos-store.ts"

/** Creates a customer and makes the sale out to them. */
export function useQuickCustomer(onSuccess: () => void) {
  const store = useFormStore()
  // Its key pressed once more must not wipe what is typed.
  return { ...store, onSuccess, openForm: () => void (store.isOpen || store.openCreate()) }
}

export const QuickCustomerForm = ({ form }: { form: ReturnType<typeof useQuickCustomer> }) => (
  <FormDialog store={form} title="Crear cliente rápido" className="w-[440px]">
    <CustomerFields store={form} onSuccess={form.onSuccess} />
  </FormDialog>
)

function CustomerFields({ store, onSuccess }: { store: DialogState; onSuccess: () => void }) {
  const [typed, setTyped] = useState({ name: "", phone: "", address: "" })
  // Undefined until the customers are read. The form works without them and merely has no warning
  // to give.
  const customers = useQuery(POS_CUSTOMERS_QUERY).data
  // Compared without regard to case, accents or outer spaces, so " JOSE" finds "José". The match
  // is only a hint and does not block saving.
  const name = normalizeName(typed.name)
  // A second entry would not show what the first one owes.
  const namesake = name && customers?.find((customer) => normalizeName(customer.name) === name)
  // Here `name` is the field's key and hides the normalized name above.
  const bind = (name: keyof typeof typed) => ({
    value: typed[name],
    onChange: (event: { target: { value: string } }) => {
      setTyped({ ...typed, [name]: event.target.value })
      // The message belongs to the last attempt, so typing in whichever field takes it away.
      store.setError(null)
    },
  })

  const create = () => {
    const name = typed.name.trim()
    // A name of spaces alone stops here, before `save` is called.
    if (!name) return store.setError("El nombre del cliente es obligatorio")
    return store.save(async () => {
      // If this fails, the steps below are skipped: the sale keeps its customer and `onSuccess` is
      // not called.
      const created = await createCustomer({
        person_type: "INDIVIDUAL",
        name,
        phone: typed.phone.trim() || undefined,
        address: typed.address.trim() || undefined,
      })
      // Uses the customer just returned, so the sale need not wait for the refreshed list.
      usePOSStore.getState().setCustomer(toPosCustomer(created))
      refresh("customers")
      onSuccess()
    }, "Error al crear el cliente")
  }

  return (
    <DialogForm store={store} onSubmit={create} submitLabel="Crear cliente">
      <Field
        label="Nombre"
        required
        hint={
          namesake && (
            <span className="is-due">Ya hay un cliente «{namesake.name}»: cancela y búscalo (Ctrl).</span>
          )
        }
      >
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
