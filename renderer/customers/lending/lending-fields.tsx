/*
 * Binds a number input and a note textarea to the surrounding form by field name, and shows the
 * validation message of each. No control is passed to useController, so both have to be rendered
 * inside a form provider.
 */
import { useController } from "react-hook-form"
import { Field } from "../../shell/kit/field.tsx"
import { Textarea } from "../../shell/kit/input.tsx"
import { TypedNumber, type TypedNumberProps } from "../../shell/kit/typed-number.tsx"
import { MAX_NOTE_LENGTH } from "./use-ruled-form.ts"

interface Named {
  name: string
  label: string
}

/** A number that may be missing, which is not the same as 0: there are loans without interest. */
export function NumberField({
  name,
  label,
  hint,
  ...props
}: Omit<TypedNumberProps, "value" | "onType"> & Named & { hint?: string }) {
  const { field, fieldState } = useController({ name })
  return (
    <Field label={label} hint={hint} error={fieldState.error?.message}>
      <TypedNumber name={name} value={field.value} onType={field.onChange} {...props} />
    </Field>
  )
}

/**
 * The browser stops the typing at MAX_NOTE_LENGTH, and spaces at either end count towards it.
 */
export function NoteField({ name, label, placeholder }: Named & { placeholder: string }) {
  const { field, fieldState } = useController({ name })
  return (
    <Field label={label} error={fieldState.error?.message}>
      <Textarea {...field} rows={2} maxLength={MAX_NOTE_LENGTH} placeholder={placeholder} />
    </Field>
  )
}
