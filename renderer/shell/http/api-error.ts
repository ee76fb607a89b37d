import { DUPLICATE_OPERATION, REPEAT_SKIPPED, SERVER_AWAY } from "../../../common/refusal-codes.ts"

type Fields = Record<string, unknown>

const isRecord = (value: unknown): value is Fields => typeof value === "object" && value !== null

const text = (value: unknown) => (typeof value === "string" ? value : undefined)

/** A server may send a record where a text belongs: its message or its code speaks for it. */
const flatten = (value: unknown) => {
  if (!isRecord(value)) return text(value)
  return text(value.message) ?? text(value.code)
}

/**
 * What every failed request rejects with. Besides `status`, `error` and `message` it carries the fields of
 * the reply's body; `reply` keeps that body as it came.
 */
export class ApiError extends Error {
  override name = "ApiError"
  status: number
  error?: string
  payload?: unknown
  reply: unknown
  /** The server says why it did nothing: this is no crash, though the status may be that of one. */
  isRefused = false
  /** Asks the server what became of a change that got no answer. Undefined: it can't tell. */
  isDoneByNow?: () => Promise<boolean | undefined>;
  [field: string]: unknown

  constructor(status: number, reply: unknown) {
    const fields: Fields = isRecord(reply) ? { ...reply } : { error: text(reply) ?? "" }
    for (const name of ["error", "message"]) {
      const flat = flatten(fields[name])
      if (flat === undefined) delete fields[name]
      else fields[name] = flat
    }
    super(text(fields.error) ?? text(fields.message) ?? `Error ${status}`)
    this.status = status
    Object.assign(this, fields)
    this.reply = reply
  }
}

export const noAnswer = () => new ApiError(503, { error: SERVER_AWAY })

/**
 * The work is done, though its answer was lost. `REPEAT_SKIPPED` is for a second press only: somebody who books a
 * second expense just like the first would take it for refused, and book a third.
 */
export const workDone = (isRepeat: boolean) =>
  new ApiError(409, {
    error: isRepeat ? REPEAT_SKIPPED : "Quedó registrado, aunque la respuesta del servidor no llegó.",
    code: DUPLICATE_OPERATION,
  })

export const EARLIER_TRY_DONE = "EARLIER_TRY_DONE"

/** A changed second try was not sent: the first one turned out to be done. */
export const earlierTryDone = () =>
  new ApiError(409, {
    error: "El intento anterior ya estaba registrado, y este no se registró. Revisa antes de repetirlo.",
    code: EARLIER_TRY_DONE,
  })

/** The business code of a failure, such as "ELECTRONIC_BILLING_DISABLED". */
export const codeOf = (failure: unknown): string | undefined => {
  if (!isRecord(failure)) return undefined
  return (isRecord(failure.payload) && text(failure.payload.code)) || text(failure.code) || undefined
}

/** An earlier try, whose answer was lost, did this work or what it had been before it was changed: its form may close. */
export const mayClose = (failure: unknown) =>
  [DUPLICATE_OPERATION, EARLIER_TRY_DONE].includes(codeOf(failure) ?? "")

/** A code, or what stands in for a reply without a text: nothing to tell a person. */
const NO_WORDS = /^\s*$|^[A-Z][A-Z\d_]+$|^Error \d{3}$/

/** A server that lacks a route has not been updated with its tills. */
const UNKNOWN_ROUTE = "Ruta no encontrada"
const OLDER_SERVER = "El servidor tiene una versión anterior de Tendalix. Actualízalo."

/** What a screen says about a failure: the words of its reply, which may lie in the payload, else its own. */
export const failureText = (failure: unknown, fallback: string): string => {
  if (!isRecord(failure)) return fallback
  const payload = isRecord(failure.payload) ? failure.payload : {}
  const said = [failure.error, failure.message, payload.error, payload.message]
    .map(text)
    .find((words) => words !== undefined && !NO_WORDS.test(words))
  return said === UNKNOWN_ROUTE ? OLDER_SERVER : (said?.trim() ?? fallback)
}
