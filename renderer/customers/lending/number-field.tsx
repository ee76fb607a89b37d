import { useController } from "react-hook-form"
import { Field } from "../../shell/kit/fields/field.tsx"
import { TypedNumber, type TypedNumberProps } from "../../shell/kit/fields/typed-number.tsx"

/** A number that may be missing, which is not the same as 0: there are loans without interest. */
export function NumberField({
  name,
  label,
  hint,
  ...props
}: Omit<TypedNumberProps, "value" | "onType"> & { name: string; label: string; hint?: string }) {
  const { field, fieldState } = useController({ name })
  return (
    <Field label={label} hint={hint} error={fieldState.error?.message}>
      <TypedNumber name={name} value={field.value} onType={field.onChange} {...props} />
    </Field>
  )
}
