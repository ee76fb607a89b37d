/*
 * Lets the user pick where a transfer ends, from groups supplied by the caller. The groups are
 * flattened into one list, and `keyOf` gives each destination the text that the select uses as its
 * value. A picked key is looked up in the flat list, so the caller gets back the whole destination
 * object.
 */
import type { ReactNode } from "react"
import type { TransferDestination } from "../../../common/treasury/cash-close.ts"
import { Field } from "../../shell/kit/fields/field.tsx"
import {
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectNote,
  SelectTrigger,
  SelectValue,
} from "../../shell/kit/fields/select.tsx"

/** One without members is not shown. */
export interface DestinationGroup {
  label: string
  /**
   * Undefined counts as empty: no heading, and nothing added to the choices.
   */
  members: readonly TransferDestination[] | undefined
  nameOf?: (destination: TransferDestination) => string
}

/**
 * A destination without a scope counts as "self", so `{ type: "bank", id: 3 }` gives
 * "self:bank:3", the same key as with the scope written out. The value, the options and the lookup
 * must all use this function, or a choice would not be found again.
 */
const keyOf = ({ scope = "self", type, id }: TransferDestination) => `${scope}:${type}:${id}`

/** Where a transfer ends. */
export function DestinationSelect({
  value,
  onChange,
  groups,
  disabled,
  autoFocus,
  missing,
  ...field
}: {
  value: TransferDestination | undefined
  onChange: (destination: TransferDestination | undefined) => void
  groups: readonly DestinationGroup[]
  disabled: boolean
  autoFocus?: boolean
  /** What to do about a destination that is never offered, for those who look for it. */
  missing?: string
  label: string
  hint?: ReactNode
  error?: string
}) {
  // With no destinations at all the select is disabled and cannot open, so `missing` moves up to
  // the field's hint, unless the caller gave one.
  const all = groups.flatMap(({ members = [] }) => members)
  return (
    <Field {...field} hint={field.hint || (all.length === 0 && missing)}>
      <Select
        value={value ? keyOf(value) : ""}
        onValueChange={(key) => onChange(all.find((destination) => keyOf(destination) === key))}
        disabled={disabled || all.length === 0}
      >
        <SelectTrigger autoFocus={autoFocus}>
          <SelectValue placeholder="Selecciona un destino" />
        </SelectTrigger>
        <SelectContent>
          {groups
            .filter(({ members }) => members?.length)
            .map(({ label, members, nameOf }) => (
              <SelectGroup key={label} label={label}>
                {members?.map((destination) => (
                  <SelectItem key={keyOf(destination)} value={keyOf(destination)}>
                    {nameOf?.(destination) ?? destination.name}
                  </SelectItem>
                ))}
              </SelectGroup>
            ))}
          {missing && <SelectNote>{missing}</SelectNote>}
        </SelectContent>
      </Select>
    </Field>
  )
}
