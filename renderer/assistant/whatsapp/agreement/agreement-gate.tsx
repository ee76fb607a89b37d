/*
 * Chooses between an agreement and the children it guards, judging by the list of acceptances.
 * Accepting refreshes that same list, so the gate opens through a new render and the card needs no
 * callback to it. Until then the children are not mounted, and none of their effects run.
 */
import { Check, FileText } from "lucide-react"
import { type ReactNode, useState } from "react"
import { SettingsCard } from "../../../settings/settings-card.tsx"
import { Loaded } from "../../../shell/forms/loaded.tsx"
import { Button } from "../../../shell/kit/button.tsx"
import { CheckChoice } from "../../../shell/kit/fields/choices.tsx"
import { Spinner } from "../../../shell/kit/spinner.tsx"
import { hasAcceptedAgreement, useAcceptAgreement, useAgreementAcceptances } from "./acceptances.ts"
import { AGREEMENTS } from "./agreements.ts"

/** Shows an agreement in place of the children until the signed-in account has accepted its present version. */
export function AgreementGate({ agreementKey, children }: { agreementKey: string; children: ReactNode }) {
  const acceptances = useAgreementAcceptances()
  const agreement = AGREEMENTS[agreementKey]
  // A key without a definition has nothing to ask, so the children pass straight through. This has
  // to stay below the hook, which must run on every render.
  if (!agreement) return children
  return (
    <Loaded
      query={acceptances}
      text="No se pudo consultar si ya aceptaste este acuerdo."
      waiting={
        <div className="settings-card">
          <p className="working">
            <Spinner /> Cargando…
          </p>
        </div>
      }
    >
      {(accepted) =>
        hasAcceptedAgreement(accepted, agreementKey, agreement.version) ? (
          children
        ) : (
          <AgreementCard agreement={agreement} />
        )
      }
    </Loaded>
  )
}

function AgreementCard({ agreement }: { agreement: (typeof AGREEMENTS)[string] }) {
  const { key, version, eyebrow, title, subtitle, content: Content, checkboxLabel, acceptLabel } = agreement
  // The tick lives only here and is not sent. A refused save leaves the card mounted with its
  // tick, so the button can simply be pressed again.
  const [isTicked, setTicked] = useState(false)
  // The version sent is that of the definition on display, so an acceptance is recorded for the
  // text that was shown.
  const { mutate: accept, isPending: isSaving } = useAcceptAgreement()
  return (
    <SettingsCard
      icon={FileText}
      eyebrow={eyebrow}
      title={title}
      description={subtitle}
      className="agreement-card"
    >
      <Content />
      <footer>
        <CheckChoice checked={isTicked} onChange={setTicked}>
          {checkboxLabel}
        </CheckChoice>
        <Button
          busy={isSaving}
          busyLabel="Guardando…"
          disabled={!isTicked}
          onClick={() => accept({ key, version })}
        >
          <Check aria-hidden />
          {acceptLabel}
        </Button>
      </footer>
    </SettingsCard>
  )
}
