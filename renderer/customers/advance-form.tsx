import { useController } from "react-hook-form"
import { z } from "zod"
import type { CustomerAdvancePayload, CustomerRecord } from "../../common/access/customers.ts"
import { useBanks, useWallets } from "../finance/account-service.ts"
import { createCustomerAdvance } from "../shell/customers/customer-service.ts"
import { DialogForm, FormDialog } from "../shell/forms/form-dialog.tsx"
import { AmountField, TextAreaField, useSchemaForm } from "../shell/forms/form-fields.tsx"
import { createFormStore } from "../shell/forms/form-store.ts"
import { LoadFailure } from "../shell/forms/load-failure.tsx"
import { Field } from "../shell/kit/fields/field.tsx"
import {
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from "../shell/kit/fields/select.tsx"
import { toast } from "../shell/kit/layers/alerts.tsx"
import { refresh } from "../shell/operations/refresh.ts"

export const useCustomerAdvanceStore = createFormStore<unknown, Pick<CustomerRecord, "id" | "name">>()

const customerAdvanceSchema = z.object({
  amount: z.number().positive("El monto debe ser mayor a 0"),
  /** "cash_register", "bank:3" or "wallet:5" */
  destination: z.string().min(1, "Selecciona el destino"),
  description: z.string().trim().min(1, "La descripción es obligatoria"),
})
type AdvanceValues = z.infer<typeof customerAdvanceSchema>

function buildAdvancePayload({ destination, ...advance }: AdvanceValues): CustomerAdvancePayload {
  const [type, id] = destination.split(":")
  return {
    ...advance,
    destination_type: type as CustomerAdvancePayload["destination_type"],
    destination_id: id ? Number(id) : undefined,
  }
}

/** Money that a customer leaves with the business before buying. */
export function CustomerAdvanceForm() {
  const store = useCustomerAdvanceStore()
  const customer = store.subject
  return (
    <FormDialog store={store} title="Registrar anticipo" description={`Cliente: ${customer?.name}`}>
      {customer && <AdvanceFields customerId={customer.id} />}
    </FormDialog>
  )
}

function AdvanceFields({ customerId }: { customerId: number }) {
  const store = useCustomerAdvanceStore()
  const form = useSchemaForm(customerAdvanceSchema, { amount: 0, destination: "", description: "" })
  const save = (values: AdvanceValues) =>
    store.save(async () => {
      await createCustomerAdvance(customerId, buildAdvancePayload(values))
      refresh("customers", "money")
      toast.fire({ icon: "success", title: "Anticipo registrado" })
    }, "No se pudo registrar el anticipo")

  return (
    <DialogForm
      store={store}
      form={form}
      onSubmit={save}
      submitLabel="Registrar anticipo"
      busyLabel="Registrando..."
      submitVariant="success"
    >
      <AmountField
        name="amount"
        label="Monto del anticipo"
        hint="No se puede anular ni devolver. Es para compras nuevas, cobradas al registrarlas: no baja lo que ya debe."
        prefix="$ "
        separator=" "
        placeholder="$ 0"
        decimalScale={2}
        autoFocus
      />
      <DestinationField />
      <TextAreaField
        name="description"
        label="Descripción / concepto"
        required
        rows={3}
        placeholder="Ej: Anticipo para pedido de mercancía"
      />
    </DialogForm>
  )
}

function DestinationField() {
  const { field, fieldState } = useController({ name: "destination" })
  const groups = [
    { label: "Bancos", type: "bank", query: useBanks() },
    { label: "Billeteras", type: "wallet", query: useWallets() },
  ]
  const failed = groups.map(({ query }) => query).filter(({ error, data }) => error && !data)
  return (
    <>
      <Field label="Destino del dinero" required error={fieldState.error?.message}>
        <Select value={field.value} onValueChange={field.onChange}>
          <SelectTrigger>
            <SelectValue placeholder="Selecciona el destino..." />
          </SelectTrigger>
          <SelectContent>
            <SelectGroup label="Caja registradora">
              <SelectItem value="cash_register">Mi caja</SelectItem>
            </SelectGroup>
            {groups.map(
              ({ label, type, query: { data = [] } }) =>
                data.length > 0 && (
                  <SelectGroup key={type} label={label}>
                    {data.map(({ id, name }) => (
                      <SelectItem key={id} value={`${type}:${id}`}>
                        {name}
                      </SelectItem>
                    ))}
                  </SelectGroup>
                ),
            )}
          </SelectContent>
        </Select>
      </Field>
      {failed[0] && (
        <LoadFailure
          text="No se pudieron cargar las cuentas."
          error={failed[0].error}
          onRetry={() => Promise.all(failed.map((query) => query.refetch()))}
        />
      )}
    </>
  )
}
