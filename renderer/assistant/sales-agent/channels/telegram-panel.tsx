/*
 * Lets the user edit, try and save the Telegram settings of the sales agent. `useEdits` holds what
 * was typed over the stored config, `useTokenCheck` asks about the typed token, and `save`
 * validates the form before it starts the update. Trying the token is optional: saving doesn't
 * look at the result of the check.
 */
import { useMutation } from "@tanstack/react-query"
import { BriefcaseBusiness } from "lucide-react"
import { useState } from "react"
import type { SalesBotConfig } from "../../../../common/integrations/sales-agent.ts"
import { toast } from "../../../shell/kit/layers/alerts.tsx"
import { useUpdateSalesBotConfig, validateSalesBotToken } from "../sales-agent-records.ts"
import { accepted, useEdits } from "../use-edits.ts"
import { ChannelForm } from "./channel-form.tsx"
import { HelpNote } from "./help-note.tsx"
import { validateSalesBotForm } from "./telegram-form.ts"
import { type TokenCheck, TokenField } from "./token-field.tsx"

/**
 * The token starts empty because the config only tells whether there is one, in `has_token`. A
 * null chat id becomes an empty text, which the input needs as its value.
 */
const toForm = ({ owner_chat_id, enabled }: SalesBotConfig) => ({
  ...{ owner_chat_id: owner_chat_id ?? "", token: "", enabled },
})

export function TelegramPanel({ config }: { config: SalesBotConfig }) {
  const { form, editsOn, edit, discard } = useEdits(config, toForm)
  const [tokenError, setTokenError] = useState<string>()
  const [check, verify] = useTokenCheck(form.token)
  const { mutate: update, isPending: isSaving } = useUpdateSalesBotConfig()

  const save = () => {
    const result = validateSalesBotForm(form, { hasSavedToken: config.has_token })
    // Stops here without calling the update, so the edits stay in the form for correction.
    if ("errors" in result) {
      setTokenError(result.errors.token)
      return toast.fire({ icon: "error", title: "Revisa los campos marcados" })
    }
    // The change is worked out again from the `stored` config given to this function, which may
    // differ from the one on screen, and its own `has_token` decides whether a token is missing.
    // The edits are discarded only on success, so a failed save loses nothing typed.
    update((stored) => accepted(validateSalesBotForm(editsOn(stored), { hasSavedToken: stored.has_token })), {
      onSuccess: discard,
    })
  }

  return (
    <>
      {config.enabled && config.bot_username && (
        <p className="agent-at-work">
          <i className="live-dot" aria-hidden />
          <span>
            <strong>Agente activo y atendiendo</strong> · @{config.bot_username}
          </span>
        </p>
      )}
      <ChannelForm
        values={form}
        onEdit={(change) => {
          edit(change)
          // The error comes from enabling the bot without a token, so flipping the switch makes it
          // outdated. Typing a chat id leaves it in place.
          if ("enabled" in change) setTokenError(undefined)
        }}
        notices={{
          label: "Chat de avisos",
          placeholder: "Ej: 123456789",
          help: "Tu chat_id de Telegram. Si lo pones, el bot te avisa ahí cada pedido que cierre con un cliente.",
        }}
        activation={{
          title: "Activar bot",
          hint: "Cuando esté activo, el bot empezará a responder a tus clientes en Telegram.",
        }}
        isSaving={isSaving}
        onSave={save}
      >
        <BusinessHelp />
        <TokenField
          value={form.token}
          hasSavedToken={config.has_token}
          error={tokenError}
          check={check}
          onChange={(token) => {
            edit({ token })
            setTokenError(undefined)
          }}
          onVerify={verify}
        />
      </ChannelForm>
    </>
  )
}

/** What Telegram says of the typed token; an answer about another text doesn't count. */
function useTokenCheck(typed: string): [TokenCheck, () => void] {
  const { mutate, variables, isPending, data, isError } = useMutation({
    mutationFn: (text: string) => validateSalesBotToken(text.trim()),
  })
  const verify = () => mutate(typed)
  // `variables` is the text last sent, and undefined before the first check. Changing even one
  // character returns to idle, and typing the checked text again brings its result back without
  // another request.
  if (variables !== typed) return [{ status: "idle" }, verify]
  if (isPending) return [{ status: "checking" }, verify]
  if (data?.valid) return [{ status: "valid", username: data.bot_username }, verify]
  // Two cases end here: the request itself failed, or it was answered without calling the token
  // valid.
  const message = isError
    ? "No se pudo verificar el token. Revisa tu conexión e inténtalo de nuevo."
    : "Telegram no reconoce ese token. Revísalo e inténtalo de nuevo."
  return [{ status: "invalid", message }, verify]
}

const BusinessHelp = () => (
  <HelpNote
    icon={BriefcaseBusiness}
    title={
      <>
        ¿Quieres que atienda los chats de tu propia cuenta? <small className="quiet">(opcional)</small>
      </>
    }
  >
    <p>
      Con Telegram Business el asistente responde por ti a quien te escribe directamente. Si tú contestas un
      chat, se aparta de esa conversación hasta el día siguiente.
    </p>
    <ol className="steps">
      <li>
        En tu Telegram ve a <strong>Ajustes → Telegram Business → Chatbots</strong>.
      </li>
      <li>Escribe el @usuario de este bot y dale permiso para responder mensajes.</li>
    </ol>
    <p>Requiere Telegram Premium.</p>
  </HelpNote>
)
