/** A refusal that a person can act on: its message is Spanish and reaches the screen as it stands. */
export class BusinessError extends Error {
  readonly status: number
  /** One of the codes that callers test for; it travels beside the message. */
  readonly code: string | undefined

  constructor(message: string, options: { status?: number; code?: string } = {}) {
    super(message)
    this.name = new.target.name
    this.status = options.status ?? 422
    this.code = options.code
  }
}

/** The request itself is malformed: a missing or wrong field. */
export const invalidInput = (message: string) => new BusinessError(message, { status: 400 })
export const forbidden = (message = "Sin permisos") => new BusinessError(message, { status: 403 })
export const notFound = (message: string) => new BusinessError(message, { status: 404 })
/** Something of that name, address or key exists already. */
export const conflict = (message: string, code?: string) => new BusinessError(message, { status: 409, code })
/** A refusal from inside a movement of money, which callers know by its text and the status 500. */
export const operationFailed = (message: string) => new BusinessError(message, { status: 500 })
