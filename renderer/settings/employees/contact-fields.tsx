import { optionalEmail, optionalText, requiredText } from "../../shell/forms/contact-rules.ts"
import { TextAreaField, TextField } from "../../shell/forms/form-fields.tsx"
import type { Contact } from "./employee-service.ts"

export const contactRules = {
  name: requiredText("El nombre es obligatorio"),
  phone: optionalText,
  email: optionalEmail,
  address: optionalText,
} satisfies Record<keyof Contact, unknown>

/** How to reach an employee. */
export const EmployeeFormFields = () => (
  <>
    <TextField name="name" label="Nombre completo" required placeholder="Nombre del empleado" />
    <div className="grid grid-cols-2 items-start gap-3">
      <TextField name="phone" label="Teléfono" placeholder="Número de teléfono" />
      <TextField name="email" type="email" label="Correo electrónico" placeholder="ana@minegocio.com" />
    </div>
    <TextAreaField
      name="address"
      label="Dirección"
      rows={2}
      className="resize-none"
      placeholder="Dirección del empleado"
    />
  </>
)
