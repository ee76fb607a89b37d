/*
 * Takes an amount, a method and, for a bank or a wallet, an account, to pay one freight debt. The
 * debt is the store's subject and supplies the balance on show and the upper limit of the amount.
 * The method decides which account field appears and what the button says. On submit, debt and
 * values go together to `payFreight`, inside the store's `save`.
 */
import { useController, useFormContext, useWatch } from "react-hook-form"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { useBanks, useWallets } from "../../finance/account-service.ts"
import { DialogForm, FormDialog } from "../../shell/forms/form-dialog.tsx"
import { AmountField, TextAreaField, useSchemaForm } from "../../shell/forms/form-fields.tsx"
import { Loaded } from "../../shell/forms/loaded.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { SegmentedControl } from "../../shell/kit/fields/segmented-control.tsx"
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from "../../shell/kit/fields/select.tsx"
import { BalanceCard } from "./balance-card.tsx"
import {
  type CarrierPayment,
  carrierPaymentSchema,
  FREIGHT_METHODS,
  payFreight,
  useCarrierPaymentFormStore,
} from "./carrier-payment.ts"

/**
 * The order here is the order of the segments. The labels are shared with the payments table of
 * the carrier, so a method has the same name in both.
 */
const METHODS = (["CASH", "BANK", "WALLET"] as const).map((value) => ({
  value,
  label: FREIGHT_METHODS[value].label,
}))

/**
 * Cash has no entry because it asks for no account. `name` is the form field that receives the
 * chosen id, and `useList` is the hook that loads the choices.
 */
const ACCOUNTS = {
  BANK: {
    name: "bank_id",
    label: FREIGHT_METHODS.BANK.label,
    prompt: "Selecciona un banco",
    plural: "bancos",
    useList: useBanks,
  },
  WALLET: {
    name: "wallet_id",
    label: FREIGHT_METHODS.WALLET.label,
    prompt: "Selecciona una billetera",
    plural: "billeteras",
    useList: useWallets,
  },
} as const

/** Pays the freight of a purchase, whole or in part. Each window mounts it once, and `openPayment` opens it. */
export function CarrierPaymentForm() {
  const store = useCarrierPaymentFormStore()
  return (
    <FormDialog store={store} title="Registrar abono">
      <PaymentFields />
    </FormDialog>
  )
}

function PaymentFields() {
  const store = useCarrierPaymentFormStore()
  // Holds as long as these fields are drawn only while the store has a debt.
  const debt = store.subject!
  const form = useSchemaForm<CarrierPayment>(carrierPaymentSchema, {
    payment_method: "CASH",
    amount: 0,
    description: "",
  })
  const [method, amount] = useWatch({ control: form.control, name: ["payment_method", "amount"] })
  // Paying exactly the balance is allowed: with 100 owed, 100 passes, while 100.01 shows the
  // warning and blocks the button.
  const isAbove = amount > debt.balance

  return (
    <DialogForm
      store={store}
      form={form}
      onSubmit={(payment) => store.save(() => payFreight(debt, payment), "Error al registrar el abono")}
      // Chosen from the start, it must be seen by whoever only types the amount.
      submitLabel={method === "CASH" ? "Registrar abono desde tu caja" : "Registrar abono"}
      canSubmit={!isAbove}
    >
      <BalanceCard {...debt} />
      <AmountField
        name="amount"
        label="Monto a abonar"
        prefix="$ "
        separator=" "
        placeholder="$ 0"
        decimalScale={2}
        autoFocus
        warning={
          isAbove ? `Debe ser mayor a 0 y no superar el saldo ${formatCurrency(debt.balance)}` : undefined
        }
      />
      <MethodField />
      {method !== "CASH" && <AccountField key={method} {...ACCOUNTS[method]} />}
      <TextAreaField
        name="description"
        label="Descripción"
        rows={2}
        className="resize-none"
        placeholder="Ej: Abono a flete de compra"
      />
    </DialogForm>
  )
}

function MethodField() {
  // `getValues` does not cause a redraw by itself. The chosen segment follows because the parent
  // watches `payment_method` and draws this field again.
  const { setValue, getValues } = useFormContext<CarrierPayment>()
  return (
    <div className="field">
      <span className="label">
        Medio de pago
        <span className="required" aria-hidden />
      </span>
      <SegmentedControl
        ariaLabel="Medio de pago"
        options={METHODS}
        value={getValues("payment_method")}
        onChange={(method) => {
          setValue("payment_method", method)
          // An account chosen for one method never travels with another.
          setValue("bank_id", undefined)
          setValue("wallet_id", undefined)
        }}
      />
    </div>
  )
}

/**
 * The parent gives it the method as key, so a change of method mounts a new field. That matters
 * because `useList` is then another hook, and React does not allow hooks to be swapped in a
 * mounted component.
 */
function AccountField({ name, label, prompt, plural, useList }: (typeof ACCOUNTS)[keyof typeof ACCOUNTS]) {
  const { field, fieldState } = useController({ name })
  const list = useList()
  // The select works with text and the form with numbers: account 3 is "3" in the list and 3 in
  // the form. Without an account the value is an empty text, which lets the placeholder show.
  return (
    <Loaded<unknown> query={list} what={`la lista de ${plural}`}>
      <Field label={label} required error={fieldState.error?.message}>
        <Select
          value={field.value ? String(field.value) : ""}
          onValueChange={(id) => field.onChange(Number(id))}
        >
          <SelectTrigger>
            <SelectValue placeholder={list.data?.length === 0 ? `Sin ${plural} disponibles` : prompt} />
          </SelectTrigger>
          <SelectContent>
            {list.data?.map(({ id, name }) => (
              <SelectItem key={id} value={String(id)}>
                {name}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
      </Field>
    </Loaded>
  )
}
