import type { SkippedChild } from "../../../common/catalogue/product-histories.ts"
import { OUT_OF_SERVICE } from "../../../common/refusal-codes.ts"
import { bridge } from "../bridge.ts"
import { refresh } from "../operations/refresh.ts"
import { ApiError, codeOf, noAnswer } from "./api-error.ts"
import { getBaseUrl, isCloudService, noteKeys, serverKnowsKeys } from "./base-url.ts"
import { changeInCloud } from "./cloud-change.ts"
import { forceLogout } from "./force-logout.ts"
import { unlessSilent } from "./silence.ts"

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
  /** The server had done this change before, and gives the first answer again. */
  isRepeat?: boolean
}

type QueryValue = string | number | boolean | null | undefined

export interface RequestOptions {
  /** Query parameters; one without a value is not sent. */
  params?: Record<string, QueryValue>
  headers?: Record<string, string>
  signal?: AbortSignal
  /** The screen asks again by itself: an answer that doesn't come must not hold up the next one. */
  isRepeated?: boolean
}

/** On these paths a 401 answers the form that asked; on all others it means that the session has ended. */
const OWN_REFUSAL_PATHS = [
  "/auth/user",
  "/auth/check",
  "/auth/register",
  "/auth/reset-password",
  "/auth/forgot-password",
  "/users/me/password",
]

/** A refused token ends the session, unless a new token has replaced it while the request was on its way. */
const endsSession = async (path: string, refusedToken: string | null) => {
  if (OWN_REFUSAL_PATHS.some((exempt) => path.includes(exempt))) return false
  const token = await bridge().auth.getToken()
  return !token || token === refusedToken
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

const onNextAnswer = new Map<string, () => void>()

/** Once for each key, as soon as the server answers anything. */
export const whenAnswered = (key: string, listener: () => void) => void onNextAnswer.set(key, listener)

export type ChangeMethod = "POST" | "PUT" | "PATCH" | "DELETE"

/** In characters. A smaller body doesn't keep a slow line busy for long. */
const LARGE_BODY = 100_000

/** A page comes from a proxy, or from a Wi-Fi that wants its conditions accepted, never from the server. */
const isPage = (data: unknown) => typeof data === "string" && data.trimStart().startsWith("<")

/** One request, sent once. A failure rejects with `ApiError`. */
export const request = async <Payload>(
  method: "GET" | ChangeMethod,
  path: string,
  body: unknown,
  { params, headers, signal, isRepeated }: RequestOptions = {},
  key?: string,
): Promise<Reply<Payload>> => {
  if (!getBaseUrl()) throw noAnswer()
  const token = await bridge().auth.getToken()
  const isForm = body instanceof FormData
  const address = addressOf(path, params)
  const content = isForm || body === undefined ? (body as FormData | undefined) : JSON.stringify(body)

  const isUpload = typeof content === "string" ? content.length > LARGE_BODY : isForm

  const ask = async (silence: AbortSignal) => {
    const stop = signal ? AbortSignal.any([signal, silence]) : silence
    if (isCloudService() && method !== "GET" && !isForm) {
      const path = address.slice(getBaseUrl().length)
      const reply = await changeInCloud({ method, path, body: body as object | undefined }, stop)
      if (!reply) throw noAnswer()
      const response = new Response(reply.body || null, { status: reply.status })
      return { response, data: await bodyOf(response) }
    }
    const response = await fetch(address, {
      method,
      // For its cache's sake the browser would let a second read of one address wait for the first, up to 20 s.
      cache: "no-store",
      headers: {
        // A form names its own type, with the boundary between its parts.
        ...(isForm ? {} : { "Content-Type": "application/json" }),
        ...(token ? { Authorization: `Bearer ${token}` } : {}),
        ...(key && serverKnowsKeys() ? { "Idempotency-Key": `"${key}"` } : {}),
        ...headers,
      },
      body: content,
      signal: stop,
    })
    return { response, data: await bodyOf(response) }
  }

  let response: Response
  let data: unknown
  try {
    ;({ response, data } = await unlessSilent(ask, isUpload ? "upload" : isRepeated ? "repeated" : undefined))
  } catch (failure) {
    if (signal?.aborted) throw failure
    // Whatever stands between this window and the network may bring an answer of its own.
    const ready = (failure as { __offlineResponse?: Reply<Payload> } | null)?.__offlineResponse
    if (ready) return ready
    throw noAnswer()
  }
  if (isPage(data)) {
    console.error(`${method} ${path}: HTTP ${response.status} with a page`)
    throw noAnswer()
  }
  const renewed = response.headers.get("Renewed-Token")
  if (token && renewed) await bridge().auth.renewToken(token, renewed)
  const replayed = response.headers.get("Idempotency-Replayed")
  if (response.ok) noteKeys(replayed !== null)
  const listeners = [...onNextAnswer.values()]
  onNextAnswer.clear()
  for (const listener of listeners) listener()
  if (response.ok) {
    return { status: response.status, data: data as Envelope<Payload>, isRepeat: replayed === "true" }
  }

  const refusal = new ApiError(response.status, data)
  refusal.isRefused = response.headers.has("Refused")
  const isOver = response.status === 401 || codeOf(refusal) === OUT_OF_SERVICE
  if (isOver && (await endsSession(path, token))) forceLogout()
  // The profile that this window has read says otherwise.
  if (response.status === 403 && codeOf(refusal) === "ELECTRONIC_BILLING_DISABLED") void refresh(["profile"])
  throw refusal
}
