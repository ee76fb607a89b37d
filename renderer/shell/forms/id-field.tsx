import type { ComponentProps } from "react"
import { useController } from "react-hook-form"
import { Combobox } from "../kit/fields/combobox.tsx"
import { Field } from "../kit/fields/field.tsx"

/** A field of the form that holds the id of one of `entries`. */
export function IdField({
  name,
  label,
  entries = [],
  shownId,
  ...list
}: Omit<ComponentProps<typeof Combobox>, "options" | "value" | "onChange"> & {
  name: string
  label: string
  entries: readonly { id: number; name: string; description?: string; disabled?: boolean }[] | undefined
  /** What counts while nothing was chosen. */
  shownId?: number | null
}) {
  const { field } = useController({ name })
  return (
    <Field label={label}>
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
    </Field>
  )
}
