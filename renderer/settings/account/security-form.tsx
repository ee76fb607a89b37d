import { KeyRound, Lock } from "lucide-react"
import { z } from "zod"
import { NOT_RECOVERABLE } from "../../entry/password-rules.ts"
import { NOTHING_STORED } from "../../shell/forms/record-form.tsx"
import { toast } from "../../shell/kit/layers/alerts.tsx"
import { useAppMode } from "../../shell/profile/app-mode.ts"
import { PasswordField } from "../password-field.tsx"
import { SettingsCard } from "../settings-card.tsx"
import { SettingsForm } from "../settings-form.tsx"
import { changePassword } from "./account-service.ts"

const securitySchema = z
  .object({
    current_password: z.string().min(1, "Escribe tu contraseña actual."),
    new_password: z.string().min(8, "La nueva contraseña debe tener al menos 8 caracteres."),
    confirm_password: z.string().min(1, "Repite la nueva contraseña."),
  })
  .refine((typed) => typed.confirm_password === typed.new_password, {
    path: ["confirm_password"],
    message: "La nueva contraseña y su confirmación no coinciden.",
  })
  .refine((typed) => typed.new_password !== typed.current_password, {
    path: ["new_password"],
    message: "La nueva contraseña debe ser distinta a la actual.",
  })

const EMPTY = { current_password: "", new_password: "", confirm_password: "" }

export function SecurityForm() {
  const mode = useAppMode()
  return (
    <SettingsCard icon={Lock} title="Seguridad" description="Cambia tu contraseña de acceso">
      <SettingsForm
        record={NOTHING_STORED}
        schema={securitySchema}
        toValues={() => EMPTY}
        save={async (passwords) => {
          await changePassword(passwords)
          toast.fire({ icon: "success", title: "Contraseña actualizada" })
        }}
        failed="No se pudo cambiar la contraseña"
        submitIcon={KeyRound}
        submitLabel="Cambiar contraseña"
        busyLabel="Actualizando..."
        savesUnchanged
        className="two-columns"
      >
        <div className="wide">
          <PasswordField
            name="current_password"
            label="Contraseña actual"
            autoComplete="current-password"
            placeholder="Tu contraseña actual"
          />
        </div>
        <PasswordField
          name="new_password"
          label="Nueva contraseña"
          autoComplete="new-password"
          placeholder="Mínimo 8 caracteres"
          hint={mode && mode !== "cloud" && NOT_RECOVERABLE}
        />
        <PasswordField
          name="confirm_password"
          label="Confirmar contraseña"
          autoComplete="new-password"
          placeholder="Repite la nueva contraseña"
        />
      </SettingsForm>
    </SettingsCard>
  )
}
