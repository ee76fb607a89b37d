/*
 * Holds the wording and version of each agreement, looked up by key by the gate that shows it.
 */
import type { ComponentType } from "react"
import { WhatsappLiabilityContent } from "./whatsapp-liability-content.tsx"

interface AgreementDefinition {
  /**
   * Must equal the entry's key in `AGREEMENTS`. The card posts this one, while the gate searches
   * the acceptances for the other: if they differed, the gate would stay shut after accepting.
   */
  key: string
  /** Raising it asks every account again. */
  version: number
  eyebrow: string
  title: string
  subtitle: string
  content: ComponentType
  checkboxLabel: string
  acceptLabel: string
}

export const AGREEMENTS: Record<string, AgreementDefinition> = {
  whatsapp_liability_disclaimer: {
    key: "whatsapp_liability_disclaimer",
    version: 1,
    eyebrow: "Descarga de responsabilidad",
    title: "Uso responsable de WhatsApp",
    subtitle: "Léela y acéptala una vez para activar la función.",
    content: WhatsappLiabilityContent,
    checkboxLabel:
      "Entiendo las recomendaciones y me comprometo a usar esta función de forma responsable. Acepto que Tendalix la ofrece como herramienta de apoyo y no es responsable por restricciones derivadas de un uso indebido de mi cuenta.",
    acceptLabel: "Aceptar y continuar",
  },
}
