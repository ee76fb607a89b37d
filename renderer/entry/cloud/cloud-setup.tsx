/*
 * Registers the first owner of a cloud account and then shows the success screen in place of the
 * form. The shared owner form handles the input and the submission; this code supplies the
 * request, the wording of its errors and the address that marks success.
 */
import { ArrowLeft, ArrowRight, Cloud } from "lucide-react"
import { useState } from "react"
import { useNavigate } from "react-router"
import { Button } from "../../shell/kit/button.tsx"
import { EntryFrame, EntryHeading } from "../entry-frame.tsx"
import { OwnerFields } from "../setup/owner-fields.tsx"
import { useOwnerForm } from "../setup/use-owner-form.ts"
import { registerAccount, registrationError } from "./cloud-account.ts"
import { RegistrationSuccess } from "./registration-success.tsx"

function useCloudSetupForm() {
  const [registeredEmail, setRegisteredEmail] = useState<string>()
  // The address is stored only when the registration resolves. A rejection skips the setter and
  // travels on to useOwnerForm, which was given registrationError for its wording.
  const form = useOwnerForm((owner) => registerAccount(owner).then(setRegisteredEmail), registrationError)
  return { ...form, registeredEmail }
}

export function CloudSetup() {
  const navigate = useNavigate()
  const form = useCloudSetupForm()
  // Used by the back button and by the success screen alike, so both lead to /cloud-auth.
  const goBack = () => navigate("/cloud-auth")

  if (form.registeredEmail) return <RegistrationSuccess email={form.registeredEmail} onGoToLogin={goBack} />
  // The back button is disabled during submission, so it cannot abandon a registration under way.
  // The noValidate attribute turns off the browser's own checks and their messages.
  return (
    <EntryFrame long>
      <Button variant="ghost" size="sm" className="back" disabled={form.isSubmitting} onClick={goBack}>
        <ArrowLeft aria-hidden />
        Volver
      </Button>
      <EntryHeading icon={Cloud} title="Crear cuenta en la nube">
        Registra el administrador y los datos de tu negocio para comenzar
      </EntryHeading>
      <form noValidate onSubmit={form.onSubmit}>
        <OwnerFields form={form} />
        <Button type="submit" size="lg" busy={form.isSubmitting} busyLabel="Creando cuenta...">
          Crear cuenta
          <ArrowRight aria-hidden />
        </Button>
      </form>
    </EntryFrame>
  )
}
