import { useWatch } from "react-hook-form"
import type { EmployeeRecord } from "../../../common/access/staff.ts"
import { normalizeName } from "../../../common/catalogue/names.ts"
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
export const EmployeeFormFields = ({ employee }: { employee?: EmployeeRecord }) => (
  <>
    <NameField employee={employee} />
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

function NameField({ employee }: { employee: EmployeeRecord | undefined }) {
  const typed = normalizeName(useWatch({ name: "name" }))
  const stored = normalizeName(employee?.name ?? "")
  // Who completes, shortens or accents a name means the same person, and without an account there are no sales yet.
  const isOther = employee?.user_id != null && !typed.startsWith(stored) && !stored.startsWith(typed)
  return (
    <TextField
      name="name"
      label="Nombre completo"
      required
      placeholder="Nombre del empleado"
      hint={
        isOther
          ? `¿Es otra persona? Crea un empleado nuevo: este conserva las ventas y la caja de ${employee.name}.`
          : undefined
      }
    />
  )
}
