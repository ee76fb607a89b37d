import { BusinessError } from "../../common/business-error.ts"

/** This machine lacks what the request needs; the message says what, and what would help. */
export class NotSupportedError extends BusinessError {
  constructor(message: string) {
    super(message, { status: 501, code: "NOT_SUPPORTED" })
  }
}
