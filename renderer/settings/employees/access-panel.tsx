import { Clock, KeyRound } from "lucide-react"
import { useId } from "react"
import { z } from "zod"
import type { EmployeeRecord } from "../../../common/access/staff.ts"
import { bridge } from "../../shell/bridge.ts"
import { alertFailure } from "../../shell/forms/alert-failure.ts"
import { requiredText } from "../../shell/forms/contact-rules.ts"
import { TextField } from "../../shell/forms/form-fields.tsx"
import { RecordRead } from "../../shell/forms/record-form.tsx"
import { useRunning } from "../../shell/forms/use-running.ts"
import { Cut } from "../../shell/kit/cut.tsx"
import { Switch } from "../../shell/kit/fields/switch.tsx"
import { Spinner } from "../../shell/kit/spinner.tsx"
import { usePermissions } from "../../shell/profile/permissions.ts"
import { getEmployee } from "../../shell/staff/employees.ts"
import { PasswordField } from "../password-field.tsx"
import { RoleSelector } from "../roles/role-selector.tsx"
import { holdsAll, useRoleHint } from "../roles/role-service.ts"
import { SettingsCard } from "../settings-card.tsx"
import { SettingsForm } from "../settings-form.tsx"
import { isPasswordLongEnough, PASSWORD_TOO_SHORT, USERNAME_MISSING } from "./credential-rules.ts"
import {
  type EmployeePanelProps,
  giveRole,
  keysOf,
  toggleLogin,
  updateCredentials,
  wayToMoney,
} from "./employee-service.ts"
import { LastLogin } from "./last-login.tsx"

export const ABOVE_YOU = "Solo puede cambiarlo quien tenga todos los permisos de este empleado."

/** How an employee signs in, and what the role lets them do. */
export function EmployeeAccessPanel({ employee, role, readOnly }: EmployeePanelProps) {
  const [isRunning, run] = useRunning()
  const isAboveMe = !holdsAll(usePermissions(), keysOf(employee, role))
  return (
    <SettingsCard
      icon={KeyRound}
      title="Acceso al sistema"
      description="Configura las credenciales y el inicio de sesión del empleado"
    >
      <SignInState employee={employee} run={run} disabled={isRunning || readOnly || isAboveMe} />
      <RoleChoice employee={employee} disabled={readOnly || isAboveMe} />
      {isAboveMe && <p className="quiet text-sm">{ABOVE_YOU}</p>}
      <CredentialsForm employee={employee} run={run} disabled={isRunning || readOnly || isAboveMe} />
    </SettingsCard>
  )
}

type Run = ReturnType<typeof useRunning>[1]

function SignInState({
  employee: { id, name, username, has_credentials, login_enabled, last_login },
  run,
  disabled,
}: {
  employee: EmployeeRecord
  run: Run
  disabled: boolean
}) {
  const handleToggleLogin = async () => {
    const { dialog } = bridge()
    const verb = login_enabled ? "inhabilitar" : "habilitar"
    try {
      const left = login_enabled && wayToMoney(await getEmployee(id))
      const question = `¿Desea ${verb} el inicio de sesión para ${name}?${left ? ` ${left}` : ""}`
      if (!(await dialog.confirm(question, "Confirmar acción"))) return
      await toggleLogin(id, !login_enabled)
      const state = login_enabled ? "inhabilitado" : "habilitado"
      await dialog.alert(`Inicio de sesión ${state} correctamente`, "info", "Cambios guardados")
    } catch (failure) {
      await alertFailure(failure, "Error al cambiar el estado de sesión")
    }
  }
  return (
    <div className="sign-in-state">
      <div>
        <Cut as="strong" text={name} />
        <p className="quiet text-sm">
          {has_credentials ? `Usuario actual: ${username}` : "Sin credenciales configuradas"}
        </p>
      </div>
      {has_credentials && (
        <span className="flex items-center gap-2 text-sm">
          {login_enabled ? "Activo" : "Inactivo"}
          <Switch
            aria-label="Inicio de sesión"
            checked={login_enabled}
            disabled={disabled}
            onCheckedChange={() => run(handleToggleLogin)}
          />
        </span>
      )}
      <p>
        <Clock aria-hidden />
        Última conexión: <LastLogin at={last_login} />
      </p>
    </div>
  )
}

function RoleChoice({
  employee: { id, role_id, login_enabled },
  disabled,
}: {
  employee: EmployeeRecord
  disabled: boolean
}) {
  const titleId = useId()
  const hint = useRoleHint(role_id)
  const [isChanging, run] = useRunning()
  const handleRoleChange = async (roleId: number | null) => {
    try {
      await giveRole(id, roleId)
      await bridge().dialog.alert("Rol actualizado correctamente", "info", "Cambios guardados")
    } catch (failure) {
      await alertFailure(failure, "Error al actualizar el rol")
    }
  }
  return (
    <section className="grid gap-2" aria-labelledby={titleId}>
      <header className="flex items-start justify-between">
        <div>
          <h3 id={titleId} className="font-semibold text-sm">
            Rol asignado
          </h3>
          <p className="quiet text-sm">{hint}</p>
        </div>
        {isChanging && <Spinner label="Cambiando el rol" />}
      </header>
      <RoleSelector
        value={role_id}
        onChange={(roleId) => run(() => handleRoleChange(roleId))}
        disabled={disabled || isChanging || !login_enabled}
      />
      {!login_enabled && (
        <p className="quiet text-sm">Habilita el acceso al sistema para poder asignar un rol.</p>
      )}
    </section>
  )
}

const credentialsSchema = (hasCredentials: boolean) =>
  z.object({
    username: requiredText(USERNAME_MISSING),
    password: z
      .string()
      .refine((typed) => (hasCredentials && !typed) || isPasswordLongEnough(typed), PASSWORD_TOO_SHORT),
  })

const toCredentials = ({ username }: EmployeeRecord) => ({ username: username ?? "", password: "" })

const SCHEMAS = { first: credentialsSchema(false), next: credentialsSchema(true) }

function CredentialsForm({
  employee: { id, has_credentials },
  run,
  disabled,
}: {
  employee: EmployeeRecord
  run: Run
  disabled: boolean
}) {
  return (
    <RecordRead read={() => getEmployee(id)} what="las credenciales">
      {(record) => (
        <section className="grid gap-3 border-t pt-4" aria-label="Credenciales">
          <h3 className="font-semibold text-sm">
            {has_credentials ? "Actualizar credenciales" : "Configurar credenciales"}
          </h3>
          <SettingsForm
            record={record}
            schema={has_credentials ? SCHEMAS.next : SCHEMAS.first}
            toValues={toCredentials}
            save={async ({ username, password }, stored) => {
              await run(() => updateCredentials(id, { username, ...(password && { password }) }))
              await bridge().dialog.alert(
                "Credenciales actualizadas correctamente",
                "info",
                "Cambios guardados",
              )
              return { ...stored, username }
            }}
            failed="Error al actualizar credenciales"
            failsInPlace
            savesUnchanged
            submitLabel="Guardar credenciales"
            disabled={disabled}
            className="two-columns"
          >
            <TextField name="username" label="Usuario" required placeholder="Nombre de usuario" />
            <PasswordField
              name="password"
              label="Contraseña"
              required={!has_credentials}
              autoComplete="new-password"
              placeholder={has_credentials ? "Dejar vacío para no cambiarla" : "Mínimo 8 caracteres"}
              hint={
                has_credentials
                  ? "Solo se actualizará si escribes una nueva (mínimo 8 caracteres)."
                  : undefined
              }
            />
          </SettingsForm>
        </section>
      )}
    </RecordRead>
  )
}
