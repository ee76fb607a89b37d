import { DollarSign } from "lucide-react"
import type { ComponentProps, Ref } from "react"
import { roundToDecimals } from "../../../common/amounts.ts"
import { formatNumber, formatPesos } from "../../../common/formats/numbers.ts"
import type { PosPaymentBank } from "../../../common/treasury/till-data.ts"
import { useFieldControl } from "../../shell/kit/fields/field.tsx"
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from "../../shell/kit/fields/select.tsx"
import { keepFocus } from "../../shell/kit/keyboard/focus.ts"
import { type PaymentMethodCode, paymentMethodOf } from "./payment-methods.ts"

const MAX_DIGITS = 12

export function PaymentMethodCard({
  methodCode,
  isSelected,
  disabled,
  disabledMessage,
  onSelect,
}: {
  methodCode: PaymentMethodCode
  isSelected: boolean
  disabled: boolean
  disabledMessage?: string
  onSelect(code: PaymentMethodCode): void
}) {
  const { name, description, icon: Icon } = paymentMethodOf(methodCode)
  return (
    <button
      type="button"
      className="pay-way"
      tabIndex={-1}
      aria-pressed={isSelected}
      disabled={disabled}
      onMouseDown={keepFocus}
      onClick={() => onSelect(methodCode)}
    >
      <Icon aria-hidden />
      <strong>{name}</strong>
      <small>{(disabled && disabledMessage) || description}</small>
    </button>
  )
}

/**
 * Shows and takes whole pesos, while its value may have cents until the cashier types: a "9.999,5" on show
 * would become 99.995 with the next key.
 */
export function PaymentAmountInput({
  value,
  owed,
  onChange,
  ...props
}: Omit<ComponentProps<"input">, "value" | "onChange"> & {
  value: number
  /** Typing this amount as it is shown pays it exactly: no cents are left owing, and none come back as change. */
  owed: number
  onChange(amount: number): void
}) {
  const control = useFieldControl(props)
  return (
    <div className="input amount-field" aria-invalid={control["aria-invalid"]}>
      <DollarSign aria-hidden />
      <input
        inputMode="numeric"
        autoComplete="off"
        placeholder="0"
        value={value === 0 ? "" : formatNumber(value)}
        onChange={(event) => {
          const typed = Number(event.target.value.replace(/\D/g, "").slice(0, MAX_DIGITS))
          onChange(typed === roundToDecimals(owed, 0) ? owed : typed)
        }}
        {...control}
      />
    </div>
  )
}

export function BankSelect({
  banks,
  prompt = "Seleccione un banco",
  value,
  onChange,
  onPicked,
  ref,
}: {
  banks: PosPaymentBank[]
  prompt?: string
  value: PosPaymentBank | undefined
  onChange(bank: PosPaymentBank | undefined): void
  /** The list has closed; this moves the focus on. */
  onPicked(): void
  ref: Ref<HTMLButtonElement>
}) {
  return (
    <Select
      value={value ? String(value.id) : ""}
      onValueChange={(id) => onChange(banks.find((bank) => String(bank.id) === id))}
    >
      <SelectTrigger ref={ref} className="till-field">
        <SelectValue placeholder={banks.length > 0 ? prompt : "Sin bancos disponibles"} />
      </SelectTrigger>
      <SelectContent
        className="animate-none"
        onCloseAutoFocus={(event) => {
          event.preventDefault()
          onPicked()
        }}
      >
        {banks.map(({ id, name }) => (
          <SelectItem key={id} value={String(id)}>
            {name}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  )
}

/** An amount in the customer's favour, beside the field that it follows from. */
export function AmountBox({ label, amount }: { label: string; amount: number }) {
  return (
    <div className="field">
      <span className="label">{label}</span>
      <output className="change-out money">{formatPesos(amount)}</output>
    </div>
  )
}
