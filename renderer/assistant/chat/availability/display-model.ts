/*
 * Turns the status's default model into the name and hint to display, or null when no model is
 * given.
 */
import type { AiStatus } from "./ai-status.ts"

export interface DisplayModel {
  model: string
  name: string
  hint: string
}

const MODEL_LABELS: Record<string, Omit<DisplayModel, "model">> = {
  "gemini-flash-lite-latest": { name: "Gemini Flash-Lite", hint: "El más rápido y económico de Google" },
  "gemini-flash-latest": { name: "Gemini Flash", hint: "Rápido y equilibrado" },
  "gemini-pro-latest": { name: "Gemini Pro", hint: "Análisis más profundo" },
  "gemini-3-flash-preview": { name: "Gemini Flash 3", hint: "Vista previa" },
  "gemini-3-pro-preview": { name: "Gemini Pro 3", hint: "Vista previa" },
}

/** Who answers, as the page's header names it. */
export const resolveDisplayModel = (
  status: Pick<AiStatus, "defaultModel"> | undefined,
): DisplayModel | null => {
  const model = status?.defaultModel.trim()
  if (!model) return null
  // Looks at own keys only: a model called "constructor" would otherwise find what every object
  // inherits.
  const known = Object.hasOwn(MODEL_LABELS, model) ? MODEL_LABELS[model] : undefined
  // Known labels come last and override the defaults; spreading undefined adds nothing, so an
  // unknown model shows its own id.
  return { model, name: model, hint: "Modelo de Google Gemini", ...known }
}
