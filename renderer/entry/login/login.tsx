import { Store } from "lucide-react"
import { useEffect, useState } from "react"
import { useNavigate } from "react-router"
import { hasSessionEnded } from "../../shell/http/force-logout.ts"
import { Alert } from "../../shell/kit/alert.tsx"
import { Button } from "../../shell/kit/button.tsx"
import { Field } from "../../shell/kit/fields/field.tsx"
import { Input } from "../../shell/kit/fields/input.tsx"
import { PasswordInput } from "../../shell/kit/fields/password-input.tsx"
import { useIsCloudMode } from "../../shell/profile/app-mode.ts"
import { ChangeModeButton } from "../../shell/profile/change-mode-button.tsx"
import { EntryFrame, EntryHeading, ErrorBanner } from "../entry-frame.tsx"
import { AccountPicker } from "./account-picker.tsx"
import { ForgotPasswordDialog } from "./forgot-password-dialog.tsx"
import { useLoginForm } from "./use-login-form.ts"
import { useRememberedAccounts } from "./use-remembered-accounts.ts"

export function Login() {
  const navigate = useNavigate()
  const isCloud = useIsCloudMode()
  const { accounts, loaded, forget } = useRememberedAccounts()
  const { register, setValue, setFocus, errors, isSubmitting, loginError, clearError, onSubmit } =
    useLoginForm()
  const [manualMode, setManualMode] = useState(false)
  const [picked, setPicked] = useState<string>()
  const [recovering, setRecovering] = useState(false)
  const selectedAccount = manualMode
    ? undefined
    : (accounts.find((account) => account === picked) ?? accounts[0])

  useEffect(() => setValue("username", selectedAccount ?? ""), [selectedAccount, setValue])

  const choose = (account: string | undefined) => {
    setManualMode(account === undefined)
    setPicked(account)
    clearError()
  }

  if (recovering) {
    return (
      <EntryFrame>
        <ForgotPasswordDialog initialEmail={selectedAccount} onClose={() => setRecovering(false)} />
      </EntryFrame>
    )
  }
  return (
    <EntryFrame>
      <EntryHeading icon={Store} title={selectedAccount ? "Bienvenido de nuevo" : "Bienvenido"}>
        {selectedAccount ? "Ingresa tu contraseña para continuar" : "Inicia sesión para continuar"}
      </EntryHeading>
      {hasSessionEnded() && (
        <Alert variant="warning">
          Tu sesión terminó. Inicia sesión de nuevo: si tenías abierta una venta o una compra nueva, te espera
          donde la dejaste.
        </Alert>
      )}
      {/* Drawn anew in each mode, so that the focus stands in the first field to fill. */}
      <form key={selectedAccount ? "account" : "manual"} noValidate onSubmit={onSubmit}>
        {selectedAccount ? (
          <AccountPicker
            accounts={accounts}
            selected={selectedAccount}
            onPick={(account) => {
              choose(account)
              setFocus("password")
            }}
            onForget={forget}
          />
        ) : (
          <Field label="Usuario" error={errors.username?.message}>
            <Input
              autoFocus
              className="lg"
              autoComplete="username"
              spellCheck={false}
              placeholder="Correo o nombre de usuario"
              {...register("username", { onChange: clearError })}
            />
          </Field>
        )}
        <Field label="Contraseña" error={errors.password?.message}>
          <PasswordInput
            autoFocus={selectedAccount !== undefined}
            className="lg"
            autoComplete="current-password"
            {...register("password")}
          />
        </Field>
        <ErrorBanner {...loginError} />
        <Button type="submit" size="lg" disabled={isSubmitting}>
          {isSubmitting ? "Ingresando..." : "Ingresar"}
        </Button>
        <div className="links">
          {isCloud && (
            <Button variant="link" onClick={() => setRecovering(true)}>
              ¿Olvidaste tu contraseña?
            </Button>
          )}
          {loaded && accounts.length > 0 && (
            <Button variant="link" onClick={() => choose(selectedAccount ? undefined : accounts[0])}>
              {selectedAccount ? "Usar otra cuenta" : "Usar una cuenta recordada"}
            </Button>
          )}
        </div>
      </form>
      <div className="ways-out">
        {isCloud && (
          <>
            <p className="or">¿No tienes cuenta?</p>
            <Button variant="outline" onClick={() => navigate("/cloud-setup")}>
              Crear cuenta nueva
            </Button>
          </>
        )}
        <ChangeModeButton />
      </div>
    </EntryFrame>
  )
}
