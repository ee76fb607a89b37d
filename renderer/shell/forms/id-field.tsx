import type { ComponentProps } from "react"
import { useController } from "react-hook-form"
import { Combobox, type ComboboxOption } from "../kit/fields/combobox.tsx"
import { Field } from "../kit/fields/field.tsx"

type IdComboboxProps = Omit<ComponentProps<typeof Combobox>, "options" | "value" | "onChange"> & {
  /** The form's field that holds the id. */
  name: string
  entries: readonly (Omit<ComboboxOption, "value" | "label"> & { id: number; name: string })[] | undefined
  /** What counts while nothing was chosen. */
  shownId?: number | null
}

/** Holds the id of one of `entries`; it stands in a `Field`. */
export function IdCombobox({ name, entries = [], shownId, ...list }: IdComboboxProps) {
  const { field } = useController({ name })
  return (
    <Combobox
      options={entries.map(({ id, name, ...option }) => ({ ...option, value: String(id), label: name }))}
      value={String(field.value ?? shownId)}
      onChange={(id) => field.onChange(Number(id))}
      {...list}
    />
  )
}

export function IdField({
  label,
  required,
  hint,
  ...control
}: IdComboboxProps & { label: string; required?: boolean; hint?: string }) {
  const { fieldState } = useController({ name: control.name })
  return (
    <Field label={label} required={required} hint={hint} error={fieldState.error?.message}>
      <IdCombobox {...control} />
    </Field>
  )
}
