/*
 * Offers the colour modes as toggle buttons and marks the current one, which it reads from
 * `useColorMode`. A press sets the mode there and then tells the caller, if it wants to know.
 */
import { Check, Moon, Sun } from "lucide-react"
import type { ColorMode } from "../../../common/machine/app-mode.ts"
import { useColorMode } from "../colour-mode.ts"

/**
 * `value` is both the mode that is set and a class name on the preview, so the styles depend on it
 * too.
 */
const OPTIONS: { value: ColorMode; label: string; description: string; icon: typeof Sun }[] = [
  { value: "white", label: "Claro", description: "Fondo blanco con texto oscuro.", icon: Sun },
  { value: "dark", label: "Oscuro", description: "Fondo oscuro con texto claro.", icon: Moon },
]

/** One card for each colour mode; a press sets it. */
export function ThemeOptions({ onChosen }: { onChosen?: () => void }) {
  const { colorMode, setColorMode } = useColorMode()
  return (
    <div className="theme-options">
      {OPTIONS.map(({ value, label, description, icon: Icon }) => (
        <button
          key={value}
          type="button"
          aria-pressed={colorMode === value}
          onClick={() => {
            // Pressing the current mode also reaches `onChosen`, so a dialog around the cards
            // closes either way.
            setColorMode(value)
            onChosen?.()
          }}
        >
          <span className={`theme-preview ${value}`} aria-hidden>
            <i />
            <i />
            <i />
          </span>
          <strong>
            <Icon aria-hidden />
            {label}
          </strong>
          <small>{description}</small>
          {colorMode === value && <Check className="chosen" aria-hidden />}
        </button>
      ))}
    </div>
  )
}
