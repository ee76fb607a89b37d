import type { SyntheticEvent } from "react"

const keepFromRow = (event: SyntheticEvent) => event.stopPropagation()

/** Selects a row without opening it: no click and no key on it reaches the row. */
export function RowCheckbox({
  checked,
  indeterminate = false,
  onChange,
  label,
}: {
  checked: boolean
  indeterminate?: boolean
  onChange: (checked: boolean) => void
  label: string
}) {
  return (
    <label className="row-check" onClick={keepFromRow} onKeyDown={keepFromRow}>
      <input
        type="checkbox"
        className="check"
        aria-label={label}
        checked={checked}
        ref={(box) => {
          if (box) box.indeterminate = indeterminate
        }}
        onChange={(event) => onChange(event.target.checked)}
      />
    </label>
  )
}
