import { ShieldCheck } from "lucide-react"
import type { FirstOwner } from "../../../common/access/entry.ts"
import { bridge } from "../../shell/bridge.ts"
import { failureText } from "../../shell/http/api-error.ts"
import { Button } from "../../shell/kit/button.tsx"
import { ChangeModeButton } from "../../shell/profile/change-mode-button.tsx"
import { enter } from "../enter.ts"
import { EntryFrame, EntryHeading } from "../entry-frame.tsx"
import { NOT_RECOVERABLE } from "../password-rules.ts"
import { OwnerFields } from "./owner-fields.tsx"
import { useOwnerForm } from "./use-owner-form.ts"

async function createOwnerAndEnter(owner: FirstOwner) {
  const reply = await bridge().auth.createOwner(owner)
  if (!reply.success) throw new Error(reply.message || "Error al crear el usuario administrador")
  await enter(owner.email, reply.payload.access_token)
}

const useSetupForm = () =>
  useOwnerForm(createOwnerAndEnter, (failure) => failureText(failure, "Ocurrió un error inesperado"))

/** The first business of a server and its owner, who is signed in at once. */
export function Setup() {
  const form = useSetupForm()
  return (
    <EntryFrame long>
      <EntryHeading icon={ShieldCheck} title="Configuración Inicial">
        Configure el administrador y negocio para modo offline
      </EntryHeading>
      <form noValidate onSubmit={form.onSubmit}>
        <OwnerFields form={form} passwordNote={NOT_RECOVERABLE} />
        <Button type="submit" size="lg" disabled={form.isSubmitting}>
          <ShieldCheck aria-hidden />
          {form.isSubmitting ? "Configurando..." : "Crear y Acceder"}
        </Button>
      </form>
      <div className="ways-out">
        <ChangeModeButton />
      </div>
    </EntryFrame>
  )
}
