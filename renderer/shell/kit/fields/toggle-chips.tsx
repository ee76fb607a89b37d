import { Check, type LucideIcon } from "lucide-react"
import type { ReactNode } from "react"
import { joinClasses } from "../join-classes.ts"

/** Any number of choices among many, side by side as `ToggleChip`s. */
export const ToggleChips = ({
  ariaLabel,
  className,
  children,
}: {
  ariaLabel: string
  className?: string
  children: ReactNode
}) => (
  <fieldset className={joinClasses("toggle-chips", className)} aria-label={ariaLabel}>
    {children}
  </fieldset>
)

export const ToggleChip = ({
  isOn,
  onClick,
  label,
  isPlaceholder = false,
  icon: Icon,
  count,
  disabled,
}: {
  isOn: boolean
  onClick: () => void
  label: string
  /** The choice of whatever has no name of its own: "Sin categoría". */
  isPlaceholder?: boolean
  icon?: LucideIcon
  count?: ReactNode
  disabled?: boolean
}) => (
  <button type="button" aria-pressed={isOn} title={label} disabled={disabled} onClick={onClick}>
    {isOn ? <Check aria-hidden /> : Icon && <Icon aria-hidden />}
    <span className={joinClasses("cut", isPlaceholder && !isOn && "pr-px italic")}>{label}</span>
    {count !== undefined && <small>{count}</small>}
  </button>
)
