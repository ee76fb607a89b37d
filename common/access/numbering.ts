import { z } from "zod"
import type { TicketSettingType } from "../enumerations.ts"

/** A numbering series as the settings show it. */
export interface TicketSeries {
  id: number
  ticket_type: TicketSettingType
  prefix: string
  /** The last number that the series gave; 0 before its first. */
  current_number: number
  /** The next document's number, as it will be printed. */
  next_preview: string
}

const MISSING = "El prefijo es obligatorio."
const LENGTH = "El prefijo debe tener entre 2 y 32 caracteres."

/** What may stand before the numbers of a series; typed in any letter case. */
export const prefixSchema = z
  .string(MISSING)
  .trim()
  .toUpperCase()
  .min(1, MISSING)
  .min(2, LENGTH)
  .max(32, LENGTH)
  .regex(/^[A-Z0-9-]*$/, "El prefijo solo admite letras (A-Z), dígitos (0-9) y guiones.")
  .regex(/^[^-].*[^-]$/, "El prefijo no puede empezar ni terminar con guión.")
  .regex(/^(?!.*--)/, "El prefijo no puede contener dos guiones consecutivos.")
