import { Plus } from "lucide-react"
import { useRef } from "react"
import { flushSync } from "react-dom"
import { useFieldArray, useFormState } from "react-hook-form"
import { Button } from "../../shell/kit/button.tsx"
import type { ComboValues } from "./product-schemas.ts"

/** The price levels or the lines of a recipe: at least one entry, at most `max`. */
export function useFormList(
  name: "prices" | "components",
  { max, addLabel, fresh }: { max: number; addLabel: string; fresh: object },
) {
  const { fields, append, remove } = useFieldArray({ name })
  const refusal = useFormState<ComboValues>({ name }).errors[name]
  const problem = refusal?.root?.message ?? refusal?.message
  const adder = useRef<HTMLButtonElement>(null)

  const removeAt = (index: number) => {
    flushSync(() => remove(index))
    // The pressed button is gone; the keyboard stays in the list.
    adder.current?.focus()
  }

  return {
    entries: fields.map(({ id }, index) => ({
      key: id,
      index,
      onRemove: fields.length > 1 ? () => removeAt(index) : undefined,
    })),
    addButton: (
      <Button
        ref={adder}
        variant="outline"
        size="sm"
        className="justify-self-start"
        disabled={fields.length >= max}
        onClick={() => append(fresh, { shouldFocus: false })}
      >
        <Plus aria-hidden />
        {addLabel}
      </Button>
    ),
    /** What the schema says of the list as a whole. */
    problem: problem && (
      <p role="alert" className="is-bad text-xs font-medium">
        {problem}
      </p>
    ),
  }
}
