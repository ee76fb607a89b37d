import { z } from "zod"
import { readAmount } from "../../../common/amounts.ts"
import { readDay, startOfDay } from "../../../common/business-day.ts"
import { BusinessError, invalidInput } from "../../../common/business-error.ts"

const HIGHEST_ID = 2 ** 31 - 1

/** An id as a path or a query names it; undefined for what no row can have. */
export const readId = (text: unknown): number | undefined => {
  // `true` and `[1]` would both pass for the id 1.
  const id = typeof text === "string" || typeof text === "number" ? Number(text) : 0
  return Number.isInteger(id) && id > 0 && id <= HIGHEST_ID ? id : undefined
}

const UNREADABLE = "Payload inválido"

/** A record with a field "toString" makes `Number`, `String` and every template throw, wherever it is read. */
export function assertConvertible(body: unknown): void {
  const waiting = [body]
  for (const value of waiting) {
    if (typeof value !== "object" || value === null || ArrayBuffer.isView(value)) continue
    if (Object.hasOwn(value, "toString")) throw invalidInput(UNREADABLE)
    for (const field of Object.values(value)) if (typeof field === "object") waiting.push(field)
  }
}

/** Reads a body as its schema says. The first thing wrong with it is the refusal, so schemas speak Spanish. */
export function parseBody<Schema extends z.ZodType>(
  schema: Schema,
  body: unknown,
  { status = 400 } = {},
): z.output<Schema> {
  const { data, error } = schema.safeParse(body, { error: () => UNREADABLE })
  if (error) throw new BusinessError(error.issues[0]?.message || UNREADABLE, { status })
  return data
}

/** A text whose column may be empty; an empty text is stored as null. */
export const textOrNull = (label: string) =>
  z
    .string(`${label} debe ser un texto`)
    .nullable()
    .transform((text) => text || null)

/** A text that says something; stored without the blanks around it. */
export const requiredText = (message: string) => z.string(message).trim().min(1, message)

/** A text that may be absent; stored without the blanks around it, and as null when nothing else is left. */
export const optionalText = (label: string) =>
  z
    .string(`${label} debe ser un texto`)
    .trim()
    .nullish()
    .transform((text) => text || null)

/** A finite number, sent as one or as its text. */
export const numberField = (message: string) =>
  z.preprocess(
    (value) => (typeof value === "string" && value.trim() ? Number(value) : value),
    z.number(message),
  )

export const idField = (message: string) => numberField(message).refine((id) => readId(id), message)

/** Null for a row that is not named: absent, null or 0. */
export const referenceField = (message: string) =>
  z.preprocess((value) => value || null, idField(message).nullable()).default(null)

export const nameField = requiredText("El nombre es requerido.")

/** The key by which a repeated request is known; a blank one is none. */
export const operationIdField = z
  .preprocess((key) => key || null, z.guid("El identificador de la operación no es válido").nullable())
  .optional()

/** Only `true` itself says yes. */
export const flagField = z
  .unknown()
  .transform((value) => value === true)
  .optional()

/** A text that may be absent, and is kept with its blanks. */
export const textAsSent = (label: string) => z.string(`${label} debe ser un texto`).nullish()

/** Money that must come as a number: rounded to cents, then above 0 unless said otherwise. */
export const amountField = (message: string, bound?: { zeroAllowed: boolean }) =>
  z
    .number(message)
    .transform((value) => readAmount(value, bound))
    .pipe(z.number(message))

/** How many rows a query asks for, as a whole number; undefined where it names no number from 1 up. */
export const readCount = (text: unknown): number | undefined => readId(Math.floor(Number(text)))

/** The `:id` of a path, or another. What no row can have becomes 0, which none has, and so is simply not found. */
export const pathId = ({ params }: { params: Record<string, string> }, name = "id"): number =>
  readId(params[name]) ?? 0

/** The moment of a date with a time; a day alone begins as the business day does. Undefined for anything else. */
export function readMoment(text: unknown): Date | undefined {
  if (typeof text !== "string" || !readDay(text.slice(0, 10))) return undefined
  const moment = text.length === 10 ? startOfDay(text) : new Date(text)
  return Number.isNaN(moment.getTime()) ? undefined : moment
}
