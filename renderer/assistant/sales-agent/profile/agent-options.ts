/*
 * Holds the choices of the sales agent profile with the Spanish texts that present them. The lists
 * are also the source of the types: options keeps each value as a literal, and ValueOf gathers
 * them into unions such as Personality. Code elsewhere checks stored values against these lists
 * and sorts by them, so a row affects more than the screen. The values in OFF_TOPIC_LIMIT_OPTIONS
 * are strings, and the settings panel converts them to and from the number in the form.
 */
import {
  Banknote,
  Building2,
  CreditCard,
  Handshake,
  Landmark,
  type LucideIcon,
  MessageCircleHeart,
  PackageCheck,
  PackageOpen,
  Search,
  Sparkles,
  Store,
  Truck,
  WalletCards,
} from "lucide-react"

/**
 * The value is what the form holds and sends; label, description and icon are for display and can
 * change without touching stored profiles. The icon is a component, not an element, so whoever
 * shows the option renders it.
 */
export interface AgentOption<Value extends string = string> {
  value: Value
  label: string
  description: string
  icon: LucideIcon
}

/** Keeps the values apart from other texts. */
const options = <const Value extends string>(...rows: AgentOption<Value>[]) => rows

/**
 * isPersonality accepts exactly these values. If one is renamed or removed, profiles that hold it
 * open with the default personality instead.
 */
export const PERSONALITY_PRESETS = options(
  {
    value: "amable_profesional",
    label: "Amable y Profesional",
    description: "Cálido y cercano, sin perder el profesionalismo. Ideal para la mayoría.",
    icon: Handshake,
  },
  {
    value: "directo_comercial",
    label: "Directo y Comercial",
    description: "Va al grano, mensajes cortos y orientado a cerrar la venta rápido.",
    icon: Sparkles,
  },
  {
    value: "formal_corporativo",
    label: "Formal y Corporativo",
    description: "Registro formal, trato de «usted» y un tono corporativo y serio.",
    icon: Building2,
  },
)

/**
 * "inform" is also the fallback in resolveStockPolicy, so a profile with an unknown policy behaves
 * as if it had the first row.
 */
export const STOCK_POLICY_OPTIONS = options(
  {
    value: "inform",
    label: "Avisar cuando no hay stock",
    description:
      "Si un producto está agotado, el agente lo dice y ofrece una alternativa o tomar el pedido para cuando llegue.",
    icon: PackageCheck,
  },
  {
    value: "offer_always",
    label: "Ofrecer siempre",
    description:
      "El agente ofrece y vende todos los productos sin mencionar el stock. Tú confirmas la disponibilidad al despachar.",
    icon: PackageOpen,
  },
)

/**
 * The order of the rows is the order in which payment methods are sent and listed in sentences,
 * whatever order they were ticked in. The labels are put in lower case inside a sentence: cash and
 * debit_card read as "efectivo y tarjeta débito". A new label has to work in that form too.
 */
export const PAYMENT_METHOD_OPTIONS = options(
  { value: "cash", label: "Efectivo", description: "Contra entrega o en el punto", icon: Banknote },
  {
    value: "bank_transfer",
    label: "Transferencia",
    description: "Consignación, Nequi, Daviplata…",
    icon: Landmark,
  },
  {
    value: "debit_card",
    label: "Tarjeta débito",
    description: "Datáfono o link de pago",
    icon: WalletCards,
  },
  {
    value: "credit_card",
    label: "Tarjeta de crédito",
    description: "Datáfono o link de pago",
    icon: CreditCard,
  },
)

/**
 * describeDelivery and the settings panel test for these two values by name. A third mode would
 * appear as a card, but it needs its own wording in describeDelivery.
 */
export const DELIVERY_MODE_OPTIONS = options(
  {
    value: "pickup",
    label: "Recogen en el negocio",
    description: "El cliente pasa por su pedido",
    icon: Store,
  },
  {
    value: "delivery",
    label: "Envío a domicilio",
    description: "Se lo llevas a su dirección",
    icon: Truck,
  },
)

/**
 * Indexing the array type by number gives the type of a row, and "value" gives the union of its
 * values: for the delivery modes, "pickup" | "delivery". A new row widens its type without further
 * edits.
 */
type ValueOf<Options extends AgentOption[]> = Options[number]["value"]
export type Personality = ValueOf<typeof PERSONALITY_PRESETS>
export type StockPolicy = ValueOf<typeof STOCK_POLICY_OPTIONS>
export type AcceptedPayment = ValueOf<typeof PAYMENT_METHOD_OPTIONS>
export type DeliveryMode = ValueOf<typeof DELIVERY_MODE_OPTIONS>

/** Messages without sense in a row before the agent takes its leave. */
export const OFF_TOPIC_LIMIT_OPTIONS = [
  { value: "0", label: "Desactivado" },
  { value: "2", label: "2 mensajes" },
  { value: "3", label: "3 mensajes" },
  { value: "5", label: "5 mensajes" },
]

/**
 * This text and the next each serve twice in STYLE_STAGES, as the placeholder after "Ej: " and as
 * what an idea adds, so the example shown and the text inserted can't drift apart. In ideas the
 * key is the button text, so it has to be unique within its stage.
 */
const GREET_NEIGHBOUR = "Saluda con «¡Hola, vecino!» y pregunta qué va a preparar hoy."
const READ_ADDRESS = "Lee de nuevo la dirección antes de pedir la confirmación."

/** The parts of a sales chat that the owner can describe, each with ideas: what its button says, what it adds. */
export const STYLE_STAGES = [
  {
    field: "greeting_style",
    label: "Saludo",
    hint: "Cómo recibe al cliente en el primer mensaje del día.",
    placeholder: `Ej: ${GREET_NEIGHBOUR}`,
    icon: MessageCircleHeart,
    ideas: {
      "«¡Hola, vecino!»": GREET_NEIGHBOUR,
      "Preguntar su nombre": "Agradece que nos escriba y pregunta su nombre para atenderlo mejor.",
      "Breve y sin emojis": "Saluda breve, sin emojis, y ve directo a lo que necesita.",
    },
  },
  {
    field: "selling_style",
    label: "Asesoría y venta",
    hint: "Cómo entiende la necesidad, recomienda y sugiere complementos.",
    placeholder: "Ej: Recomienda primero los productos de la casa y explica cómo se usan.",
    icon: Search,
    ideas: {
      "Productos de la casa":
        "Recomienda primero los productos de la casa y explica en una frase cómo se usan.",
      "Preguntar para cuántos":
        "Antes de recomendar, pregunta para cuántas personas es y ajusta la cantidad.",
      "Sugerir complementos": "Si piden algo para cocinar, sugiere los productos que lo acompañan.",
    },
  },
  {
    field: "closing_style",
    label: "Cierre",
    hint: "Cómo confirma el pedido y se despide.",
    placeholder: `Ej: ${READ_ADDRESS}`,
    icon: Handshake,
    ideas: {
      "Confirmar la dirección": READ_ADDRESS,
      "Último complemento": "Antes de cerrar, ofrece una sola vez algo para completar el pedido.",
      "Despedida cálida": "Despídete agradeciendo la compra y deseándole un buen día.",
    },
  },
] as const
