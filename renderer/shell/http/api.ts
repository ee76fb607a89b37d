import type { SkippedChild } from "../../../common/catalogue/product-histories.ts"
import { bridge } from "../bridge.ts"
import { ApiError, alreadyDone, codeOf, noAnswer } from "./api-error.ts"
import { getBaseUrl, takesChangeKeys } from "./base-url.ts"
import { changeKeyOf, endChange } from "./change-keys.ts"
import { forceLogout } from "./force-logout.ts"

/** The body of every answer of the business API. */
export interface Envelope<Payload> {
  success: boolean
  payload: Payload
  message?: string
  /** What the receipt of a purchase could not do, though it succeeded. */
  warnings?: { skipped_children: SkippedChild[] }
}

export interface Reply<Payload> {
  status: number
  data: Envelope<Payload>
}

type QueryValue = string | number | boolean | null | undefined

interface RequestOptions {
  /** Query parameters; one without a value is not sent. */
  params?: Record<string, QueryValue>
  headers?: Record<string, string>
  signal?: AbortSignal
}

/** A 401 here answers the form that asked; everywhere else it means that the session has ended. */
const OWN_REFUSAL_PATHS = [
  "/auth/user",
  "/auth/check",
  "/auth/register",
  "/auth/reset-password",
  "/auth/forgot-password",
  "/users/me/password",
]

/** A token that was replaced while its request travelled says nothing of the session that the new one holds. */
const endsSession = async (path: string, refusedToken: string | null) => {
  if (OWN_REFUSAL_PATHS.some((exempt) => path.includes(exempt))) return false
  const token = await bridge().auth.getToken()
  return !token || token === refusedToken
}

let profileOutdated = () => {}

/** Who is told when a refusal shows that the business is no longer as its profile says. */
export const onProfileOutdated = (listener: () => void) => {
  profileOutdated = listener
}

const addressOf = (path: string, params: RequestOptions["params"]) => {
  const query = new URLSearchParams()
  for (const [name, value] of Object.entries(params ?? {})) {
    if (value !== undefined && value !== null) query.set(name, String(value))
  }
  return `${getBaseUrl()}${path}${query.size ? `?${query}` : ""}`
}

const bodyOf = async (response: Response): Promise<unknown> => {
  const text = await response.text()
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

const send = async <Payload>(
  method: string,
  path: string,
  body: unknown,
  { params, headers, signal }: RequestOptions = {},
): Promise<Reply<Payload>> => {
  if (!getBaseUrl()) throw noAnswer()
  const token = await bridge().auth.getToken()
  const isForm = body instanceof FormData
  const address = addressOf(path, params)
  const content = isForm || body === undefined ? (body as FormData | undefined) : JSON.stringify(body)
  const change =
    method !== "GET" && !isForm && takesChangeKeys() ? `${method} ${address} ${content}` : undefined
  const key = change === undefined ? undefined : changeKeyOf(change)

  let response: Response
  let data: unknown
  try {
    response = await fetch(address, {
      method,
      headers: {
        // A form names its own type, with the boundary between its parts.
        ...(isForm ? {} : { "Content-Type": "application/json" }),
        ...(token ? { Authorization: `Bearer ${token}` } : {}),
        ...(key ? { "Idempotency-Key": `"${key.key}"` } : {}),
        ...headers,
      },
      body: content,
      signal,
    })
    data = await bodyOf(response)
  } catch (failure) {
    if (signal?.aborted) throw failure
    // Whatever stands between this window and the network may bring an answer of its own.
    const ready = (failure as { __offlineResponse?: Reply<Payload> } | null)?.__offlineResponse
    if (ready) return ready
    throw noAnswer()
  }
  // Something on the way may have broken off where the server did the work.
  if (change && response.status < 500) endChange(change)
  if (key?.isRepeat && response.headers.has("Idempotency-Replayed")) throw alreadyDone()
  if (response.ok) return { status: response.status, data: data as Envelope<Payload> }

  const refusal = new ApiError(response.status, data)
  if (response.status === 401 && (await endsSession(path, token))) forceLogout()
  if (response.status === 403 && codeOf(refusal) === "ELECTRONIC_BILLING_DISABLED") {
    profileOutdated()
  }
  throw refusal
}

/** The one road of a window to the business API. A failure rejects with `ApiError`. */
export const api = {
  get: <Payload>(path: string, options?: RequestOptions) => send<Payload>("GET", path, undefined, options),
  post: <Payload>(path: string, body?: unknown, options?: RequestOptions) =>
    send<Payload>("POST", path, body, options),
  put: <Payload>(path: string, body?: unknown, options?: RequestOptions) =>
    send<Payload>("PUT", path, body, options),
  patch: <Payload>(path: string, body?: unknown, options?: RequestOptions) =>
    send<Payload>("PATCH", path, body, options),
  delete: <Payload>(path: string, options?: RequestOptions & { body?: unknown }) =>
    send<Payload>("DELETE", path, options?.body, options),
}

/** What a service function gives to its screen: the answer without its envelope. */
export const payloadOf = async <Payload>(reply: Promise<Reply<Payload>>): Promise<Payload> =>
  (await reply).data?.payload
