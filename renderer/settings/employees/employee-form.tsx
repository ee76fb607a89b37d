import { KeyRound, ShieldCheck, UserPlus } from "lucide-react"
import { useController, useWatch } from "react-hook-form"
import { z } from "zod"
import { findDefaultRole } from "../../../common/access/staff.ts"
import { DialogForm, FormDialog } from "../../shell/forms/form-dialog.tsx"
import { SwitchField, TextField, useSchemaForm } from "../../shell/forms/form-fields.tsx"
import { createFormStore } from "../../shell/forms/form-store.ts"
import { Field } from "../../shell/kit/fields/field.tsx"
import { PasswordField } from "../password-field.tsx"
import { RoleSelector } from "../roles/role-selector.tsx"
import { useRoleHint, useRoles } from "../roles/role-service.ts"
import { contactRules, EmployeeFormFields } from "./contact-fields.tsx"
import { isPasswordLongEnough, PASSWORD_TOO_SHORT, USERNAME_MISSING } from "./credential-rules.ts"
import { createEmployee } from "./employee-service.ts"

export const useEmployeeFormStore = createFormStore()

const employeeSchema = z
  .object({
    ...contactRules,
    login_enabled: z.boolean(),
    username: z.string().trim(),
    password: z.string(),
    role_id: z.number().nullable(),
  })
  .refine(({ login_enabled, username }) => !login_enabled || username, {
    path: ["username"],
    message: USERNAME_MISSING,
  })
  .refine(({ login_enabled, password }) => !login_enabled || isPasswordLongEnough(password), {
    path: ["password"],
    message: PASSWORD_TOO_SHORT,
  })

const EMPTY = {
  name: "",
  phone: "",
  email: "",
  address: "",
  login_enabled: false,
  username: "",
  password: "",
  role_id: null,
}

/** Takes somebody on, with or without a way into the system. */
export const EmployeeForm = () => (
  <FormDialog
    store={useEmployeeFormStore()}
    title={
      <span className="flex items-center gap-2">
        <UserPlus aria-hidden />
        Nuevo Empleado
      </span>
    }
  >
    <NewEmployeeFields />
  </FormDialog>
)

function NewEmployeeFields() {
  const store = useEmployeeFormStore()
  const form = useSchemaForm(employeeSchema, EMPTY)
  const isLoginOn = useWatch({ control: form.control, name: "login_enabled" })
  return (
    <DialogForm
      store={store}
      form={form}
      onSubmit={({ username, password, ...employee }) =>
        store.save(
          () => createEmployee({ ...employee, ...(employee.login_enabled && { username, password }) }),
          "No se pudo crear el empleado",
        )
      }
      submitLabel="Crear"
    >
      <EmployeeFormFields />
      <section className="access-box" aria-label="Acceso al sistema">
        <ShieldCheck aria-hidden />
        <SwitchField name="login_enabled" title="Acceso al sistema" hint="Permitir inicio de sesión" />
      </section>
      {isLoginOn && (
        <section className="credentials-box" aria-label="Credenciales de acceso">
          <h3>
            <KeyRound aria-hidden />
            Credenciales de acceso
          </h3>
          <div className="grid grid-cols-2 items-start gap-3">
            <TextField name="username" label="Usuario" required placeholder="Nombre de usuario" />
            <PasswordField
              name="password"
              label="Contraseña"
              autoComplete="new-password"
              placeholder="Contraseña"
              hint="Mínimo 8 caracteres"
            />
          </div>
          <RoleField />
        </section>
      )}
    </DialogForm>
  )
}

function RoleField() {
  const { field } = useController({ name: "role_id" })
  const { roles } = useRoles()
  // Whoever is let in without a role is given this one.
  const given = findDefaultRole(roles)
  return (
    <Field label="Rol" hint={useRoleHint(field.value, given?.permissions)}>
      <RoleSelector value={field.value} onChange={field.onChange} keysWithoutRole={given?.permissions} />
    </Field>
  )
}
