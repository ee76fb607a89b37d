import { z } from "zod"

/** A trimmed text that the server will not find too long. */
export const textUpTo = (length: number) =>
  z.string().trim().max(length, `Escribe máximo ${length} caracteres.`)
