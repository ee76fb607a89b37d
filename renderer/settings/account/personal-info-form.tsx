import { UserRound } from "lucide-react"
import { z } from "zod"
import type { AccountRecord } from "../../../common/access/account.ts"
import { EMAIL_RE } from "../../../common/email-address.ts"
import { TextField } from "../../shell/forms/form-fields.tsx"
import type { OpenRecord } from "../../shell/forms/record-form.tsx"
import { toast } from "../../shell/kit/layers/alerts.tsx"
import { refresh } from "../../shell/operations/refresh.ts"
import { SettingsCard } from "../settings-card.tsx"
import { SettingsForm } from "../settings-form.tsx"
import { followNewEmail, updateMe } from "./account-service.ts"

const personalInfoSchema = z.object({
  name: z.string().trim().min(1, "El nombre es obligatorio."),
  lastname: z.string().trim().min(1, "El apellido es obligatorio."),
  email: z.string().trim().regex(EMAIL_RE, "El correo electrónico no es válido."),
})

const toValues = ({ name, lastname, email }: AccountRecord) => ({ name, lastname, email })

export const PersonalInfoForm = ({ record }: { record: OpenRecord<AccountRecord> }) => (
  <SettingsCard
    icon={UserRound}
    title="Información personal"
    description="Actualiza tu nombre y correo de acceso"
  >
    <SettingsForm
      record={record}
      schema={personalInfoSchema}
      toValues={toValues}
      save={async (values, { email }) => {
        const saved = await updateMe(values)
        // The account has changed, even where this can't be stored.
        if (saved.email !== email) await followNewEmail(email, saved.email).catch(() => {})
        toast.fire({ icon: "success", title: "Perfil actualizado" })
        // The rest of the window shows the name too.
        refresh(["profile"])
        return saved
      }}
      failed="No se pudo actualizar el perfil"
      submitLabel="Guardar cambios"
      busyLabel="Guardando..."
      className="two-columns"
    >
      <TextField name="name" label="Nombre" required placeholder="Ana" />
      <TextField name="lastname" label="Apellido" required placeholder="Gómez" />
      <div className="wide">
        <TextField
          name="email"
          type="email"
          label="Correo electrónico"
          required
          placeholder="ana@minegocio.com"
          hint="Lo usas para iniciar sesión. Debe ser único."
        />
      </div>
    </SettingsForm>
  </SettingsCard>
)
