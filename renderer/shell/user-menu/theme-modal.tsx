import { Check, Moon, Sun } from "lucide-react"
import type { ColorMode } from "../../../common/machine/app-mode.ts"
import { useColorMode } from "../colour-mode.ts"
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from "../kit/layers/dialog.tsx"

const OPTIONS: { value: ColorMode; label: string; description: string; icon: typeof Sun }[] = [
  { value: "white", label: "Claro", description: "Fondo blanco con texto oscuro.", icon: Sun },
  { value: "dark", label: "Oscuro", description: "Fondo oscuro con texto claro.", icon: Moon },
]

export function ThemeModal({ open, onClose }: { open: boolean; onClose: () => void }) {
  const { colorMode, setColorMode } = useColorMode()
  return (
    <Dialog open={open} onOpenChange={(isOpen) => !isOpen && onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Tema de la aplicación</DialogTitle>
          <DialogDescription>
            Selecciona el modo que prefieras. El cambio se aplica solo a este equipo.
          </DialogDescription>
        </DialogHeader>
        <div className="theme-options">
          {OPTIONS.map(({ value, label, description, icon: Icon }) => (
            <button
              key={value}
              type="button"
              aria-pressed={colorMode === value}
              onClick={() => {
                setColorMode(value)
                onClose()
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
      </DialogContent>
    </Dialog>
  )
}
