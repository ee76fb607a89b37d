/*
 * Offers the preset colours and icons of role-look as rows of toggle buttons. Neither picker keeps
 * a choice of its own: the value comes in, and a click reports the table's key.
 */
import { Check } from "lucide-react"
import { ROLE_COLOR_PRESETS, ROLE_ICONS } from "./role-look.ts"

export const ColorPicker = ({ value, onChange }: { value: string; onChange: (color: string) => void }) => (
  <fieldset className="role-colors" aria-label="Color">
    {Object.entries(ROLE_COLOR_PRESETS).map(([color, name]) => {
      // Stored hex may have capitals, the presets have none. A colour outside the presets marks no
      // button.
      const isChosen = color === value.toLowerCase()
      return (
        <button
          key={color}
          type="button"
          aria-label={name}
          title={name}
          aria-pressed={isChosen}
          style={{ background: color }}
          onClick={() => onChange(color)}
        >
          {isChosen && <Check aria-hidden />}
        </button>
      )
    })}
  </fieldset>
)

export const IconPicker = ({
  value,
  color,
  onChange,
}: {
  /**
   * The stored key, compared as it is: an unknown one marks no button, even though badges draw the
   * default icon for it.
   */
  value: string
  /** As it is drawn. */
  color: string
  onChange: (icon: string) => void
}) => (
  <fieldset className="role-icons" aria-label="Ícono">
    {Object.entries(ROLE_ICONS).map(([key, [Icon, name]]) => (
      <button
        key={key}
        type="button"
        aria-label={name}
        title={name}
        aria-pressed={key === value}
        style={key === value ? { color, background: `${color}1a` } : undefined}
        onClick={() => onChange(key)}
      >
        <Icon aria-hidden />
      </button>
    ))}
  </fieldset>
)
