import type { AiStatus } from "../availability/ai-status.ts"

const DEFAULT_ASSISTANT_NAME = "Ixel"
export const DEFAULT_BUSINESS_NAME = "tu negocio"

export const resolveAssistantName = (status: Pick<AiStatus, "assistantName"> | undefined) =>
  status?.assistantName.trim() || DEFAULT_ASSISTANT_NAME

/** What the assistant says of itself when the cloud service has no greeting. */
export const buildLocalGreeting = (businessName: string, assistantName: string) =>
  `Soy ${assistantName.trim() || DEFAULT_ASSISTANT_NAME}, el asistente de ${businessName.trim() || DEFAULT_BUSINESS_NAME}. Conozco sus ventas, caja, inventario, cartera y gastos. Pregúntame lo que necesites.`

export const firstNameOf = (name: string | undefined) => name?.trim().split(/\s+/)[0] || "Bienvenido"

interface HighlightSegment {
  text: string
  emphasis: boolean
}

/** Cuts a greeting at each mention of the business, however it is written. */
export const highlightBusiness = (text: string, businessName: string): HighlightSegment[] => {
  const needle = businessName.trim()
  const parts = needle ? text.split(new RegExp(`(${RegExp.escape(needle)})`, "iu")) : [text]
  return parts.flatMap((part, index) => (part ? { text: part, emphasis: index % 2 === 1 } : []))
}
