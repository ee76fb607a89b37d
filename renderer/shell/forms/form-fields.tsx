import { zodResolver } from "@hookform/resolvers/zod"
import { type ComponentProps, type ReactNode, useId, useRef } from "react"
import { type DefaultValues, type FieldValues, useController, useForm } from "react-hook-form"
import type { z } from "zod"
import { roundToDecimals } from "../../../common/amounts.ts"
import { Choices, RadioCards } from "../kit/fields/choices.tsx"
import { DayField } from "../kit/fields/day-input.tsx"
import { Field, useFieldControl } from "../kit/fields/field.tsx"
import { Input, Textarea } from "../kit/fields/input.tsx"
import { Switch } from "../kit/fields/switch.tsx"
import { TypedNumber, type TypedNumberProps } from "../kit/fields/typed-number.tsx"
import { joinClasses } from "../kit/join-classes.ts"

/** Filled once, when it mounts: no later answer of the server overwrites what is typed. */
export const useSchemaForm = <Values extends FieldValues>(
  schema: z.ZodType<Values, Values>,
  startValues: DefaultValues<Values>,
  /** "onSubmit" where rules look across fields: until then, another field can still make an entry right. */
  mode: "onChange" | "onSubmit" | "onTouched" = "onChange",
) =>
  useForm<Values>({
    resolver: zodResolver(schema),
    defaultValues: startValues,
    mode,
    shouldFocusError: false,
  })

export function TextField({
  name,
  label,
  required,
  hint,
  warning,
  ...props
}: ComponentProps<"input"> & {
  name: string
  label: string
  hint?: string
  /** What is wrong with an entry that the schema accepts. */
  warning?: string
}) {
  const { field, fieldState } = useController({ name })
  return (
    <Field label={label} required={required} hint={hint} error={fieldState.error?.message ?? warning}>
      <Input {...field} {...props} />
    </Field>
  )
}

/** A day as "YYYY-MM-DD". */
export function DateField({
  name,
  label,
  required,
  hint,
  max,
}: {
  name: string
  label: string
  required?: boolean
  hint?: string
  /** The last day on offer. */
  max?: string
}) {
  const { field, fieldState } = useController({ name })
  const { onChange, ...control } = field
  return (
    <Field label={label} required={required} hint={hint} error={fieldState.error?.message}>
      <DayField max={max} onDayChange={onChange} {...control} />
    </Field>
  )
}

export function TextAreaField({
  name,
  label,
  required,
  ...props
}: ComponentProps<"textarea"> & { name: string; label: string }) {
  const { field, fieldState } = useController({ name })
  return (
    <Field label={label} required={required} error={fieldState.error?.message}>
      <Textarea {...field} {...props} />
    </Field>
  )
}

/** A number for which 0 and an empty field are the same. Typed as it was shown, it is what it was, with all its decimals. */
export function AmountInput({
  value,
  onType,
  ...props
}: Omit<TypedNumberProps, "value" | "onType"> & { value: number; onType: (value: number) => void }) {
  const given = useRef(value)
  const typed = useRef<number>(undefined)
  if (value !== typed.current) given.current = value
  const shown = props.decimalScale ? roundToDecimals(given.current, props.decimalScale) : given.current
  const countsAs = (typed?: number | null) => (typed && typed === shown ? given.current : (typed ?? 0))
  return (
    <TypedNumber
      placeholder="0"
      value={value || null}
      countsAs={countsAs}
      onType={(number) => {
        typed.current = countsAs(number)
        onType(typed.current)
      }}
      {...props}
    />
  )
}

export function AmountField({
  name,
  label,
  hint,
  warning,
  ...props
}: Omit<TypedNumberProps, "value" | "onType"> & {
  name: string
  label: string
  hint?: string
  /** What is wrong with an amount that the schema accepts. */
  warning?: string
}) {
  const { field, fieldState } = useController({ name })
  return (
    <Field label={label} required hint={hint} error={fieldState.error?.message ?? warning}>
      <AmountInput name={name} value={field.value} onType={field.onChange} {...props} />
    </Field>
  )
}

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

/** One of a few, each on a card of its own. */
export function RadioField({
  name,
  legend,
  options,
}: {
  name: string
  legend: string
  options: ComponentProps<typeof RadioCards>["options"]
}) {
  const { field } = useController({ name })
  return (
    <Choices legend={legend} className="required">
      <RadioCards {...field} options={options} />
    </Choices>
  )
}

/** What the form works out, in the place of a field. */
export const ComputedFigure = ({ isWarning, children }: { isWarning?: boolean; children: ReactNode }) => (
  <output
    aria-live="off"
    className={joinClasses("computed-figure", isWarning && "is-bad")}
    {...useFieldControl({})}
  >
    {children}
  </output>
)

interface SwitchTexts {
  title: ReactNode
  /** The name of the switch, where the title doesn't say what it does. */
  label?: string
  hint?: string
}

/** A switch at the right of what it switches. */
export function SwitchRow({
  title,
  label,
  hint,
  className,
  ...props
}: SwitchTexts & Omit<ComponentProps<typeof Switch>, "title">) {
  const id = useId()
  return (
    <div className={joinClasses("switch-field", className)}>
      <label htmlFor={id}>{title}</label>
      {hint && <small id={`${id}-hint`}>{hint}</small>}
      <Switch id={id} aria-label={label} aria-describedby={hint && `${id}-hint`} {...props} />
    </div>
  )
}

export function SwitchField({
  name,
  onSwitched,
  ...props
}: SwitchTexts & { name: string; disabled?: boolean; onSwitched?: (isOn: boolean) => void }) {
  const { field } = useController({ name })
  return (
    <SwitchRow
      name={name}
      checked={field.value}
      onCheckedChange={(isOn) => {
        field.onChange(isOn)
        onSwitched?.(isOn)
      }}
      {...props}
    />
  )
}
