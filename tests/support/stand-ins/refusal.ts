/** Thrown by an answer to refuse the request. A text is the `error` of the usual envelope. */
export class Refusal extends Error {
  status: number
  body: object
  constructor(status: number, body: object | string) {
    super(`Refused with ${status}`)
    this.status = status
    this.body = typeof body === "string" ? { success: false, error: body } : body
  }
}
