import { saveCustomer, toPosCustomer } from "../../shell/customers/customer-service.ts"
import { failureText } from "../../shell/http/api-error.ts"
import { Button } from "../../shell/kit/button.tsx"
import { Field } from "../../shell/kit/field.tsx"
import { Input, Textarea } from "../../shell/kit/input.tsx"
import { refresh } from "../../shell/operations/refresh.ts"
import { FormDialog } from "../form-dialog.tsx"
import { usePOSStore } from "../pos-store.ts"
import { useDialogForm } from "../use-dialog-form.ts"

/** Creates a customer and makes the sale out to them. */
export function useQuickCustomer(onSuccess: () => void) {
  const form = useDialogForm({ name: "", phone: "", address: "" })

  const create = async () => {
    const { name, phone, address } = form.formData
    if (!name.trim()) return form.setError("El nombre del cliente es obligatorio")
    try {
      const created = await saveCustomer({
        person_type: "INDIVIDUAL",
        name: name.trim(),
        phone: phone.trim() || undefined,
        address: address.trim() || undefined,
      })
      usePOSStore.getState().setCustomer(toPosCustomer(created))
      refresh("customers")
      form.closeForm()
      onSuccess()
    } catch (failure) {
      form.setError(failureText(failure, "Error al crear el cliente"))
    }
  }

  return { ...form, handleSubmit: () => form.send(create) }
}

export function QuickCustomerForm({ form }: { form: ReturnType<typeof useQuickCustomer> }) {
  const bind = (name: keyof typeof form.formData) => ({
    value: form.formData[name],
    onChange: (event: { target: { value: string } }) => form.handleChangeField(name, event.target.value),
  })
  return (
    <FormDialog
      title="Crear cliente rápido"
      form={form}
      submit={
        <Button type="submit" busy={form.isLoading}>
          Crear cliente
        </Button>
      }
    >
      <Field label="Nombre" required>
        <Input placeholder="Nombre del cliente" {...bind("name")} />
      </Field>
      <Field label="Teléfono">
        <Input inputMode="tel" placeholder="Número de teléfono" {...bind("phone")} />
      </Field>
      <Field label="Dirección">
        <Textarea rows={2} placeholder="Dirección del cliente" {...bind("address")} />
      </Field>
    </FormDialog>
  )
}
