import { type DefaultValues, type FieldErrors, type FieldValues, useForm } from "react-hook-form"

/** What is wrong with a form, by field. */
export type Messages<Values> = { [Name in keyof Values]?: string }

export const MAX_NOTE_LENGTH = 500

export const tooLong = (text: string, limit: number) =>
  text.trim().length > limit ? `Máximo ${limit} caracteres.` : undefined

/** A form whose rules look across its fields. They speak at the first submission, and from then on while typing. */
export const useRuledForm = <Values extends FieldValues>(
  validate: (values: Values) => Messages<Values>,
  startValues: Values,
) =>
  useForm<Values>({
    defaultValues: startValues as DefaultValues<Values>,
    shouldFocusError: false,
    resolver: (values) => {
      const faults = Object.entries(validate(values)).filter(([, message]) => message)
      if (faults.length === 0) return { values, errors: {} }
      const errors = Object.fromEntries(faults.map(([name, message]) => [name, { type: "rule", message }]))
      return { values: {}, errors: errors as FieldErrors<Values> }
    },
  })
