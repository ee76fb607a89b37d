/*
 * Edits the list of payment accounts inside the supplier form. The list and its fields find the
 * form through react-hook-form's context, so this must be rendered within its provider. Each card
 * builds its field names from its position in the list, and adding or removing an account changes
 * the form's values directly.
 */
import { CreditCard, Plus, Trash2 } from "lucide-react"
import { useController, useFieldArray } from "react-hook-form"
import { ACCOUNT_DOCUMENT_TYPES } from "../../../common/purchasing/suppliers.ts"
import { TextField } from "../../shell/forms/form-fields.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from "../../shell/kit/fields/select.tsx"
import { RemoveButton } from "../../shell/kit/icon-button.tsx"
import { ReportEmptyState } from "../../shell/kit/lists/report-rows.tsx"
import { emptyPaymentAccount, type SupplierValues } from "./supplier-values.ts"

/** Where the supplier is paid. */
export function PaymentAccounts() {
  const { fields, append, remove } = useFieldArray<SupplierValues>({ name: "payment_accounts" })
  // The length before adding is the index of the new account. With two accounts, at 0 and 1, the
  // focus goes to payment_accounts.2.entity_name.
  const add = () =>
    append(emptyPaymentAccount, { focusName: `payment_accounts.${fields.length}.entity_name` })
  // Built once for both layouts: the action of the empty state, and the button under the cards.
  const adder = (
    <Button variant="outline" className="w-full" onClick={add}>
      <Plus aria-hidden />
      Añadir cuenta
    </Button>
  )
  if (fields.length === 0) {
    return (
      <ReportEmptyState
        icon={CreditCard}
        title="Sin cuentas de pago configuradas"
        hint="Este proveedor no tiene cuentas de pago configuradas. Añade una para empezar."
        action={adder}
      />
    )
  }
  // Keyed by the id that useFieldArray gives each row, not by index. When the first of three
  // accounts is removed, the other two keep their own cards and move to indexes 0 and 1; keyed by
  // index, React would drop the last card instead.
  return (
    <div className="grid gap-3">
      {fields.map(({ id }, index) => (
        <AccountCard key={id} index={index} onRemove={() => remove(index)} />
      ))}
      {adder}
    </div>
  )
}

/**
 * The index counts from zero and goes into the field names, while the place shown to the user
 * counts from one: index 0 is "1. Cuenta de pago" and holds payment_accounts.0.
 */
function AccountCard({ index, onRemove }: { index: number; onRemove: () => void }) {
  const name = `payment_accounts.${index}`
  const place = index + 1
  return (
    <fieldset className="rounded-lg border p-3" aria-label={`Cuenta de pago ${place}`}>
      <header className="mb-2 flex items-center justify-between font-semibold text-sm">
        <span>{place}. Cuenta de pago</span>
        <RemoveButton icon={Trash2} label={`Eliminar cuenta ${place}`} onClick={onRemove} />
      </header>
      <div className="grid grid-cols-2 items-start gap-3">
        <TextField
          name={`${name}.entity_name`}
          label="Nombre de la entidad"
          required
          placeholder="Banco / Entidad"
        />
        <TextField
          name={`${name}.account_type`}
          label="Tipo de cuenta"
          required
          placeholder="Ahorros / Corriente"
        />
        <TextField
          name={`${name}.account_number`}
          label="Número de cuenta"
          required
          placeholder="Número de cuenta"
        />
        <DocumentTypeField name={`${name}.document_type`} />
        <TextField
          name={`${name}.document_number`}
          label="Número de documento"
          required
          placeholder="Número de documento"
        />
        <TextField
          name={`${name}.agreement_number`}
          label="Convenio (opcional)"
          placeholder="Número de convenio"
        />
      </div>
    </fieldset>
  )
}

/**
 * The select reports its choice as a value through onValueChange and not through an input's change
 * event, so it is bound by a controller. The name must be the full path, such as
 * payment_accounts.0.document_type, for the value and its error to belong to the right account.
 */
function DocumentTypeField({ name }: { name: string }) {
  const { field, fieldState } = useController({ name })
  return (
    <Field label="Tipo de documento" required error={fieldState.error?.message}>
      <Select value={field.value} onValueChange={field.onChange}>
        <SelectTrigger>
          <SelectValue placeholder="Seleccione" />
        </SelectTrigger>
        <SelectContent>
          {ACCOUNT_DOCUMENT_TYPES.map((type) => (
            <SelectItem key={type} value={type}>
              {type}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
    </Field>
  )
}
