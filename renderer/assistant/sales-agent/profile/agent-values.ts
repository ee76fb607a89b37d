/*
 * Holds the rules for single values of the profile: what is valid, what replaces an invalid value,
 * how a choice is toggled and how it reads in Spanish. The checks and the sorting are built from
 * the option lists, through functions that take a list and return the function for it. Nothing
 * here changes its arguments; lists and texts come back as results.
 */
import {
  type AcceptedPayment,
  type AgentOption,
  DELIVERY_MODE_OPTIONS,
  type DeliveryMode,
  PAYMENT_METHOD_OPTIONS,
  PERSONALITY_PRESETS,
  type Personality,
  STOCK_POLICY_OPTIONS,
  type StockPolicy,
} from "./agent-options.ts"

export const MAX_STYLE_LENGTH = 500
const DEFAULT_OFF_TOPIC_LIMIT = 3
const MAX_OFF_TOPIC_LIMIT = 10

/** On one line, as the agent is told it. */
export const collapse = (text: string) => text.replace(/\s+/g, " ").trim()

/**
 * Takes the options first and returns a type guard, so a value from storage has the narrow type
 * once it passes.
 */
const isAmong =
  <Value extends string>(options: AgentOption<Value>[]) =>
  (value: unknown): value is Value =>
    options.some((option) => option.value === value)

export const isPersonality = isAmong<Personality>(PERSONALITY_PRESETS)
const isStockPolicy = isAmong<StockPolicy>(STOCK_POLICY_OPTIONS)

export const resolveStockPolicy = (value: unknown): StockPolicy => (isStockPolicy(value) ? value : "inform")

/**
 * Number.isInteger is false for strings, null and fractions, and converts nothing: "5" and 2.5
 * both give 3. Both ends of the range are valid, 0 and 10.
 */
export const resolveOffTopicLimit = (value: unknown): number =>
  Number.isInteger(value) && (value as number) >= 0 && (value as number) <= MAX_OFF_TOPIC_LIMIT
    ? (value as number)
    : DEFAULT_OFF_TOPIC_LIMIT

/** What a list holds of the options, in their order. */
const normalizeBy =
  <Value extends string>(options: AgentOption<Value>[]) =>
  (list: readonly string[]): Value[] =>
    options.map(({ value }) => value).filter((value) => list.includes(value))

/**
 * Walks the options and not the list, which sorts, removes duplicates and drops unknown values in
 * one go: ["credit_card", "cash", "cash", "bitcoin"] gives ["cash", "credit_card"].
 */
export const normalizePaymentMethods = normalizeBy<AcceptedPayment>(PAYMENT_METHOD_OPTIONS)
export const normalizeDeliveryModes = normalizeBy<DeliveryMode>(DELIVERY_MODE_OPTIONS)

/** Adds the value or takes it out; the last one stays. */
const toggleBy =
  <Value extends string>(normalize: (list: readonly string[]) => Value[]) =>
  (list: readonly string[], value: Value): Value[] => {
    // An added value goes to the end and normalize then moves it to its place: cash added to
    // ["bank_transfer", "credit_card"] comes first.
    const toggled = normalize(list.includes(value) ? list.filter((each) => each !== value) : [...list, value])
    // Taking cash out of ["cash"] leaves nothing, so the list before the toggle is returned.
    return toggled.length > 0 ? toggled : normalize(list)
  }

export const togglePaymentMethod = toggleBy(normalizePaymentMethods)
export const toggleDeliveryMode = toggleBy(normalizeDeliveryModes)

/** Adds an idea to what is written, unless it is there already or finds no room. */
export function appendExample(current: string, example: string, max = MAX_STYLE_LENGTH): string {
  // Trimmed so that exactly one space separates the text from the idea. When nothing is added,
  // current is returned untrimmed, so a click without effect doesn't alter the text.
  const written = current.trim()
  if (written.includes(example)) return current
  const longer = written ? `${written} ${example}` : example
  // An idea goes in whole or not at all; the joining space counts towards the limit, and a result
  // of exactly max characters still fits.
  return longer.length > max ? current : longer
}

const LIST = new Intl.ListFormat("es-CO", { type: "conjunction" })

/** "efectivo, transferencia y tarjeta débito" */
export const describePaymentMethods = (list: readonly AcceptedPayment[]) =>
  LIST.format(
    PAYMENT_METHOD_OPTIONS.filter(({ value }) => list.includes(value)).map(({ label }) =>
      label.toLowerCase(),
    ),
  )

export function describeDelivery(list: readonly DeliveryMode[]): string {
  // Once pickup is ruled out, the list is taken to mean delivery; an empty one would get this
  // sentence too, but toggleBy doesn't let the last mode go.
  if (!list.includes("pickup")) {
    return "Todo pedido es a domicilio: siempre pide la dirección de entrega."
  }
  return list.includes("delivery")
    ? "Le pregunta al cliente si recoge o se lo envías, y solo pide dirección si es a domicilio."
    : "Los pedidos se recogen: nunca ofrece envío ni pide una dirección de entrega."
}

/**
 * Zero means that the agent never stops answering, so it needs its own sentence instead of "0
 * veces".
 */
export const describeOffTopicLimit = (limit: number) =>
  limit <= 0
    ? "El agente responde todo, aunque le escriban solo para molestar."
    : `Si alguien escribe ${limit} veces seguidas solo para molestar (preguntas sin sentido, provocaciones, temas ajenos), el agente se despide con amabilidad y deja de responderle. Vuelve a atenderlo apenas pregunte por un producto o quiera hacer un pedido.`
