import { conflict } from "../../common/business-error.ts"
import { RECORD_CHANGED } from "../../common/refusal-codes.ts"
import { textAsSent } from "./rest/request-values.ts"

/** The record's `updated_at` as its form has read it just before it saves. Older windows send none. */
export const madeForField = textAsSent("La revisión")

/** Refuses a form that would put back what somebody has just changed. Call it under the record's lock. */
export function assertMadeFor(
  madeFor: string | null | undefined,
  { updated_at }: { updated_at: Date },
): void {
  if (madeFor && madeFor !== updated_at.toISOString())
    throw conflict("Otra persona acaba de guardar cambios aquí: revisa y guarda de nuevo.", RECORD_CHANGED)
}
