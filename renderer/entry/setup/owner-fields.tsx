import { Building2, UserRound } from "lucide-react"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Input } from "../../shell/kit/fields/input.tsx"
import { PasswordInput } from "../../shell/kit/fields/password-input.tsx"
import { SectionHeader } from "../../shell/kit/sections/section-header.tsx"
import { ErrorBanner } from "../entry-frame.tsx"
import { PASSWORD_RULES } from "../password-rules.ts"
import type { OwnerForm } from "./use-owner-form.ts"

const RULES = PASSWORD_RULES.map(({ label }) => label).join(" · ")

export function OwnerFields({
  form,
  hasAccount = false,
  passwordNote,
}: {
  form: Pick<OwnerForm, "register" | "errors" | "setupError" | "clearError">
  /** The owner has an account, whose password may be older than these rules. */
  hasAccount?: boolean
  passwordNote?: string
}) {
  const { register, errors, setupError, clearError } = form
  const clearing = { onChange: clearError }
  return (
    <>
      <section aria-labelledby="business" className="grid gap-3">
        <SectionHeader id="business" icon={Building2} title="Negocio" />
        <Field label="Nombre del negocio" error={errors.company_name?.message}>
          <Input autoFocus placeholder="Mi Negocio" {...register("company_name", clearing)} />
        </Field>
      </section>
      <section aria-labelledby="administrator" className="grid gap-3">
        <SectionHeader id="administrator" icon={UserRound} title="Administrador" />
        <div className="grid grid-cols-2 items-start gap-3">
          <Field label="Nombre" error={errors.name?.message}>
            <Input placeholder="Marcela" {...register("name", clearing)} />
          </Field>
          <Field label="Apellido" error={errors.lastname?.message}>
            <Input placeholder="Ríos" {...register("lastname", clearing)} />
          </Field>
        </div>
        <Field label="Correo electrónico" error={errors.email?.message}>
          <Input type="email" placeholder="admin@minegocio.com" {...register("email", clearing)} />
        </Field>
        <div className="grid grid-cols-2 items-start gap-3">
          <Field label="Contraseña" hint={!hasAccount && RULES} error={errors.password?.message}>
            <PasswordInput autoComplete="new-password" {...register("password")} />
          </Field>
          <Field label="Confirmar contraseña" hint={passwordNote} error={errors.confirmPassword?.message}>
            <PasswordInput autoComplete="new-password" {...register("confirmPassword")} />
          </Field>
        </div>
      </section>
      <ErrorBanner text={setupError.message} />
    </>
  )
}
