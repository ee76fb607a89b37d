/*
 * Creates or edits one bank account or wallet in a record dialog, with wording, schema and fields
 * chosen by `kind`. `store.editId` decides the mode: with an id the form describes a stored
 * account, without one it starts from the defaults of `toValues` and also asks for an opening
 * balance. The field components take no values as props but reach them by name through
 * `useController`, so they must be rendered inside the form's context and their names must match
 * the keys of the schema and of `toValues`.
 */
import { useController } from "react-hook-form"
import { z } from "zod"
import { AmountInput, RadioField, TextField } from "../../shell/forms/form-fields.tsx"
import type { FormStore } from "../../shell/forms/form-store.ts"
import { RecordDialog } from "../../shell/forms/record-dialog.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Switch } from "../../shell/kit/fields/switch.tsx"
import { type AccountKind, readAccount, saveAccount, useAccounts } from "../account-service.ts"
import { ACCOUNT_KINDS, ACCOUNT_TYPES, type Account } from "./account-kinds.ts"

/** A schema also picks, of a stored account, the fields that are sent. */
const walletSchema = z.object({
  name: z.string().trim().min(1, "Escribe el nombre de la billetera."),
  initial_balance: z.number().optional(),
})
/**
 * `extend` replaces `name` only to change its message and inherits the optional `initial_balance`.
 */
const bankAccountSchema = walletSchema.extend({
  name: z.string().trim().min(1, "Escribe el nombre de la entidad bancaria."),
  account_number: z.string().trim().min(1, "Escribe el número de la cuenta."),
  account_type: z.enum(["savings", "checking"]),
  available_in_pos: z.boolean(),
})

/**
 * The same function serves both modes and both kinds. A new record gets `initial_balance: 0`,
 * while an edited one has no such key, so its opening balance is not among the values of an edit.
 * A wallet also gets the blank bank fields here; zod objects drop keys they do not declare, so
 * `walletSchema` removes them again.
 */
const toValues = (stored?: Account) => {
  // The stored account is spread last, so its values win over the defaults. A wallet brings no
  // bank fields and keeps the defaults.
  const bank = { account_number: "", account_type: "savings", available_in_pos: false, ...stored }
  const { account_number, account_type, available_in_pos } = bank
  return {
    ...{ name: stored?.name ?? "", account_number, account_type, available_in_pos },
    ...(!stored && { initial_balance: 0 }),
  }
}

/** Change would be counted a second time in a wallet, and no customer can pay to one. */
const WALLET_HINT =
  "El cajón del P.O.S ya tiene su caja, y los pagos de los clientes llegan a una cuenta de Bancos."

/** Wherever money goes in or out, only the name shows. */
const SAME_BANK = "Ya hay una con este nombre: distínguelas, o se verán iguales."

/**
 * The key becomes the value of the option: `savings` gives { value: "savings", label: "Ahorro",
 * hint: "Cuenta de ahorros" }.
 */
const TYPE_OPTIONS = Object.entries(ACCOUNT_TYPES).map(([value, texts]) => ({ value, ...texts }))

interface AccountFormProps {
  kind: AccountKind
  store: FormStore
}

/** Creates or edits a bank account or a wallet. */
export function AccountForm({ kind, store }: AccountFormProps) {
  // The computed key picks one of the two sets of wording, and the rest of the dialog reads it as
  // `texts` without asking for the mode again.
  const { nameLabel, [store.editId ? "edit" : "create"]: texts } = ACCOUNT_KINDS[kind]
  const isBank = kind === "bank"
  return (
    <RecordDialog
      store={store}
      title={texts.title}
      className="w-[28rem]"
      read={(id): Promise<Account> => readAccount(kind, id)}
      unread={{ title: texts.title, text: "No se pudo cargar la cuenta." }}
      schema={isBank ? bankAccountSchema : walletSchema}
      toValues={toValues}
      save={(fields) => saveAccount(kind, fields, store.editId)}
      failed={texts.failed}
      submitLabel={texts.submit}
      busyLabel={store.editId ? "Guardando..." : undefined}
    >
      <NameField {...{ kind, editId: store.editId }} label={nameLabel} placeholder={texts.nameHint} />
      {isBank && (
        <>
          <TextField
            name="account_number"
            label="Número de cuenta"
            required
            className="font-mono"
            placeholder="Ej: 0012345678"
          />
          <RadioField name="account_type" legend="Tipo de cuenta" options={TYPE_OPTIONS} />
        </>
      )}
      {!store.editId && <InitialBalanceField />}
      {isBank && <TillSwitch />}
    </RecordDialog>
  )
}

/**
 * Warns of a bank name already in use, but does not block it: the result is a hint, and the schema
 * knows nothing of other accounts.
 */
function NameField({
  kind,
  editId,
  ...props
}: {
  kind: AccountKind
  editId: number | null
  label: string
  placeholder: string
}) {
  const { field } = useController({ name: "name" })
  // Until the list has loaded it counts as empty, so no name appears taken.
  const { data: accounts = [] } = useAccounts(kind)
  const name = field.value.trim().toLowerCase()
  // Outer spaces and case are ignored, so " Ahorros " matches "ahorros". The edited account is
  // skipped, or it would clash with its own name; for a new one `editId` is null and no account is
  // skipped.
  const isTaken = accounts.some((other) => other.id !== editId && other.name.trim().toLowerCase() === name)
  // A bank gets the warning in both modes, a wallet its hint only on creation. Either side may
  // yield `false`, which becomes `undefined` below.
  const hint = kind === "bank" ? isTaken && SAME_BANK : !editId && WALLET_HINT
  return <TextField name="name" required autoFocus hint={hint || undefined} {...props} />
}

function InitialBalanceField() {
  const { field } = useController({ name: "initial_balance" })
  return (
    <Field label="Saldo inicial">
      <AmountInput
        prefix="$ "
        decimalScale={2}
        placeholder="0.00"
        value={field.value}
        onType={field.onChange}
      />
    </Field>
  )
}

/**
 * The switch needs the `false` that `toValues` supplies: `available_in_pos` is a required boolean,
 * and an undefined value would fail validation.
 */
function TillSwitch() {
  const { field } = useController({ name: "available_in_pos" })
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the switch is a native checkbox
    <label className="choice card items-center">
      <span className="flex-1">
        <strong>Disponible en POS</strong>
        <small>Habilitar como método de cobro en ventas</small>
      </span>
      <Switch checked={field.value} onCheckedChange={field.onChange} />
    </label>
  )
}
