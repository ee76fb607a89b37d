import { DollarSign } from "lucide-react"
import type { Ref } from "react"
import { roundToDecimals } from "../../../common/amounts.ts"
import { formatPesos } from "../../../common/formats/numbers.ts"
import type { PosPaymentBank } from "../../../common/treasury/till-data.ts"
import { AmountInput } from "../../shell/forms/form-fields.tsx"
import { useFieldControl } from "../../shell/kit/fields/field.tsx"
import {
  Select,
  SelectContent,
  SelectItem,
  SelectNote,
  SelectTrigger,
  SelectValue,
} from "../../shell/kit/fields/select.tsx"
import type { TypedNumberProps } from "../../shell/kit/fields/typed-number.tsx"
import { usePaymentBanks } from "../../shell/till-data/till-queries.ts"
import { type PaymentMethodCode, paymentMethodOf } from "./payment-methods.ts"

/** A bar code that strays into the field stops here. */
const AMOUNT_LIMIT = 1e12

/**
 * The ways to pay. Choosing the chosen one changes nothing: it stands beside the amount, and whoever works by touch goes
 * there next.
 */
export const PaymentMethodCards = <Code extends PaymentMethodCode>({
  codes,
  chosen,
  isDisabled,
  disabledMessage,
  onChoose,
  onStay,
}: {
  codes: readonly Code[]
  chosen: Code | undefined
  isDisabled?(code: Code): boolean
  disabledMessage?: string
  onChoose(code: Code): void
  /** Gives the keyboard to the chosen way's field, as after a choice. */
  onStay(): void
}) => (
  <div className="pay-ways">
    {codes.map((code) => {
      const { name, description, icon: Icon } = paymentMethodOf(code)
      const disabled = isDisabled?.(code) ?? false
      return (
        <button
          key={code}
          type="button"
          className="pay-way"
          tabIndex={-1}
          aria-pressed={code === chosen}
          disabled={disabled}
          onClick={() => (code === chosen ? onStay() : onChoose(code))}
        >
          <Icon aria-hidden />
          <strong>{name}</strong>
          <small>{(disabled && disabledMessage) || description}</small>
        </button>
      )
    })}
  </div>
)

/** The sum that is owed shows in whole pesos, as everywhere at the till; typed so, it is paid to the cent. */
export function PaymentAmountInput({
  value,
  owed,
  onChange,
  ...props
}: Omit<TypedNumberProps, "value" | "onType" | "onChange"> & {
  value: number
  owed: number
  onChange(amount: number): void
}) {
  const inPesos = roundToDecimals(owed, 0)
  const countsAs = (typed?: number | null) => (typed === inPesos ? owed : (typed ?? 0))
  return (
    <div className="input amount-field" aria-invalid={useFieldControl(props)["aria-invalid"]}>
      <DollarSign aria-hidden />
      <AmountInput
        commaGroups
        decimalScale={2}
        isAllowed={({ floatValue = 0 }) => floatValue < AMOUNT_LIMIT}
        value={value === owed ? inPesos : value}
        countsAs={countsAs}
        onType={(typed) => onChange(countsAs(typed))}
        {...props}
      />
    </div>
  )
}

const NO_BANKS = "Enciende «Disponible en POS» en la cuenta que recibe: Tesorería → Bancos."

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
  const { hasNone } = usePaymentBanks()
  return (
    <>
      <Select
        value={value ? String(value.id) : ""}
        onValueChange={(id) => onChange(banks.find((bank) => String(bank.id) === id))}
        onOpenChange={(isOpen) => isOpen || onPicked()}
      >
        <SelectTrigger
          ref={ref}
          className="till-field"
          // At the till some codes begin with letters.
          onKeyDown={(event) => event.key.length === 1 && event.key !== " " && event.preventDefault()}
        >
          <SelectValue placeholder={hasNone ? "Sin bancos disponibles" : prompt} />
        </SelectTrigger>
        <SelectContent>
          {banks.map(({ id, name }) => (
            <SelectItem key={id} value={String(id)}>
              {name}
            </SelectItem>
          ))}
          <SelectNote>¿Falta una? Enciende «Disponible en POS» en Tesorería → Bancos, o créala.</SelectNote>
        </SelectContent>
      </Select>
      {hasNone && <span className="hint">{NO_BANKS}</span>}
    </>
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
