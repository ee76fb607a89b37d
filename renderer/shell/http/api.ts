import { repeatKnowingly } from "../operations/repeat-knowingly.ts"
import { sendOnce } from "../operations/send-once.ts"
import { isCloudService } from "./base-url.ts"
import { type ChangeMethod, type Reply, type RequestOptions, request } from "./request.ts"

interface ChangeOptions extends RequestOptions {
  /** For sales and purchases: their key travels in the body, where the cloud service knows it too. */
  keyInBody?: boolean
  /**
   * For a payment whose key is in its body: what had been paid of the debt before it. Over the same figure a second
   * payment is taken for another try of the first, also from another dialog.
   */
  paidBefore?: string | number
}

/** The dialog or the form that sends. */
const findSender = () =>
  [...document.querySelectorAll("[role=dialog]")].at(-1) ??
  document.activeElement?.closest("form") ??
  undefined

/** A sign-in may be repeated, and before it the server tells nobody what became of a change. */
const isSignIn = (path: string) => path.startsWith("/auth/")
/** Questions, alerts marked as read and the way to another branch may be repeated without harm. */
const isQuestion = (path: string) => /\/(suggest|draft|validate-token|read|read-all|switch)$/.test(path)
/** So may what only replaces a stored value, and stands in no list where one could look it up. */
const isReplacement = (path: string) =>
  /^\/sales-(bot|agent-orders)\/.*(settings|config|status|link-ticket)$|^\/agreements\/accept$/.test(path)

const change = <Payload>(
  method: ChangeMethod,
  path: string,
  body: unknown,
  { keyInBody, paidBefore, ...options }: ChangeOptions = {},
): Promise<Reply<Payload>> => {
  if (body instanceof FormData || isSignIn(path)) return request(method, path, body, options)
  const content = JSON.stringify([method, path, options.params, body, paidBefore])
  if (keyInBody) {
    const subject = { name: `${method} ${path} ${paidBefore}` }
    return sendOnce({ content, subject }, (key) =>
      request(method, path, { ...(body as object), client_operation_id: key }, options),
    )
  }
  const sender = findSender()
  // The cloud service knows only the keys in bodies.
  if (isCloudService()) {
    const send = () => request<Payload>(method, path, body, options)
    return isQuestion(path) || isReplacement(path)
      ? send()
      : repeatKnowingly({ content, method, path, sender }, send)
  }
  const subject = method === "POST" ? { name: sender && path, sender } : { isSetting: true, sender }
  return sendOnce({ content, subject }, (key) => request(method, path, body, options, key))
}

/** The one road of a window to the business API: every change is done once. A failure rejects with `ApiError`. */
export const api = {
  get: <Payload>(path: string, options?: RequestOptions) => request<Payload>("GET", path, undefined, options),
  post: <Payload>(path: string, body?: unknown, options?: ChangeOptions) =>
    change<Payload>("POST", path, body, options),
  put: <Payload>(path: string, body?: unknown, options?: ChangeOptions) =>
    change<Payload>("PUT", path, body, options),
  patch: <Payload>(path: string, body?: unknown, options?: ChangeOptions) =>
    change<Payload>("PATCH", path, body, options),
  delete: <Payload>(path: string, options?: ChangeOptions & { body?: unknown }) =>
    change<Payload>("DELETE", path, options?.body, options),
}

/** What a service function gives to its screen: the answer without its envelope. */
export const payloadOf = async <Payload>(reply: Promise<Reply<Payload>>): Promise<Payload> =>
  (await reply).data?.payload
