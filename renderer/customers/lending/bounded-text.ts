/*
 * Trims text before measuring it, so outer spaces don't count.
 */
import { z } from "zod"

export const MAX_NOTE_LENGTH = 500

export const boundedText = (limit: number) => z.string().trim().max(limit, `Máximo ${limit} caracteres.`)
