/*
 * Edits the profile of the sales agent in one form with a single save. useEdits supplies the form
 * from the stored settings, and controls report through change, which records the edit and clears
 * the errors of the fields it touches. Submitting runs save: the form is validated, and either the
 * errors are shown or the update starts. The edits are dropped once the update succeeds, or when
 * the owner discards them. Sentences under several controls are derived from the form, so they
 * follow a choice before it is saved.
 */
import {
  BotMessageSquare,
  IdCard,
  MessageCircleQuestion,
  PackageX,
  Route,
  Smile,
  Truck,
  Wallet,
} from "lucide-react"
import { type ReactNode, useState } from "react"
import type { SalesAgentSettings } from "../../../../common/integrations/sales-agent.ts"
import { type CardHeading, SettingsCard } from "../../../settings/settings-card.tsx"
import { useKeptFocus } from "../../../shell/forms/kept-focus.ts"
import { SegmentedControl } from "../../../shell/kit/fields/segmented-control.tsx"
import { toast } from "../../../shell/kit/layers/alerts.tsx"
import { useUpdateSalesBotSettings } from "../sales-agent-records.ts"
import { accepted, useEdits } from "../use-edits.ts"
import {
  type AgentSettingsErrors,
  type AgentSettingsForm,
  hasUnsavedChanges,
  MAX_PAYMENT_INSTRUCTIONS_LENGTH,
  MAX_PICKUP_ADDRESS_LENGTH,
  toAgentSettingsForm,
  validateAgentSettings,
} from "./agent-form.ts"
import { AgentNameField } from "./agent-name-field.tsx"
import {
  DELIVERY_MODE_OPTIONS,
  OFF_TOPIC_LIMIT_OPTIONS,
  PAYMENT_METHOD_OPTIONS,
  PERSONALITY_PRESETS,
  STOCK_POLICY_OPTIONS,
} from "./agent-options.ts"
import {
  describeDelivery,
  describeOffTopicLimit,
  describePaymentMethods,
  toggleDeliveryMode,
  togglePaymentMethod,
} from "./agent-values.ts"
import { ChoiceCards } from "./choice-cards.tsx"
import { LimitedText } from "./limited-text.tsx"
import { SaveBar } from "./save-bar.tsx"
import { SellingStyleField } from "./selling-style-field.tsx"

/**
 * Starts with a space because it follows another sentence in the same paragraph, and JSX drops the
 * line break between them.
 */
const ONE_STAYS = " Debe quedar al menos una marcada."

