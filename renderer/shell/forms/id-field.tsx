import type { ComponentProps } from "react"
import { useController } from "react-hook-form"
import { Combobox, type ComboboxOption } from "../kit/fields/combobox.tsx"
import { Field } from "../kit/fields/field.tsx"

/** A field of the form that holds the id of one of `entries`. */
export function IdField({
  name,
  label,
  required,
  entries = [],
  shownId,
  ...list
}: Omit<ComponentProps<typeof Combobox>, "options" | "value" | "onChange"> & {
  name: string
  label: string
  required?: boolean
  entries: readonly (Omit<ComboboxOption, "value" | "label"> & { id: number; name: string })[] | undefined
  /** What counts while nothing was chosen. */
  shownId?: number | null
}) {
  const { field, fieldState } = useController({ name })
  return (
    <Field label={label} required={required} error={fieldState.error?.message}>
      <Combobox
        options={entries.map(({ id, name, icon, hint, description, disabled }) => ({
          value: String(id),
          label: name,
          icon,
          hint,
          description,
          disabled,
        }))}
        value={String(field.value ?? shownId)}
        onChange={(id) => field.onChange(Number(id))}
        {...list}
      />
    </Field>
  )
}
