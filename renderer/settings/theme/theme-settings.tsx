/*
 * Offers the colour modes in a settings card and keeps no state itself; the choosing is left to
 * `ThemeOptions`.
 */
import { Palette } from "lucide-react"
import { ThemeOptions } from "../../shell/user-menu/theme-options.tsx"
import { SettingsCard } from "../settings-card.tsx"

export const ThemeSettings = () => (
  <SettingsCard
    icon={Palette}
    title="Apariencia"
    description="Selecciona el modo de color que prefieras para toda la aplicación."
  >
    <ThemeOptions />
  </SettingsCard>
)
