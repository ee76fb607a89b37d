import { sendOnce } from "../operations/send-once.ts"
import { type ChangeMethod, type Reply, type RequestOptions, request } from "./request.ts"

interface ChangeOptions extends RequestOptions {
  /**
   * For a request that carries its key in its body: how its subject stands on screen, such as what has been paid.
   * Sent again over the same figures it is the same change, also from another dialog.
   */
  standing?: string | number
}

/** The dialog or the form that sends: whoever opens another one means another change. */
function senderOf(method: ChangeMethod) {
  const dialog = [...document.querySelectorAll("[role=dialog]")].at(-1)
  const sender = dialog ?? document.activeElement?.closest("form")
  // What is only set to a value may be set to another one, whatever became of the first.
  return sender && { name: method === "POST" ? sender : undefined, isOver: () => !sender.isConnected }
}

const change = <Payload>(
  method: ChangeMethod,
  path: string,
  body: unknown,
  { standing, ...options }: ChangeOptions = {},
): Promise<Reply<Payload>> => {
  if (body instanceof FormData) return request(method, path, body, options)
  const content = JSON.stringify([method, path, options.params, body, standing])
  if (standing !== undefined) {
    const subject = { name: `${method} ${path} ${standing}` }
    return sendOnce({ content, subject }, (key) =>
      request(method, path, { ...(body as object), client_operation_id: key }, options),
    )
  }
  return sendOnce({ content, subject: senderOf(method) ?? undefined }, (key) =>
    request(method, path, body, options, key),
  )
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