/** Who the agent is, how it sells and what it may offer; the same in every channel. */
export function AgentSettingsPanel({ settings }: { settings: SalesAgentSettings }) {
  // The same conversion gives the saved side of the comparison in SaveBar, so defaults filled in
  // for missing values don't count as unsaved changes.
  const { form, editsOn, edit, discard } = useEdits(settings, toAgentSettingsForm)
  // Filled by a failed save, not while typing: a message appears on submit and goes away when its
  // field is edited.
  const [errors, setErrors] = useState<AgentSettingsErrors>({})
  const { mutate: update, isPending: isSaving } = useUpdateSalesBotSettings()
  const keepFocus = useKeptFocus()

  // Takes just the fields that change, so a control needs to know nothing about the rest of the
  // form.
  const change = (changed: Partial<AgentSettingsForm>) => {
    edit(changed)
    // Looks at which keys were passed, not at their values, so emptying a text or choosing the
    // limit 0 clears an error too. With errors on bot_name and selling_style, change({ bot_name:
    // "Ana" }) leaves the one on selling_style.
    setErrors((errors) =>
      Object.fromEntries(Object.entries(errors).filter(([field]) => !Object.hasOwn(changed, field))),
    )
  }
  // Serves both the discard button and a successful save. The errors must go along with the edits,
  // or they would remain beside values they no longer describe.
  const startOver = () => {
    discard()
    setErrors({})
  }
  const save = () => {
    const result = validateAgentSettings(form)
    // The result has either errors or a payload, so the presence of the key decides. This check
    // comes before the update so that an invalid form starts no request and its fields get marked.
    if ("errors" in result) {
      setErrors(result.errors)
      // Returning here keeps the update from running; the edits stay in the form to be corrected.
      return toast.fire({ icon: "error", title: "Revisa los campos marcados" })
    }
    setErrors({})
    // Has to come before update: while saving, the fieldset is disabled, and a disabled control
    // can't keep the focus.
    keepFocus()
    // The edits are applied to the record that the mutation passes in, which may differ from the
    // settings this form was drawn from. That is why the outcome is validated again instead of
    // sending the payload checked above. On failure startOver doesn't run, so the typed text
    // remains.
    update((stored) => accepted(validateAgentSettings(editsOn(stored))), { onSuccess: startOver })
  }

  // noValidate turns off the browser's own messages, leaving validateAgentSettings to decide. The
  // fieldset locks the inputs inside it during a save, so nothing can be typed that the success
  // would then discard. The pickup address is hidden while pickup isn't chosen, but its text stays
  // in the form and in the payload: taking pickup out and adding it again brings the address back.
  // The paragraphs with aria-live have screen readers announce the new sentence after a choice.
  return (
    <form
      noValidate
      className="agent-profile"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and reload the page, losing the
        // edits.
        event.preventDefault()
        save()
      }}
    >
      <fieldset disabled={isSaving}>
        <SettingsSection
          icon={IdCard}
          title="Identidad"
          description="El nombre con el que el agente se presenta a tus clientes en todos los canales."
        >
          <AgentNameField
            value={form.bot_name}
            error={errors.bot_name}
            onChange={(bot_name) => change({ bot_name })}
          />
        </SettingsSection>

        <SettingsSection
          icon={Smile}
          title="Personalidad"
          description="El tono base con el que atiende. Puedes cambiarlo cuando quieras."
        >
          <ChoiceCards
            mode="radio"
            label="Personalidad de venta"
            options={PERSONALITY_PRESETS}
            chosen={[form.personality]}
            onChoose={(personality) => change({ personality })}
          />
        </SettingsSection>

        <SettingsSection
          icon={Route}
          title="Su forma de vender"
          description="Escríbelo como se lo explicarías a un vendedor nuevo. Lo que dejes vacío sigue el tono de la personalidad."
        >
          <SellingStyleField
            values={form}
            errors={errors}
            onChange={(field, text) => change({ [field]: text })}
          />
          <p className="quiet text-sm">
            Tus indicaciones ajustan la forma, no las reglas: el agente nunca inventa precios, no revela
            costos y no promete descuentos que no hayas autorizado.
          </p>
        </SettingsSection>

        <SettingsSection
          icon={Wallet}
          title="Formas de pago"
          description="Lo que aceptas. El agente solo ofrece estas y, si el cliente pide otra, le cuenta cuáles manejas."
        >
          <ChoiceCards
            compact
            mode="checkbox"
            label="Formas de pago aceptadas"
            options={PAYMENT_METHOD_OPTIONS}
            chosen={form.payment_methods}
            onChoose={(method) =>
              change({ payment_methods: togglePaymentMethod(form.payment_methods, method) })
            }
          />
          <p className="text-sm" aria-live="polite">
            El agente solo ofrecerá <strong>{describePaymentMethods(form.payment_methods)}</strong>.
            {form.payment_methods.length === 1
              ? " Como es la única, no la pregunta: se la informa al cliente."
              : ONE_STAYS}
          </p>
          <LimitedText
            name="payment_instructions"
            label="Indicaciones de pago"
            isOptional
            help="Lo que el agente comparte cuando el cliente va a pagar. Sin indicaciones, nunca inventa cuentas: le dice que se las envías al confirmar."
            value={form.payment_instructions}
            max={MAX_PAYMENT_INSTRUCTIONS_LENGTH}
            error={errors.payment_instructions}
            placeholder="Ej: Transferencias a Nequi 300 123 4567. El datáfono solo va con los domicilios."
            onChange={(payment_instructions) => change({ payment_instructions })}
          />
        </SettingsSection>

        <SettingsSection
          icon={Truck}
          title="Entregas"
          description="Cómo le entregas al cliente. El agente nunca ofrece una entrega que no hagas."
        >
          <ChoiceCards
            compact
            mode="checkbox"
            label="Formas de entrega"
            options={DELIVERY_MODE_OPTIONS}
            chosen={form.delivery_modes}
            onChoose={(mode) => change({ delivery_modes: toggleDeliveryMode(form.delivery_modes, mode) })}
          />
          <p className="text-sm" aria-live="polite">
            {describeDelivery(form.delivery_modes)}
            {form.delivery_modes.length > 1 && ONE_STAYS}
          </p>
          {form.delivery_modes.includes("pickup") && (
            <div className="unfolds">
              <LimitedText
                name="pickup_address"
                label="Dónde se recoge"
                isOptional
                isOneLine
                help="Vacío = la dirección de Mi Negocio. Si tampoco hay, el agente no inventa una: le dice que le confirmas el punto de recogida."
                value={form.pickup_address}
                max={MAX_PICKUP_ADDRESS_LENGTH}
                error={errors.pickup_address}
                placeholder="Ej: Calle 45 # 12-30, local 2"
                onChange={(pickup_address) => change({ pickup_address })}
              />
            </div>
          )}
        </SettingsSection>

        <SettingsSection
          icon={PackageX}
          title="Productos sin existencias"
          description="Qué hace el agente cuando un cliente pide algo que no tiene stock."
        >
          <ChoiceCards
            mode="radio"
            label="Productos sin existencias"
            options={STOCK_POLICY_OPTIONS}
            chosen={[form.stock_policy]}
            onChoose={(stock_policy) => change({ stock_policy })}
          />
        </SettingsSection>

        <SettingsSection
          icon={MessageCircleQuestion}
          title="Mensajes sin sentido"
          description="Protege la IA de tu negocio de quien escribe solo para molestar."
        >
          <SegmentedControl
            ariaLabel="Mensajes sin sentido antes de que el agente se despida"
            options={OFF_TOPIC_LIMIT_OPTIONS}
            value={String(form.off_topic_limit)}
            onChange={(limit) => change({ off_topic_limit: Number(limit) })}
          />
          <p className="text-sm" aria-live="polite">
            {describeOffTopicLimit(form.off_topic_limit)}
          </p>
        </SettingsSection>
      </fieldset>

      <p className="agent-note">
        <BotMessageSquare aria-hidden />
        <span>
          <strong>Cuando respondes tú.</strong> Si alguien del negocio contesta un chat, desde el WhatsApp
          vinculado o desde la cuenta de Telegram Business, el agente deja de responder ahí hasta el día
          siguiente y le deja la conversación a la persona.
        </span>
      </p>
      <SaveBar
        dirty={hasUnsavedChanges(form, toAgentSettingsForm(settings))}
        saving={isSaving}
        onDiscard={startOver}
      />
    </form>
  )
}

/**
 * Splits off the children and passes the remaining props to SettingsCard as its heading. The extra
 * div keeps the controls of a section together as one child of the card.
 */
const SettingsSection = ({ children, ...heading }: CardHeading & { children: ReactNode }) => (
  <SettingsCard {...heading} className="agent-section">
    <div>{children}</div>
  </SettingsCard>
)
