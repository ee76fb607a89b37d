/*
 * Ties a password input to the surrounding react-hook-form by its name and shows its validation
 * error.
 */
import type { ComponentProps } from "react"
import { useController } from "react-hook-form"
import { Field } from "../shell/kit/fields/field.tsx"
import { PasswordInput } from "../shell/kit/fields/password-input.tsx"

export function PasswordField({
  name,
  label,
  hint,
  required = true,
  ...props
}: ComponentProps<typeof PasswordInput> & { name: string; label: string; hint?: string | false }) {
  // No control is passed, so this must be rendered inside a FormProvider.
  const { field, fieldState } = useController({ name })
  return (
    <Field label={label} required={required} hint={hint} error={fieldState.error?.message}>
      <PasswordInput {...field} {...props} />
    </Field>
  )
}
