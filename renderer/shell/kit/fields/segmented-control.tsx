import { RadioGroup } from "radix-ui"
import type { ReactNode } from "react"
import { joinClasses } from "../join-classes.ts"
import { moveAtOnce } from "../move-at-once.ts"
import { SteadyWords } from "../steady-words.tsx"

/** One choice among a few. A `value` that is no option leaves all of them unmarked. */
export function SegmentedControl<Value extends string>({
  options,
  value,
  onChange,
  ariaLabel,
  size = "default",
  className,
}: {
  options: readonly { value: Value; label: ReactNode }[]
  value: string | undefined
  onChange: (value: Value) => void
  ariaLabel: string
  size?: "default" | "sm"
  className?: string
}) {
  return (
    <RadioGroup.Root
      className={joinClasses("seg", size === "sm" && "sm", className)}
      aria-label={ariaLabel}
      orientation="horizontal"
      value={value ?? ""}
      onKeyDownCapture={moveAtOnce}
    >
      {options.map((option) => (
        <RadioGroup.Item
          key={option.value}
          value={option.value}
          // What hangs on the choice, such as an account, stays when the chosen one is pressed again.
          onClick={() => option.value !== value && onChange(option.value)}
        >
          <SteadyWords>{option.label}</SteadyWords>
        </RadioGroup.Item>
      ))}
    </RadioGroup.Root>
  )
}
