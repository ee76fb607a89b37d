/*
 * Turns a stored profile into an editable form, and a form into what is sent. toAgentSettingsForm
 * fills gaps and unusable values with defaults, so the fields have something to show. toPayload
 * brings a form to one normal shape, and both hasUnsavedChanges and validateAgentSettings work on
 * that shape, so a difference that isn't sent neither counts as a change nor causes an error.
 * Validation returns either a payload or errors by field, never both.
 */
import type { SalesAgentSettings } from "../../../../common/integrations/sales-agent.ts"
import type { AcceptedPayment, DeliveryMode, Personality, StockPolicy } from "./agent-options.ts"
import {
  collapse,
  isPersonality,
  MAX_STYLE_LENGTH,
  normalizeDeliveryModes,
  normalizePaymentMethods,
  resolveOffTopicLimit,
  resolveStockPolicy,
} from "./agent-values.ts"

export const MAX_BOT_NAME_LENGTH = 60
export const MAX_PAYMENT_INSTRUCTIONS_LENGTH = 300
export const MAX_PICKUP_ADDRESS_LENGTH = 250

/**
 * These defaults apply when a stored profile is read. A form that has lost all its methods gets an
 * error from validateAgentSettings instead.
 */
const DEFAULT_PERSONALITY: Personality = "amable_profesional"
const DEFAULT_PAYMENT_METHODS: AcceptedPayment[] = ["cash", "bank_transfer"]
const DEFAULT_DELIVERY_MODES: DeliveryMode[] = ["pickup", "delivery"]

export interface AgentSettingsForm {
  bot_name: string
  personality: Personality
  stock_policy: StockPolicy
  greeting_style: string
  selling_style: string
  closing_style: string
  payment_methods: AcceptedPayment[]
  payment_instructions: string
  delivery_modes: DeliveryMode[]
  pickup_address: string
  off_topic_limit: number
}

/**
 * Has the field names of the form as its keys, so a field looks up its own message; a missing key
 * means no error.
 */
export type AgentSettingsErrors = { [Field in keyof AgentSettingsForm]?: string }

/**
 * The check is made at run time, so a stored value that is no list, whatever its type says, counts
 * as an empty one.
 */
const listOf = (stored: string[] | null | undefined) => (Array.isArray(stored) ? stored : [])
/**
 * Runs after the normalizing: ["bitcoin"] is reduced to [] first and then gets the defaults, while
 * ["bitcoin", "cash"] stays ["cash"].
 */
const orDefault = <Value>(list: Value[], otherwise: Value[]) => (list.length > 0 ? list : otherwise)

/** A stored profile to edit, with the defaults where it holds nothing that can be used. */
export const toAgentSettingsForm = (stored: SalesAgentSettings): AgentSettingsForm => ({
  bot_name: stored.bot_name ?? "",
  personality: isPersonality(stored.personality) ? stored.personality : DEFAULT_PERSONALITY,
  stock_policy: resolveStockPolicy(stored.stock_policy),
  greeting_style: stored.greeting_style ?? "",
  selling_style: stored.selling_style ?? "",
  closing_style: stored.closing_style ?? "",
  payment_methods: orDefault(
    normalizePaymentMethods(listOf(stored.payment_methods)),
    DEFAULT_PAYMENT_METHODS,
  ),
  payment_instructions: stored.payment_instructions ?? "",
  delivery_modes: orDefault(normalizeDeliveryModes(listOf(stored.delivery_modes)), DEFAULT_DELIVERY_MODES),
  pickup_address: stored.pickup_address ?? "",
  off_topic_limit: resolveOffTopicLimit(stored.off_topic_limit),
})

/** As it is sent, so that what only looks different counts as unchanged. */
const toPayload = (form: AgentSettingsForm): AgentSettingsForm => ({
  bot_name: form.bot_name.trim(),
  personality: form.personality,
  stock_policy: resolveStockPolicy(form.stock_policy),
  greeting_style: collapse(form.greeting_style),
  selling_style: collapse(form.selling_style),
  closing_style: collapse(form.closing_style),
  payment_methods: normalizePaymentMethods(form.payment_methods),
  payment_instructions: collapse(form.payment_instructions),
  delivery_modes: normalizeDeliveryModes(form.delivery_modes),
  pickup_address: collapse(form.pickup_address),
  off_topic_limit: resolveOffTopicLimit(form.off_topic_limit),
})

/**
 * Comparing the JSON works because toPayload writes the keys in a fixed order and puts the lists
 * in the order of their options. ["credit_card", "cash"] and ["cash", "credit_card"] therefore
 * count as equal.
 */
export const hasUnsavedChanges = (form: AgentSettingsForm, saved: AgentSettingsForm) =>
  JSON.stringify(toPayload(form)) !== JSON.stringify(toPayload(saved))

/**
 * Holds text fields alone, since the loop in validateAgentSettings compares their length in
 * characters; a list here would have its items counted. The name is left out because it has its
 * own message.
 */
const MAX_LENGTHS = {
  greeting_style: MAX_STYLE_LENGTH,
  selling_style: MAX_STYLE_LENGTH,
  closing_style: MAX_STYLE_LENGTH,
  payment_instructions: MAX_PAYMENT_INSTRUCTIONS_LENGTH,
  pickup_address: MAX_PICKUP_ADDRESS_LENGTH,
}

export function validateAgentSettings(
  form: AgentSettingsForm,
): { payload: AgentSettingsForm } | { errors: AgentSettingsErrors } {
  // Everything below checks the payload and not the form, so a name of two spaces is empty and
  // trailing spaces don't use up a limit.
  const payload = toPayload(form)
  const errors: AgentSettingsErrors = {}
  if (!payload.bot_name) errors.bot_name = "Ponle un nombre a tu agente (así se presenta en el chat)."
  else if (payload.bot_name.length > MAX_BOT_NAME_LENGTH)
    errors.bot_name = `El nombre no puede superar ${MAX_BOT_NAME_LENGTH} caracteres.`
  // toPayload replaces an unknown stock policy or limit but passes the personality on as it is,
  // which is why it needs a check here.
  if (!isPersonality(payload.personality)) errors.personality = "Elige una personalidad para tu agente."
  if (payload.payment_methods.length === 0) errors.payment_methods = "Elige al menos una forma de pago."
  if (payload.delivery_modes.length === 0) errors.delivery_modes = "Elige al menos una forma de entrega."
  // Object.entries gives plain strings as keys; the cast restores the field names, so that payload
  // and errors can be indexed.
  for (const [field, max] of Object.entries(MAX_LENGTHS) as [keyof typeof MAX_LENGTHS, number][])
    if (payload[field].length > max) errors[field] = `Máximo ${max} caracteres.`
  return Object.keys(errors).length > 0 ? { errors } : { payload }
}
