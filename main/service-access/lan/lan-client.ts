import { setTimeout as wait } from "node:timers/promises"
import { BusinessError } from "../../../common/business-error.ts"
import { asWrite } from "../../database/restore-flag.ts"
import { renewOwnSession } from "../../identity/session-renewal.ts"
import { getToken } from "../../identity/stored-session.ts"
import { broadcast } from "../bridge/channels.ts"
import { getEffectiveApiUrl, isRemoteMode } from "../machine/machine-settings.ts"
import { describeFailure } from "../rest/failure-reply.ts"
import {
  type Destination,
  type Exchange,
  exchange,
  type HttpMethod,
  type ReplyEnvelope,
} from "./lan-request.ts"

const DEFAULT_TIMEOUT_MS = 15_000
const MAX_ATTEMPTS = 3
const RETRY_STEP_MS = 200
/** No connection stood, so the server has done nothing. */
const TRANSIENT_CODES = new Set(["ECONNREFUSED", "EHOSTUNREACH", "ENETUNREACH", "EAI_AGAIN"])
/** The connection broke: the server may have done the work. */
const RESET_CODES = new Set(["ECONNRESET", "EPIPE"])

/** The server of the current mode and whoever is signed in on this machine. */
export const currentDestination = (): Destination => ({
  baseUrl: (getEffectiveApiUrl() ?? "").replace(/\/+$/, ""),
  token: getToken(),
})

/** The key by which the server knows a request that it has carried out before. */
export function operationIdOf(body: unknown): string | undefined {
  const key = (body as { client_operation_id?: unknown } | null | undefined)?.client_operation_id
  return typeof key === "string" && key.trim() ? key : undefined
}

/** Our server puts the code of a refusal in the payload; the cloud service also beside it. */
export const businessCodeOf = ({ payload, code }: ReplyEnvelope): string | undefined =>
  (payload as { code?: string } | null | undefined)?.code ?? code

/** A till's reads come this way as well: its windows hear at once that their session has ended. */
async function ask(...request: Parameters<typeof exchange>) {
  const [destination] = request
  const result = await exchange(...request)
  const isRefused = result.outcome === "reply" && result.status === 401 && result.envelope?.success === false
  if (isRefused && destination.token && destination.token === getToken()) broadcast("auth:session-ended")
  return result
}

const isSuccessStatus = (status: number) => status >= 200 && status < 300

/** Asks the remote server, again where that cannot do its work twice. A failure is an envelope too. */
export async function lanFetch(
  method: HttpMethod,
  path: string,
  body?: unknown,
  timeoutMs = DEFAULT_TIMEOUT_MS,
): Promise<ReplyEnvelope> {
  const destination = currentDestination()
  const isRepeatable = method === "GET" || operationIdOf(body) !== undefined
  for (let attempt = 1; ; attempt++) {
    const result = await ask(destination, method, path, body, timeoutMs)
    if (result.outcome !== "no-reply") return envelopeOf(result)
    console.error(`[lanFetch] ${method} ${path} → ${result.detail}`)
    const code = result.code ?? ""
    const mayRetry = TRANSIENT_CODES.has(code) || (isRepeatable && RESET_CODES.has(code))
    if (!mayRetry || attempt === MAX_ATTEMPTS) return envelopeOf(result)
    const pause = RETRY_STEP_MS * attempt
    console.warn(
      `[lanFetch] ${method} ${path} reintento ${attempt}/${MAX_ATTEMPTS - 1} en ${pause}ms (${code})`,
    )
    await wait(pause)
  }
}

export function envelopeOf(result: Exchange): ReplyEnvelope {
  if (result.outcome !== "reply") return { success: false, error: result.detail }
  const { status, body, envelope } = result
  if (isSuccessStatus(status)) return envelope ?? (body ? { success: false, error: body } : { success: true })
  if (!envelope) return { success: false, error: body ? `HTTP ${status}: ${body}` : `HTTP ${status}` }
  const error = envelope.error || envelope.message || `HTTP ${status}`
  return { success: false, error, code: businessCodeOf(envelope) }
}

export interface ClassifiedResponse {
  /** Nothing came from the server: no reply at all, or one of something that stands in its way. */
  transportError: boolean
  /** The server did what it was asked. */
  accepted: boolean
  /** 0 without a reply. */
  status: number
  /** Whole, whatever the status. */
  envelope: ReplyEnvelope
  errorDetail?: string
}

/** Asks once, and tells a refusal from a server that was not reached. */
export async function lanFetchClassified(
  method: HttpMethod,
  path: string,
  body?: unknown,
  { timeoutMs = DEFAULT_TIMEOUT_MS, destination = currentDestination() } = {},
): Promise<ClassifiedResponse> {
  const result = await ask(destination, method, path, body, timeoutMs)
  if (result.outcome === "reply" && result.envelope && isServersReply(result.status, result.envelope)) {
    const { status, envelope } = result
    const accepted = isSuccessStatus(status) && envelope.success !== false
    return {
      transportError: false,
      accepted,
      status,
      envelope,
      errorDetail: envelope.error || envelope.message,
    }
  }
  const errorDetail =
    result.outcome === "reply" ? `La respuesta no es del servidor (HTTP ${result.status})` : result.detail
  const transportError = result.outcome !== "invalid-address"
  if (transportError) console.error(`[lanFetchClassified] ${method} ${path} → ${errorDetail}`)
  return { transportError, accepted: false, status: 0, envelope: { success: false }, errorDetail }
}

/** A captive portal or a proxy answers too, with any status, and has delivered nothing. */
function isServersReply(status: number, envelope: ReplyEnvelope): boolean {
  if (isSuccessStatus(status)) return "success" in envelope || "payload" in envelope
  const isRefusal =
    envelope.success === false || envelope.error || envelope.message || businessCodeOf(envelope)
  return status >= 400 && Boolean(isRefusal)
}

export type LanResult<Payload> =
  | { success: true; payload: Payload; error?: undefined; code?: undefined }
  | { success: false; payload: null; error?: string; code?: string }

type Local<Payload> = () => Payload | Promise<Payload>

/**
 * The two roads of a channel: a till asks its server for the path, a server does the same work itself.
 * A refusal comes back alike from both, with its text and code.
 */
export async function lanOrLocal<Payload>(
  method: HttpMethod,
  path: string,
  body: unknown,
  local: Local<Payload>,
): Promise<LanResult<Payload>> {
  try {
    if (!isRemoteMode()) {
      if (method === "GET") return { success: true, payload: await local() }
      const payload = await asWrite(local)
      await renewOwnSession()
      return { success: true, payload }
    }
    const reply = await lanFetch(method, path, body)
    if (reply.success !== false) return { success: true, payload: (reply.payload ?? null) as Payload }
    return { success: false, payload: null, error: reply.error || reply.message, code: businessCodeOf(reply) }
  } catch (error) {
    if (!(error instanceof BusinessError)) console.error(`[lanOrLocal] ${method} ${path}:`, error)
    const { reply } = describeFailure(error)
    return { success: false, payload: null, error: reply.error, code: reply.payload?.code }
  }
}

export const lanGet = <Payload>(path: string, local: Local<Payload>) =>
  lanOrLocal("GET", path, undefined, local)
