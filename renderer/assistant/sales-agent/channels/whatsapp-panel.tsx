/*
 * Lets the owner switch the WhatsApp assistant on and set the number that gets the order notices.
 * The stored config becomes form values through toForm, edits gather in useEdits, and saving turns
 * them back with buildWhatsappPayload. The link itself sits inside the form, behind AgreementGate.
 */
import type { WhatsappBotConfig } from "../../../../common/integrations/sales-agent.ts"
import { digitsOf } from "../../../shell/sales-agent/agent-customer.ts"
import { AgreementGate } from "../../whatsapp/agreement/agreement-gate.tsx"
import { useUpdateWhatsappConfig } from "../sales-agent-records.ts"
import { useEdits } from "../use-edits.ts"
import { ChannelForm } from "./channel-form.tsx"
import { WhatsappConnection } from "./whatsapp-connection.tsx"

export const buildWhatsappPayload = (form: {
  owner_chat_id: string
  enabled: boolean
}): WhatsappBotConfig => ({
  enabled: form.enabled,
  owner_chat_id: digitsOf(form.owner_chat_id),
})

/**
 * A text field needs a string, so a missing number is edited as "".
 */
const toForm = ({ owner_chat_id, enabled }: WhatsappBotConfig) => ({
  ...{ owner_chat_id: owner_chat_id ?? "", enabled },
})

export function WhatsappPanel({ config }: { config: WhatsappBotConfig }) {
  const { form, editsOn, edit, discard } = useEdits(config, toForm)
  const { mutate: update, isPending: isSaving } = useUpdateWhatsappConfig()
  // The save lays the edits over the record that the mutation passes in, and drops them on success
  // alone, so a failed save keeps what was typed. The connection gets config.enabled and not
  // form.enabled: its text follows what is stored, not a switch still unsaved.
  return (
    <ChannelForm
      values={form}
      onEdit={edit}
      notices={{
        label: "Número de avisos",
        placeholder: "Ej: 573001234567",
        help: "Tu número personal de WhatsApp (con código de país). Si lo pones, el asistente te avisa ahí cada pedido que cierre.",
      }}
      activation={{
        title: "Activar asistente en WhatsApp",
        hint: "Responderá los mensajes que lleguen al número conectado mientras Tendalix esté abierto en este equipo.",
      }}
      isSaving={isSaving}
      onSave={() => update((stored) => buildWhatsappPayload(editsOn(stored)), { onSuccess: discard })}
    >
      <div className="field">
        <span className="label">Número de WhatsApp</span>
        <AgreementGate agreementKey="whatsapp_liability_disclaimer">
          <WhatsappConnection botEnabled={config.enabled} />
        </AgreementGate>
      </div>
    </ChannelForm>
  )
}
