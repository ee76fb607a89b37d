/*
 * Lets the user pick where the cash goes, from destinations grouped by kind. The parent holds the
 * choice as a whole object, while the select knows only strings, so a key is made from each
 * destination and looked up again on a change.
 */
import type { CashDestinations, TransferDestination } from "../../../common/treasury/cash-close.ts"
import { Field } from "../../shell/kit/field.tsx"
import {
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from "../../shell/kit/select.tsx"

/**
 * The first of each pair is a key of the grouped destinations, and the order here is the order on
 * screen. Groups without entries are left out.
 */
const GROUPS = [
  ["users", "Cajas de usuarios"],
  ["wallets", "Billeteras"],
  ["banks", "Bancos"],
] as const

/**
 * An id alone could occur in two groups: a wallet 1 and a bank 1 must stay apart, and the type in
 * front sees to that.
 */
const keyOf = ({ type, id }: TransferDestination) => `${type}:${id}`

export function DestinationSelect({
  value,
  onChange,
  grouped,
  disabled,
  error,
}: {
  value: TransferDestination | undefined
  onChange: (destination: TransferDestination | undefined) => void
  grouped: CashDestinations["destinations"] | undefined
  disabled: boolean
  error: string | undefined
}) {
  // While nothing has been loaded this is an empty list, which also disables the select.
  const all = Object.values(grouped ?? {}).flat()
  return (
    <Field label="Destino de la transferencia" error={error}>
      <Select
        value={value ? keyOf(value) : ""}
        onValueChange={(key) => onChange(all.find((destination) => keyOf(destination) === key))}
        disabled={disabled || all.length === 0}
      >
        <SelectTrigger>
          <SelectValue placeholder="Selecciona un destino" />
        </SelectTrigger>
        <SelectContent>
          {GROUPS.filter(([group]) => grouped?.[group].length).map(([group, label]) => (
            <SelectGroup key={group} label={label}>
              {grouped?.[group].map((destination) => (
                <SelectItem key={destination.id} value={keyOf(destination)}>
                  {destination.name}
                </SelectItem>
              ))}
            </SelectGroup>
          ))}
        </SelectContent>
      </Select>
    </Field>
  )
}
