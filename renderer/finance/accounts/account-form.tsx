import { useController, useWatch } from "react-hook-form"
import { useNavigate } from "react-router"
import { z } from "zod"
import { AmountInput, RadioField, TextField } from "../../shell/forms/form-fields.tsx"
import type { FormStore } from "../../shell/forms/form-store.ts"
import { RecordDialog } from "../../shell/forms/record-dialog.tsx"
import { Alert, AlertTitle } from "../../shell/kit/alert.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Switch } from "../../shell/kit/fields/switch.tsx"
import { useSeenFirst } from "../../shell/kit/layers/stray-clicks.ts"
import { type AccountKind, readAccount, saveAccount } from "../account-service.ts"
import { useDrawerChangeStore, useKeepsChange } from "../cash-register/drawer-change.tsx"
import { ACCOUNT_KINDS, ACCOUNT_TYPES, type Account } from "./account-kinds.ts"

/** A schema also picks, of a stored account, the fields that are sent. */
const walletSchema = z.object({
  name: z.string().trim().min(1, "Escribe el nombre de la billetera."),
  initial_balance: z.number().optional(),
})
const bankAccountSchema = walletSchema.extend({
  name: z.string().trim().min(1, "Escribe el nombre de la entidad bancaria."),
  account_number: z.string().trim().min(1, "Escribe el número de la cuenta."),
  account_type: z.enum(["savings", "checking"]),
  available_in_pos: z.boolean(),
})

const toValues = (stored?: Account) => {
  const bank = { account_number: "", account_type: "savings", available_in_pos: false, ...stored }
  const { account_number, account_type, available_in_pos } = bank
  return {
    ...{ name: stored?.name ?? "", account_number, account_type, available_in_pos },
    ...(!stored && { initial_balance: 0 }),
  }
}

const TYPE_OPTIONS = Object.entries(ACCOUNT_TYPES).map(([value, texts]) => ({ value, ...texts }))

interface AccountFormProps {
  kind: AccountKind
  store: FormStore<Account>
}

/** Creates or edits a bank account or a wallet. */
export function AccountForm({ kind, store }: AccountFormProps) {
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
      // Its name comes from the form of a wallet, where customers can't pay.
      toValues={(stored) => ({ ...toValues(stored), ...(store.typedName && { available_in_pos: true }) })}
      save={(fields) => saveAccount(kind, fields, store.editId)}
      failed={texts.failed}
      submitLabel={texts.submit}
      busyLabel={store.editId ? "Guardando..." : undefined}
    >
      <TextField name="name" label={nameLabel} required autoFocus placeholder={texts.nameHint} />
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
      {/* For cash on its way there it begins empty: entered here too, that cash would be there twice. */}
      {!(store.editId || store.onCreated) && (
        <>
          {!isBank && <DrawerHint onLeave={store.close} />}
          {!isBank && <BankHint onLeave={store.close} />}
          <InitialBalanceField />
        </>
      )}
      {isBank && <TillSwitch />}
    </RecordDialog>
  )
}

/** "Cajón de la tienda", "Caja registradora", "Sencillo": not "Caja fuerte", nor "Caja menor". */
const NAMES_DRAWER =
  /caj[oó]n|registradora|mostrador|sencillo|\bp\.?o\.?s\b|^caja( (de|del|en) (la |el )?(tienda|local|negocio|ventas?|punto.*))?$/i

/** The till has a register of its own: change that is put into a wallet would be counted a second time each evening. */
function DrawerHint({ onLeave }: { onLeave: () => void }) {
  const [name, amount]: [string, number] = useWatch({ name: ["name", "initial_balance"] })
  const isDrawer = useKeepsChange() && NAMES_DRAWER.test(name.trim())
  const seenFirst = useSeenFirst(isDrawer)
  return (
    isDrawer && (
      <Alert variant="warning" {...seenFirst}>
        <AlertTitle>¿Es el cajón donde cobras?</AlertTitle>
        <p>El P.O.S ya tiene su caja: registra ahí el sencillo, sin crear una billetera.</p>
        <Button
          size="sm"
          className="mt-2"
          onClick={() => {
            onLeave()
            useDrawerChangeStore.getState().openFor({ amount: amount || undefined })
          }}
        >
          Registrar sencillo
        </Button>
      </Alert>
    )
  )
}

const NAMES_BANK =
  /nequi|daviplata|davivienda|bancolombia|\bbanco\b|ahorro a la mano|\bdale\b|movii|bre-?b|transfi|pago m[oó]vil/i

/** To its owner Nequi is a wallet, and the first customer who pays there finds it missing. */
function BankHint({ onLeave }: { onLeave: () => void }) {
  const name: string = useWatch({ name: "name" })
  const isBank = NAMES_BANK.test(name)
  const seenFirst = useSeenFirst(isBank)
  const navigate = useNavigate()
  return (
    isBank && (
      <Alert variant="warning" {...seenFirst}>
        <AlertTitle>¿Te pagan los clientes ahí?</AlertTitle>
        <p>Créala en Bancos: a una billetera no llegan los cobros.</p>
        <Button
          size="sm"
          className="mt-2"
          onClick={() => {
            onLeave()
            navigate("/dashboard/banks", { state: { newAccount: name.trim() } })
          }}
        >
          Crear en Bancos
        </Button>
      </Alert>
    )
  )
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
