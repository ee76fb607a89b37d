import { z } from "zod"
import { BusinessError } from "../../common/business-error.ts"

const HIGHEST_ID = 2 ** 31 - 1

/** An id as a path or a query names it; undefined for what no row can have. */
export const readId = (text: unknown): number | undefined => {
  const id = Number(text)
  return Number.isInteger(id) && id > 0 && id <= HIGHEST_ID ? id : undefined
}

/** Reads a body as its schema says. The first thing wrong with it is the refusal, so schemas speak Spanish. */
export function parseBody<Schema extends z.ZodType>(
  schema: Schema,
  body: unknown,
  { status = 400 } = {},
): z.output<Schema> {
  const { data, error } = schema.safeParse(body)
  if (error) throw new BusinessError(error.issues[0]?.message || "Payload inválido", { status })
  return data
}

/** A text whose column may be empty; an empty text is stored as null. */
export const textOrNull = (label: string) =>
  z
    .string(`${label} debe ser un texto`)
    .nullable()
    .transform((text) => text || null)
