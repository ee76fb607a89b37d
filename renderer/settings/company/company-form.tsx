import { Building2 } from "lucide-react"
import { z } from "zod"
import type { CompanyRecord } from "../../../common/access/business.ts"
import { EMAIL_RE } from "../../../common/email-address.ts"
import { TextField } from "../../shell/forms/form-fields.tsx"
import { RecordRead } from "../../shell/forms/record-form.tsx"
import { getCompany } from "../../shell/profile/company-features.ts"
import { SettingsCard } from "../settings-card.tsx"
import { SettingsForm } from "../settings-form.tsx"
import { updateCompany } from "./company-service.ts"

const companySchema = z.object({
  name: z.string().trim().min(1, "El nombre es obligatorio"),
  document_number: z.string(),
  email: z.string().refine((email) => !email || EMAIL_RE.test(email), "Correo electrónico inválido"),
  phone_number: z.string(),
  address: z.string(),
})

const toValues = (company: CompanyRecord) => ({
  name: company.name,
  document_number: company.document_number ?? "",
  email: company.email ?? "",
  phone_number: company.phone_number ?? "",
  address: company.address ?? "",
})

export const CompanyForm = () => (
  <SettingsCard
    icon={Building2}
    title="Datos del negocio"
    description="Encabezan los tickets impresos y los informes."
  >
    <RecordRead read={getCompany} what="la información del negocio">
      {(record) => (
        <SettingsForm
          record={record}
          schema={companySchema}
          toValues={toValues}
          save={(values, { id }) => updateCompany(id, values)}
          submitLabel="Guardar Cambios"
          busyLabel="Guardando..."
          className="two-columns"
        >
          <TextField name="name" label="Nombre del Negocio" required placeholder="Ej: Mi Negocio S.A.S" />
          <TextField name="document_number" label="Número de Documento" placeholder="900123456-7" />
          <TextField
            name="email"
            type="email"
            label="Correo Electrónico"
            placeholder="contacto@minegocio.com"
          />
          <TextField name="phone_number" label="Número de Teléfono" placeholder="+57 300 123 4567" />
          <div className="wide">
            <TextField name="address" label="Dirección" placeholder="Calle 10 # 5-23, Centro" />
          </div>
        </SettingsForm>
      )}
    </RecordRead>
  </SettingsCard>
)
