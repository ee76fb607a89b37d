import type { ComponentProps, ReactNode } from "react"
import { useController } from "react-hook-form"
import { Combobox } from "../kit/fields/combobox.tsx"
import { Field } from "../kit/fields/field.tsx"

type IdComboboxProps = Omit<ComponentProps<typeof Combobox>, "options" | "value" | "onChange"> & {
  /** The form's field that holds the id. */
  name: string
  entries: readonly { id: number; name: string; description?: ReactNode; disabled?: boolean }[] | undefined
  /** What counts while nothing was chosen. */
  shownId?: number | null
}

/** Holds the id of one of `entries`; it stands in a `Field`. */
export function IdCombobox({ name, entries = [], shownId, ...list }: IdComboboxProps) {
  const { field } = useController({ name })
  return (
    <Combobox
      options={entries.map(({ id, name, description, disabled }) => ({
        value: String(id),
        label: name,
        description,
        disabled,
      }))}
      value={String(field.value ?? shownId)}
      onChange={(id) => field.onChange(Number(id))}
      {...list}
    />
  )
}

export const IdField = ({ label, ...control }: IdComboboxProps & { label: string }) => (
  <Field label={label}>
    <IdCombobox {...control} />
  </Field>
)
